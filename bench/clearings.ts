import type { FeatureGeometry, LonLatRing } from '../src/core/earth/publicFeature';
import { analyzeProdes } from '../src/temporal/deforestation/prodesAnalysis';
import { analyzeTemporalSurvey } from '../src/temporal/review/areas/areaAnalysis';
import type { TemporalVector } from '../src/temporal/review/record/surveyModel';
import type { Measurement } from './index';
import { measureTime } from './measuring/measureTime';

const clearingCount = 2000;
const limitMs = 1000;

/** Two decades of clearings on a large property: clipped to it and summed by year, from both sources. */
export async function run(): Promise<Measurement[]> {
  const property = outline(-48, -2, 0.05, 300);
  const clearings = Array.from({ length: clearingCount }, (_, index) => {
    const [x, y] = [index % 50, Math.floor(index / 50)];
    const geometry = outline(-48.04 + x * 0.0016, -2.04 + y * 0.002, 0.0009, 14);
    return { geometry, year: 2000 + (index % 20) };
  });
  const vectors = clearings.map(
    ({ geometry, year }, index): TemporalVector => ({
      id: `${index}`,
      year,
      classe: 'corte_raso',
      rings: geometry.coordinates as LonLatRing[],
      source: 'importado',
      createdAt: '2026-01-01',
    }),
  );
  const features = clearings.map(({ geometry, year }) => ({ geometry, properties: { year } }));
  const official = await measureTime(() => analyzeProdes(property, features, [])?.totalPolygons);
  const reviewed = await measureTime(() => analyzeTemporalSurvey(property, vectors)?.totalVectors);
  const name = `${clearingCount.toLocaleString('en')} clearings clipped and summed by year`;
  return [
    { name: `${name}, official`, value: official.ms, unit: 'ms', limit: limitMs },
    { name: `${name}, of a review`, value: reviewed.ms, unit: 'ms', limit: limitMs },
  ];
}

function outline(lon: number, lat: number, radius: number, count: number): FeatureGeometry {
  const ring = Array.from({ length: count }, (_, index): [number, number] => {
    const angle = (2 * Math.PI * index) / count;
    const reach = radius * (0.85 + 0.15 * Math.cos(5 * angle));
    return [lon + reach * Math.cos(angle), lat + reach * Math.sin(angle)];
  });
  return { type: 'Polygon', coordinates: [[...ring, ...ring.slice(0, 1)]] };
}
