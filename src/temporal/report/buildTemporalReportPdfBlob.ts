import { settings } from '../../platform/settings';
import { pdfMakerFor } from '../../print/pdf/pdfMakerFor';
import type { temporalMakers } from '../temporalMakers';
import type { TemporalReportInput } from './temporalReportInput';

const makePdf = pdfMakerFor<typeof temporalMakers>();

/** The report on a review through the years as a PDF. */
export async function buildTemporalReportPdfBlob(input: TemporalReportInput): Promise<Blob> {
  const bytes = await makePdf('temporalReview', {
    ...input,
    // A large list that only the comparison with official sources uses: it needn't be copied to the worker.
    analysis: { ...input.analysis, uniqueAffectedRings: [] },
    appAddress: new URL(settings.siteUrl).host,
  });
  return new Blob([bytes], { type: 'application/pdf' });
}
