/*
 * Measures what one more point costs on a track of 20,000. The whole line is stored first; then
 * each of 200 steps extends the line that the step before returned, and the mean is reported.
 */
import type { TrackPoint } from '../src/field/track/track';
import { buildTrackLine, extendTrackLine } from '../src/field/track/trackLine';
import { clearTrackPoints, saveTrackPoints } from '../src/field/track/trackStore';
import type { Measurement } from './index';

const dayPoints = 20_000;
const steps = 200;

const makePoint = (step: number): TrackPoint => ({
  lat: -2.48 + step * 1e-5,
  lon: -48.49,
  t: 1_790_000_000_000 + step * 1500,
  accuracy: 4,
});

/** One more point at the end of a long day. */
export async function run(): Promise<Measurement[]> {
  let line = buildTrackLine(Array.from({ length: dayPoints }, (_, step) => makePoint(step)));
  await saveTrackPoints(line.points);
  let busyMs = 0;
  for (let step = 0; step < steps; step += 1) {
    const started = performance.now();
    const before = line.points.length;
    line = extendTrackLine(line, makePoint(before));
    const saved = saveTrackPoints(line.points, before);
    // The clock stops before the promise is awaited, so only the synchronous part of saving
    // counts. Awaiting it afterwards keeps two saves from overlapping.
    busyMs += performance.now() - started;
    await saved;
  }
  await clearTrackPoints();
  const name = 'track of 20,000 points, one more taken and handed to the store';
  return [{ name, value: busyMs / steps, unit: 'ms', limit: 2 }];
}
