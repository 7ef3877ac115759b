import type { FeatureGeometry } from '../src/core/publicFeature';
import { buildTemporalReportPdfBlob } from '../src/temporal/report/temporalReport';
import type { TemporalReportInput } from '../src/temporal/report/temporalReportInput';
import { analyzeTemporalForReport } from '../src/temporal/review/areaAnalysis';
import { emptyTemporalSurvey } from '../src/temporal/review/emptySurvey';
import { squareRing, testObservation, testVector } from '../src/temporal/review/survey.testkit';
import type { Measurement } from './index';
import { measureLongestFrame } from './longestFrame';
import { drawPhoto } from './packages';

const observationCount = 20;

/** The report on a review of twenty years, with a picture of each. */
export async function run(): Promise<Measurement[]> {
  const input = describeReview();
  const name = `report of ${observationCount} observations with pictures`;
  // Once before, so that the sources' modules are served.
  await buildTemporalReportPdfBlob({ ...input, evidence: [] });
  const start = performance.now();
  const longestFrame = await measureLongestFrame(() => buildTemporalReportPdfBlob(input));
  return [
    { name, value: performance.now() - start, unit: 'ms', limit: 5000 },
    { name: `${name}, longest frame`, value: longestFrame, unit: 'ms', limit: 100 },
  ];
}

function describeReview(): TemporalReportInput {
  const geometry: FeatureGeometry = { type: 'Polygon', coordinates: [squareRing(-48.5, -2.5, 0.01)] };
  const observations = Array.from({ length: observationCount }, (_, index) =>
    testObservation({ id: `${index}`, year: 2004 + index }),
  );
  const vectors = observations.map(({ id, year }, index) =>
    testVector({
      year,
      observationId: id,
      rings: [squareRing(-48.5 + 0.001 * (index % 8), -2.5 + 0.001 * Math.floor(index / 8), 0.0015)],
    }),
  );
  return {
    analysis: analyzeTemporalForReport(geometry, { ...emptyTemporalSurvey(), observations, vectors })!,
    property: {
      code: 'PA-1500800-0A1B',
      label: 'Fazenda Boa Vista',
      municipio: 'Porto Sereno',
      uf: 'PA',
      sourceLabel: 'CAR',
    },
    propertyGeometry: geometry,
    imagerySource: 'Esri World Imagery Wayback',
    issuedAt: '2026-03-05T12:00:00.000Z',
    evidence: observations.map(({ id, year }, index) => ({
      id,
      year,
      before: { dataUrl: drawPhoto(index), acquiredAt: `${year}-08-01` },
    })),
  };
}
