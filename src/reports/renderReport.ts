import type { TDocumentDefinitions } from 'pdfmake/interfaces';
import { renderDocumentPdf } from '../print/flowPdf';
import { mapTexts, type PackedFacts, type PackedImages } from '../print/packImages';

/** Each report's definition, loaded when that report is wanted. */
const reportBuilders = {
  analyticTable: async () => (await import('./analyticTable')).buildAnalyticTableDocDefinition,
  laudo: async () => (await import('./laudo')).buildLaudoDocDefinition,
  gnss: async () => (await import('./gnssReport')).buildGnssReportDocDefinition,
  requerimento: async () => (await import('./requerimento')).buildRequerimentoDocDefinition,
  anuencia: async () => (await import('./anuencia')).buildAnuenciaDocDefinition,
  photos: async () => (await import('../photos/premiumPhotoReport')).buildPhotoReportDocDefinition,
} satisfies Record<string, () => Promise<(...facts: never[]) => TDocumentDefinitions>>;

type ReportBuilders = typeof reportBuilders;
type ReportName = keyof ReportBuilders;

/** A report's name and the facts that it is built from. */
export type ReportRequest = {
  [Name in ReportName]: [name: Name, ...facts: Parameters<Awaited<ReturnType<ReportBuilders[Name]>>>];
}[ReportName];

type Bytes = Promise<Uint8Array<ArrayBuffer>>;

/** An address that holds no picture. */
const emptyDataUrl = 'data:,';

/**
 * Runs beside the page's own work: nothing here may use the page. One damaged picture makes the engine refuse a
 * whole document: then it is made again without such pictures.
 */
export async function renderReport({ facts: request, images }: PackedFacts<ReportRequest>): Bytes {
  const [name, ...facts] = request;
  const build = (await reportBuilders[name]()) as (...facts: unknown[]) => TDocumentDefinitions;
  try {
    return await renderWithImages(build(...facts), images);
  } catch (error) {
    const damaged = await findDamagedImages(images);
    if (damaged.size === 0) throw error;
    const readable = mapTexts(facts, (text) => (damaged.has(text) ? emptyDataUrl : text));
    return renderWithImages(build(...readable), images);
  }
}

function renderWithImages(definition: TDocumentDefinitions, images: PackedImages): Bytes {
  // The engine takes pictures as bytes too; its types only know addresses.
  return renderDocumentPdf({ ...definition, images: images as never });
}

async function findDamagedImages(images: PackedImages): Promise<Set<string>> {
  const damaged = new Set<string>();
  for (const image of Object.keys(images)) {
    try {
      await renderWithImages({ content: { image, width: 1, height: 1 } }, images);
    } catch {
      damaged.add(image);
    }
  }
  return damaged;
}
