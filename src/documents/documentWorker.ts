import { answerRequests } from '../platform/workerHost';
import { renderDocumentPdf } from '../print/flowPdf';
import { renderPaperSvg } from '../print/paper';
import { findSvgElement, renderSvgPagesPdf } from '../print/svgPdf';
import type { buildMemorialDocDefinition } from './memorialPdf';
import type { layoutPlainMemorial } from './memorialPlain';
import type { exportMemorialSigefDocumentPdf } from './memorialSigefPdf';
import type { layoutPlainSigefMemorial } from './memorialSigefPlain';
import type { renderPlanSvg } from './planClassic';
import type { renderSigefPlanSheetHtml } from './planSigef';
import type { renderSubdivisionPlanSheetHtml } from './planSubdivision';
import type { renderPremiumPlanPages } from './planThemed';

/**
 * The PDF documents by name. `makeDocumentPdf` runs a row in a worker, so that the page stays smooth, and on the
 * page itself where no worker can start.
 *
 * To add a document, write a row here and call `makeDocumentPdf('itsName', …)` from its wrapper:
 * - its arguments are copied into the worker: plain records, lists, maps, texts and bytes, no functions;
 *   headers, footers and page-break rules are functions, so the definition is built inside the row;
 * - it loads its builder with `import()`, so that no document brings the others along;
 * - its bytes come from `renderDocumentPdf` (layout definitions), `renderSvgPagesPdf` (drawn sheets) or
 *   `renderComponentPdf` (component documents);
 * - its builder uses nothing of the page (document, window, localStorage): fetch pictures, settings and the
 *   profile's signature before, and pass them as arguments.
 */
export const documentMakers = {
  memorial: async (...facts: Parameters<typeof buildMemorialDocDefinition>) => {
    const { buildMemorialDocDefinition } = await import('./memorialPdf');
    return renderDocumentPdf(buildMemorialDocDefinition(...facts));
  },
  plainMemorial: async (...facts: Parameters<typeof layoutPlainMemorial>) => {
    const { layoutPlainMemorial } = await import('./memorialPlain');
    const { renderPaperPdf } = await import('../print/paperPdf');
    const [, info, , , company] = facts;
    return renderPaperPdf(layoutPlainMemorial(...facts), {
      title: `Memorial Descritivo — ${info.nomeImovel || 'Imóvel'}`,
      author: company?.nomeEmpresa || 'Velunor',
    });
  },
  memorialSigef: async (...facts: Parameters<typeof exportMemorialSigefDocumentPdf>) => {
    const { exportMemorialSigefDocumentPdf } = await import('./memorialSigefPdf');
    return exportMemorialSigefDocumentPdf(...facts);
  },
  plainMemorialSigef: async (...facts: Parameters<typeof layoutPlainSigefMemorial>) => {
    const { layoutPlainSigefMemorial } = await import('./memorialSigefPlain');
    return renderSvgPagesPdf(layoutPlainSigefMemorial(...facts).map(renderPaperSvg), 'portrait');
  },
  svgPages: renderSvgPagesPdf,
  premiumPlan: async (...facts: Parameters<typeof renderPremiumPlanPages>) => {
    const { renderPremiumPlanPages } = await import('./planThemed');
    return renderSvgPagesPdf(renderPremiumPlanPages(...facts), 'landscape');
  },
  classicPlan: async (...facts: Parameters<typeof renderPlanSvg>) => {
    const { renderPlanSvg } = await import('./planClassic');
    return renderSvgPagesPdf([renderPlanSvg(...facts)], 'landscape');
  },
  sigefPlan: async (...facts: Parameters<typeof renderSigefPlanSheetHtml>) => {
    const { buildPlanSheetVertexRows, renderSigefPlanSheetHtml } = await import('./planSigef');
    const { layoutCoordinateTable } = await import('./planSigefTable');
    const page = renderSigefPlanSheetHtml(...facts);
    const [model, info, coordinateSystem] = facts;
    const table = page.includes('class="sheet"')
      ? layoutCoordinateTable(buildPlanSheetVertexRows(model, coordinateSystem), model, info)
      : [];
    return renderSvgPagesPdf([findSvgElement(page) ?? blankPage, ...table.map(renderPaperSvg)], 'portrait');
  },
  subdivisionPlan: async (...facts: Parameters<typeof renderSubdivisionPlanSheetHtml>) => {
    const { renderSubdivisionPlanSheetHtml } = await import('./planSubdivision');
    return renderSvgPagesPdf(
      [findSvgElement(renderSubdivisionPlanSheetHtml(...facts)) ?? blankPage],
      'portrait',
    );
  },
} satisfies Record<string, (...facts: never[]) => Promise<Uint8Array<ArrayBuffer>>>;

const blankPage = renderPaperSvg([]);

export type DocumentName = keyof typeof documentMakers;
export type DocumentFacts<Name extends DocumentName> = Parameters<(typeof documentMakers)[Name]>;

export interface DocumentRequest {
  name: DocumentName;
  facts: unknown[];
}

export function makeDocument({ name, facts }: DocumentRequest): Promise<Uint8Array<ArrayBuffer>> {
  const make = documentMakers[name] as (...facts: unknown[]) => Promise<Uint8Array<ArrayBuffer>>;
  return make(...facts);
}

// The page loads this file too, for the table alone.
if (typeof DedicatedWorkerGlobalScope !== 'undefined' && self instanceof DedicatedWorkerGlobalScope) {
  answerRequests(makeDocument);
}
