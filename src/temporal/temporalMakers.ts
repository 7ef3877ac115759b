import { componentDocument } from '../print/pdf/pdfMakers';

/** The reports of this room, by the names under which the print worker makes them. */
export const temporalMakers = {
  deforestation: componentDocument(
    async () => (await import('./deforestation/pages/prodesReportPdf')).buildProdesReportDocument,
  ),
  temporalReview: componentDocument(
    async () => (await import('./report/pages/temporalReportPdf')).buildTemporalReportDocument,
  ),
};
