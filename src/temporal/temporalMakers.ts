import { componentDocument } from '../print/pdfMakers';

/** The reports on imagery and deforestation that the print shop makes. */
export const temporalMakers = {
  deforestation: componentDocument(
    async () => (await import('./deforestation/prodesReportPdf')).buildProdesReportDocument,
  ),
  temporalReview: componentDocument(
    async () => (await import('./report/temporalReportPdf')).buildTemporalReportDocument,
  ),
};
