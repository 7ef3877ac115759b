import type { TDocumentDefinitions } from 'pdfmake/interfaces';
import { renderReadable } from './renderReadable';

/** Each report's definition, loaded when that report is wanted. */
const reportBuilders = {
  analyticTable: async () => (await import('./analyticTable')).buildAnalyticTableDocDefinition,
  laudo: async () => (await import('./laudo')).buildLaudoDocDefinition,
  gnss: async () => (await import('./gnssReport')).buildGnssReportDocDefinition,
  requerimento: async () => (await import('./requerimento')).buildRequerimentoDocDefinition,
  anuencia: async () => (await import('./anuencia')).buildAnuenciaDocDefinition,
  photos: async () => (await import('./photoReport')).buildPhotoReportDocDefinition,
} satisfies Record<string, () => Promise<(...facts: never[]) => TDocumentDefinitions>>;

type ReportBuilders = typeof reportBuilders;
export type ReportName = keyof ReportBuilders;

/** A report's name and the facts that it is built from. */
export type ReportRequest = {
  [Name in ReportName]: [name: Name, ...facts: Parameters<Awaited<ReturnType<ReportBuilders[Name]>>>];
}[ReportName];

/** Runs beside the page's own work: nothing here may use the page. */
export async function renderReport(...request: ReportRequest): Promise<Uint8Array<ArrayBuffer>> {
  const [name, ...facts] = request;
  const build = (await reportBuilders[name]()) as (...facts: unknown[]) => TDocumentDefinitions;
  return renderReadable(build, ...facts);
}
