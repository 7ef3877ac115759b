import { settings } from '../../platform/settings';
import { pdfMakerFor } from '../../print/makePdf';
import type { temporalMakers } from '../temporalMakers';
import type { TemporalReportInput } from './temporalReportInput';

const makePdf = pdfMakerFor<typeof temporalMakers>();

/** The report on a review through the years as a PDF. */
export async function buildTemporalReportPdfBlob(input: TemporalReportInput): Promise<Blob> {
  const { analysis } = input;
  const bytes = await makePdf('temporalReview', {
    ...input,
    // These lists are large, and the report doesn't use them: they needn't be copied to the worker.
    analysis: {
      ...analysis,
      uniqueMapFeatures: [],
      newMapFeatures: [],
      recurrentMapFeatures: [],
      clippedByYear: new Map(),
      uniqueByYear: new Map(),
      newByYear: new Map(),
      recurrentByYear: new Map(),
      uniqueAffectedRings: [],
    },
    appAddress: new URL(settings.siteUrl).host,
  });
  return new Blob([bytes], { type: 'application/pdf' });
}
