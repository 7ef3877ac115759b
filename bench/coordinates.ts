import { latLonToUtm, utmToLatLon } from '../src/core/systems/utmCoordinates';
import type { Measurement } from './index';
import { measureTime } from './measuring/measureTime';

const conversions = 1_000_000;
const limitMs = 2000;

/** One million conversions each way, spread over three zones as in a large import. */
export async function run(): Promise<Measurement[]> {
  const zones = ['21S', '22S', '23S'];
  const toPlane = await convertAll((i) => latLonToUtm(-15 + i * 1e-6, -50 + i * 1e-6, zones[i % 3]).e);
  const toGeographic = await convertAll(
    (i) => utmToLatLon(500_000 + i * 0.1, 8_000_000 + i * 0.1, zones[i % 3]!).lat,
  );
  const name = (way: string) => `${way}, 1 million points`;
  return [
    { name: name('latitude and longitude to UTM'), value: toPlane.ms, unit: 'ms', limit: limitMs },
    { name: name('UTM to latitude and longitude'), value: toGeographic.ms, unit: 'ms', limit: limitMs },
  ];
}

/** The sum keeps the conversions from being left out, and is no number if one of them isn't. */
const convertAll = (convert: (i: number) => number) =>
  measureTime(() => {
    let sum = 0;
    for (let i = 0; i < conversions; i++) sum += convert(i);
    return sum;
  });
