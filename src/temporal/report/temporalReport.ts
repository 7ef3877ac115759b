import { settings } from '../../platform/settings';
import { pdfMakerFor } from '../../print/makePdf';
import { leaveOutOutlines } from '../review/areaAnalysis';
import type { temporalMakers } from '../temporalMakers';
import type { TemporalReportInput } from './temporalReportInput';

const makePdf = pdfMakerFor<typeof temporalMakers>();

/** The report on a review through the years as a PDF. */
export async function buildTemporalReportPdfBlob(input: TemporalReportInput): Promise<Blob> {
  const bytes = await makePdf('temporalReview', {
    ...input,
    analysis: leaveOutOutlines(input.analysis),
    appAddress: new URL(settings.siteUrl).host,
  });
  return new Blob([bytes], { type: 'application/pdf' });
}
