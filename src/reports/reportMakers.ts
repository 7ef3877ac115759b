import { flowDocument } from '../print/pdf/pdfMakers';

/** The reports that `makePdf` makes. */
export const reportMakers = {
  analyticTable: flowDocument(async () => (await import('./analyticTable')).buildAnalyticTableDocDefinition),
  laudo: flowDocument(async () => (await import('./laudo/laudo')).buildLaudoDocDefinition),
  gnss: flowDocument(async () => (await import('./gnssReport/gnssReport')).buildGnssReportDocDefinition),
  requerimento: flowDocument(
    async () => (await import('./requerimento/requerimento')).buildRequerimentoDocDefinition,
  ),
  anuencia: flowDocument(async () => (await import('./anuencia/anuencia')).buildAnuenciaDocDefinition),
};
