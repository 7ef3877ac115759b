import { formatTodayLong } from '../../core/formatDate';
import { settings } from '../../platform/settings';
import { pdfMakerFor } from '../../print/pdf/pdfMakerFor';
import type { temporalMakers } from '../temporalMakers';
import { type ProdesReportPdfInput, reportNumberFor } from './describeProdesReport';
import { wasReadWhole } from './reportSources';

const makePdf = pdfMakerFor<typeof temporalMakers>();

/** Thrown when a source that the report depends on could not be read completely. */
export class UnreadSource extends Error {}

/**
 * The deforestation report as a PDF. Throws when the deforestation map itself could not be read completely: the report
 * would call a property clean without knowing it.
 */
export async function buildProdesReportPdfBlob(input: ProdesReportPdfInput): Promise<Blob> {
  const { analysis, deter, collection } = input.context;
  if (!wasReadWhole(collection.prodesChunks)) {
    throw new UnreadSource('A base PRODES não pôde ser lida por inteiro.');
  }
  const bytes = await makePdf('deforestation', {
    ...input,
    context: {
      ...input.context,
      // The worker needs no clipped polygons: the report's maps clip whole ones themselves.
      analysis: { ...analysis, clippedByYear: new Map(), clippedUndated: [], clippedEmbargo: [] },
      deter: deter && { ...deter, clipped: [] },
    },
    reportNumber: reportNumberFor(input.context),
    issuedOn: formatTodayLong(),
    appAddress: new URL(settings.siteUrl).host,
  });
  return new Blob([bytes], { type: 'application/pdf' });
}
