/*
 * Maps each document name to a maker, wrapped according to how its PDF is made: from a flowing
 * definition, from components or from drawn sheets of one orientation. Builders are loaded with
 * `import()` inside the rows, so importing this table does not bring in their code. The plan types
 * are imported as types only and load nothing.
 */
import { nameProperty } from '../core/memorial/propertyInfo';
import type { CompanyInfo, MemorialModel, PropertyInfo } from '../core/records';
import { renderPaperSvg } from '../print/paperSvg';
import { componentDocument, flowDocument, sheetDocument } from '../print/pdf/pdfMakers';
import { nameCompany, unnamedCompany } from '../print/reportFacts';
import type { SigefPlan } from './plans/sigef/planSigef';
import type { SubdivisionPlan } from './plans/subdivision/planSubdivision';

/** The plans and memorials that `makePdf` makes. */
export const documentMakers = {
  memorial: flowDocument(
    async () => (await import('./memorials/memorialPremium')).buildMemorialDocDefinition,
  ),
  plainMemorial: componentDocument(async () => {
    // Both modules are loaded before the maker is returned, so the maker itself can lay out the
    // memorial and wrap it without waiting.
    const { layoutPlainMemorial } = await import('./memorials/memorialPlain');
    const { buildPaperDocument } = await import('../print/paperPdf');
    return (
      model: MemorialModel,
      info: PropertyInfo,
      coordinateSystem: string,
      memorialText: string,
      company?: CompanyInfo | null,
    ) =>
      buildPaperDocument(layoutPlainMemorial(model, info, coordinateSystem, memorialText, company), {
        title: `Memorial Descritivo — ${nameProperty(info)}`,
        author: nameCompany(company, unnamedCompany),
      });
  }),
  memorialSigef: componentDocument(
    async () => (await import('./memorials/sigef/memorialSigefPdf')).buildMemorialSigefDocument,
  ),
  plainMemorialSigef: sheetDocument('portrait', async () => {
    // The layout gives one drawing per page, and each becomes an SVG sheet.
    const { layoutPlainSigefMemorial } = await import('./memorials/sigef/memorialSigefPlain');
    return (...facts: Parameters<typeof layoutPlainSigefMemorial>) =>
      layoutPlainSigefMemorial(...facts).map(renderPaperSvg);
  }),
  drawnSheets: sheetDocument('landscape', async () => (svgs: readonly string[]) => svgs),
  premiumPlan: sheetDocument(
    'landscape',
    async () => (await import('./plans/premium/planPremium')).renderPremiumPlanPages,
  ),
  classicPlan: sheetDocument(
    'landscape',
    async () => (await import('./plans/classic/planClassic')).renderPlanPages,
  ),
  sigefPlan: sheetDocument('portrait', async () => {
    // A plan that yields no pages still has to give a sheet, hence `orBlankPage`.
    const { renderSigefPlanPages } = await import('./plans/sigef/planSigef');
    return (plan: SigefPlan) => orBlankPage(renderSigefPlanPages(plan));
  }),
  subdivisionPlan: sheetDocument('portrait', async () => {
    const { renderSubdivisionPlanPages } = await import('./plans/subdivision/planSubdivision');
    return (plan: SubdivisionPlan) => orBlankPage(renderSubdivisionPlanPages(plan));
  }),
};

/**
 * An empty list becomes one sheet with nothing drawn on it. Being a `const` below the table, this
 * may be called only once the module has run, as the makers above do.
 */
const orBlankPage = (pages: string[]) => (pages.length > 0 ? pages : [renderPaperSvg([])]);
