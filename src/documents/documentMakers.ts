import { unnamedCompany } from '../print/companyIdentity';
import { renderPaperSvg } from '../print/paper';
import { componentDocument, flowDocument, sheetDocument } from '../print/pdfMakers';
import { nameCompany } from '../print/reportFacts';
import { findSvgElement } from '../print/svgPdf';

/** The plans and memorials that `makePdf` makes. */
export const documentMakers = {
  memorial: flowDocument(async () => (await import('./memorialPremium')).buildMemorialDocDefinition),
  plainMemorial: componentDocument(async () => {
    const { layoutPlainMemorial } = await import('./memorialPlain');
    const { buildPaperDocument } = await import('../print/paperPdf');
    return (...facts: Parameters<typeof layoutPlainMemorial>) => {
      const [, info, , , company] = facts;
      return buildPaperDocument(layoutPlainMemorial(...facts), {
        title: `Memorial Descritivo — ${info.nomeImovel || 'Imóvel'}`,
        author: nameCompany(company, unnamedCompany),
      });
    };
  }),
  memorialSigef: componentDocument(
    async () => (await import('./memorialSigefPdf')).buildMemorialSigefDocument,
  ),
  plainMemorialSigef: sheetDocument('portrait', async () => {
    const { layoutPlainSigefMemorial } = await import('./memorialSigefPlain');
    return (...facts: Parameters<typeof layoutPlainSigefMemorial>) =>
      layoutPlainSigefMemorial(...facts).map(renderPaperSvg);
  }),
  drawnSheets: sheetDocument('landscape', async () => (svgs: readonly string[]) => svgs),
  premiumPlan: sheetDocument('landscape', async () => (await import('./planPremium')).renderPremiumPlanPages),
  classicPlan: sheetDocument('landscape', async () => (await import('./planClassic')).renderPlanPages),
  sigefPlan: sheetDocument('portrait', async () => {
    const { renderSigefPlanSheetHtml } = await import('./planSigef');
    const { buildPlanSheetVertexRows } = await import('./sigefVertexRows');
    const { layoutCoordinateTable } = await import('./sheetTable');
    return (...facts: Parameters<typeof renderSigefPlanSheetHtml>) => {
      const page = renderSigefPlanSheetHtml(...facts);
      const [model, info, coordinateSystem] = facts;
      const table = page.includes('class="sheet"')
        ? layoutCoordinateTable(
            buildPlanSheetVertexRows(model, coordinateSystem),
            model,
            info,
            coordinateSystem,
          )
        : [];
      return [findSvgElement(page) ?? blankPage, ...table.map(renderPaperSvg)];
    };
  }),
  subdivisionPlan: sheetDocument('portrait', async () => {
    const { renderSubdivisionPlanSheetHtml } = await import('./planSubdivision');
    const { mostTableLots } = await import('./lotTable');
    const { layoutLotTable } = await import('./sheetTable');
    return (...facts: Parameters<typeof renderSubdivisionPlanSheetHtml>) => {
      const [lots, , info] = facts;
      const table = lots.length > mostTableLots ? layoutLotTable(lots, info) : [];
      return [
        findSvgElement(renderSubdivisionPlanSheetHtml(...facts)) ?? blankPage,
        ...table.map(renderPaperSvg),
      ];
    };
  }),
};

const blankPage = renderPaperSvg([]);
