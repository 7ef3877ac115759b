import { latLonToUtm, utmToLatLon } from '../src/core/utmCoordinates';
import type { Measurement } from './index';

const conversions = 1_000_000;
const limitMs = 2000;

/** One million conversions each way, spread over three zones as in a large import. */
export async function run(): Promise<Measurement[]> {
  const zones = ['21S', '22S', '23S'];
  const toPlane = measure((i) => latLonToUtm(-15 + i * 1e-6, -50 + i * 1e-6, zones[i % 3]).e);
  const toGeographic = measure((i) => utmToLatLon(500_000 + i * 0.1, 8_000_000 + i * 0.1, zones[i % 3]!).lat);
  return [
    { name: 'latitude and longitude to UTM, 1 million points', value: toPlane, unit: 'ms', limit: limitMs },
    {
      name: 'UTM to latitude and longitude, 1 million points',
      value: toGeographic,
      unit: 'ms',
      limit: limitMs,
    },
  ];
}

function measure(convert: (i: number) => number): number {
  const started = performance.now();
  let sum = 0;
  for (let i = 0; i < conversions; i++) sum += convert(i);
  if (!Number.isFinite(sum)) throw new Error('A conversion gave no number');
  return Math.round(performance.now() - started);
}
