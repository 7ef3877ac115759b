import { settings } from '../../platform/settings';
import { pdfMakerFor } from '../../print/makePdf';
import type { OutlinesByYear } from '../review/areaAnalysis';
import type { temporalMakers } from '../temporalMakers';
import type { TemporalReportInput } from './temporalReportInput';

const makePdf = pdfMakerFor<typeof temporalMakers>();

/** Large lists that the report doesn't use: they needn't be copied to the worker. */
const noOutlines: OutlinesByYear = {
  uniqueMapFeatures: [],
  newMapFeatures: [],
  recurrentMapFeatures: [],
  clippedByYear: new Map(),
  uniqueByYear: new Map(),
  newByYear: new Map(),
  recurrentByYear: new Map(),
};

/** The report on a review through the years as a PDF. */
export async function buildTemporalReportPdfBlob(input: TemporalReportInput): Promise<Blob> {
  const bytes = await makePdf('temporalReview', {
    ...input,
    analysis: { ...input.analysis, ...noOutlines, uniqueAffectedRings: [] },
    appAddress: new URL(settings.siteUrl).host,
  });
  return new Blob([bytes], { type: 'application/pdf' });
}
