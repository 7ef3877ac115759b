import type { FeatureGeometry } from '../src/core/earth/publicFeature';
import { emptyDeterSummary } from '../src/temporal/deforestation/deterAlerts';
import { buildProdesReportPdfBlob } from '../src/temporal/deforestation/issueDeforestationReport';
import { analyzeProdes } from '../src/temporal/deforestation/prodesAnalysis';
import { buildTemporalReportPdfBlob } from '../src/temporal/report/issueTemporalReport';
import { analyzeTemporalForReport } from '../src/temporal/review/areas/areaAnalysis';
import { emptyTemporalSurvey } from '../src/temporal/review/record/emptySurvey';
import { squareRing, testObservation, testVector } from '../src/temporal/review/survey.testkit';
import type { Measurement } from './index';
import { measureLongestFrame } from './measuring/longestFrame';
import { measureTime } from './measuring/measureTime';

const observationCount = 20;
const pictureCount = 20;
const geometry: FeatureGeometry = { type: 'Polygon', coordinates: [squareRing(-48.5, -2.5, 0.02)] };
const property = {
  code: 'PA-1',
  label: 'Fazenda Modelo',
  municipio: 'Porto Sereno',
  uf: 'PA',
  sourceLabel: 'CAR',
};
const ringOf = (index: number) =>
  squareRing(-48.5 + 0.003 * (index % 6), -2.5 + 0.003 * Math.floor(index / 6), 0.002);

/** A photograph of its own, of the size that the program takes of the ground. */
function takePicture(index: number, width = 1280, height = 960): string {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d')!;
  for (let spot = 0; spot < 4000; spot++) {
    context.fillStyle = `hsl(${(spot * 37 + index * 11) % 140} 45% ${20 + (spot % 40)}%)`;
    context.fillRect((spot * 7919) % width, (spot * 104_729) % height, 60, 40);
  }
  return canvas.toDataURL('image/jpeg', 0.9);
}

function listReports(): [name: string, make: () => Promise<Blob>][] {
  const observations = Array.from({ length: observationCount }, (_, index) =>
    testObservation({ id: `${index}`, year: 2004 + index }),
  );
  const vectors = observations.map(({ id, year }, index) =>
    testVector({ year, observationId: id, rings: [ringOf(index)] }),
  );
  const pictures = Array.from({ length: pictureCount }, (_, index) => takePicture(index));
  const bbox = [-48.505, -2.505, -48.475, -2.475] as [number, number, number, number];
  const satellite = { dataUrl: takePicture(90, 824, 858), bbox };
  const coverSatellite = { dataUrl: takePicture(91, 707, 1000), bbox };
  const clearings = observations.map(({ year }, index) => ({
    geometry: { type: 'Polygon' as const, coordinates: [ringOf(index)] },
    properties: { year, main_class: 'DESMATAMENTO' },
  }));
  const collection = {
    prodesChunks: 1,
    embargoChunks: 1,
    prodesCandidates: observationCount,
    embargoCandidates: 0,
    partial: false,
  };
  return [
    [
      `deforestation report of ${observationCount} years`,
      () =>
        buildProdesReportPdfBlob({
          context: {
            analysis: analyzeProdes(geometry, clearings, [])!,
            deter: emptyDeterSummary(true),
            property,
            collection,
          },
          propertyGeometry: geometry,
          satellite,
          coverSatellite,
          basemapSource: 'Mapbox Satellite',
        }),
    ],
    [
      `temporal report of ${observationCount} observations with ${pictureCount} pictures`,
      () =>
        buildTemporalReportPdfBlob({
          analysis: analyzeTemporalForReport(geometry, { ...emptyTemporalSurvey(), observations, vectors })!,
          property,
          propertyGeometry: geometry,
          satellite,
          coverSatellite,
          imagerySource: 'Esri World Imagery Wayback',
          issuedAt: new Date().toISOString(),
          evidence: observations.map(({ id, year }, index) => ({
            id,
            year,
            before: { dataUrl: pictures[index], acquiredAt: `${year - 1}-08-01`, sha256: 'ab12'.repeat(16) },
          })),
        }),
    ],
  ];
}

/** The reports on a property's years, made beside a page that goes on showing their progress. */
export async function run(): Promise<Measurement[]> {
  const figures: Measurement[] = [];
  for (const [name, make] of listReports()) {
    const { ms, answer: frame } = await measureTime(() => measureLongestFrame(make));
    figures.push(
      { name, value: ms, unit: 'ms', limit: 5000 },
      { name: 'longest frame meanwhile', value: frame, unit: 'ms', limit: 100 },
    );
  }
  return figures;
}
