/*
 * Maps each photo report to a maker whose drawing code loads by dynamic import only when the maker
 * asks for it; the simple one then renders each page as SVG.
 */
import { renderPaperSvg } from '../print/paperSvg';
import { flowDocument, sheetDocument } from '../print/pdf/pdfMakers';

/** The photo reports that `makePdf` makes. */
export const photoMakers = {
  premiumPhotoReport: flowDocument(
    async () => (await import('./premiumPhotoReport')).buildPhotoReportDocDefinition,
  ),
  simplePhotoReport: sheetDocument('portrait', async () => {
    const { layoutPhotoReport } = await import('./simplePhotoPages');
    return (...facts: Parameters<typeof layoutPhotoReport>) =>
      layoutPhotoReport(...facts).map(renderPaperSvg);
  }),
};
