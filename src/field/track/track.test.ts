/*
 * Checks which positions become points of a track, and how points become segments, lengths and
 * pieces. `stepTo` places a point by metres and seconds from a fixed start, so the numbers in a
 * test can be held directly against the thresholds of `track.ts` and `trackLine.ts`. Many of them
 * lie just on either side of a limit.
 */
import { expect, test } from 'vitest';
import { simplifyTrack } from '../trackPanel/walkedArea';
import { shouldRecordTrackPoint } from './pointKeeper';
import { normalizeTrackPoint } from './track';
import { stepTo } from './track.testkit';
import {
  buildTrackLine,
  computeTrackLengthM,
  emptyTrackLine,
  extendTrackLine,
  splitTrackSegments,
} from './trackLine';

const start = stepTo(0, 0, 0);

// The last three columns are the bearing of the step before, the accuracy in metres and whether
// the point is kept. The turns over north head for about 10° and 5° after 350°: 20° is beyond the
// 18° of a turn, 15° is not. A plain subtraction across north would call both a turn.
test.each([
  ['the first fix, whatever its accuracy', undefined, stepTo(0, 0, 1), null, 90, true],
  ['a fix worse than 100 m', start, stepTo(500, 0, 1), 90, 101, false],
  ['a step of 11.9 m without a direction yet', start, stepTo(11.9, 0, 1), null, 4, false],
  ['a step of 12.1 m', start, stepTo(12.1, 0, 1), null, 4, true],
  ['5 m straight on', start, stepTo(5, 0, 1), 90, 4, false],
  ['5 m round a corner', start, stepTo(5, 0, 1), 70, 4, true],
  ['2.9 m round a corner', start, stepTo(2.9, 0, 1), 0, 1, false],
  ['14.9 m within the noise of a 20 m fix', start, stepTo(14.9, 0, 1), 0, 20, false],
  ['15.1 m with a 20 m fix', start, stepTo(15.1, 0, 1), 90, 20, true],
  ['30.1 m straight on', start, stepTo(30.1, 0, 1), 90, 20, true],
  ['a turn over north of 20°', start, stepTo(0.868, 4.924, 1), 350, 4, true],
  ['a turn over north of 15°', start, stepTo(0.436, 4.981, 1), 350, 4, false],
])('%s', (_, previous, next, lastBearing, accuracy, isRecorded) => {
  expect(shouldRecordTrackPoint(previous, next, lastBearing, accuracy).record).toBe(isRecorded);
});

test('a step gives the next one its direction, unless it is left out', () => {
  const [east, north] = [stepTo(20, 0, 1), stepTo(20, 2, 2)];
  expect(shouldRecordTrackPoint(start, east, 45, 4).bearing).toBeCloseTo(90, 2);
  expect(shouldRecordTrackPoint(east, north, 90, 4).bearing).toBe(90);
});

// 29 m after 60 s stays under 30 m, and 31 m in exactly 25 s is no long silence, but 31 m in 26 s
// parts the line. The next 60 s hold 1 s of silence, so the line goes on; 100 m with the same 1 s
// is a jump. The length is 29 + 31 + 31 = 91.
test('only a way that was walked in silence, or a jump, parts the line', () => {
  const points = [
    stepTo(0, 0, 0),
    stepTo(29, 0, 60),
    stepTo(60, 0, 85),
    stepTo(91, 0, 111),
    stepTo(122, 0, 171, { silentMs: 1000 }),
    stepTo(222, 0, 231, { silentMs: 1000 }),
  ];
  expect(splitTrackSegments(points).map((segment) => segment.length)).toEqual([3, 2, 1]);
  expect(splitTrackSegments([])).toEqual([]);
  expect(computeTrackLengthM(points)).toBeCloseTo(91, 0);
});

test('a line grown point by point equals the one read from the store, and leaves finished pieces alone', () => {
  const points = Array.from({ length: 2500 }, (_, index) =>
    stepTo(index * 12, (index % 7) * 3, index * 10 + (index > 1400 ? 60 : 0)),
  );
  const grown = points.reduce(extendTrackLine, emptyTrackLine);
  const read = buildTrackLine(points);
  expect(grown.pieces).toEqual(read.pieces);
  expect(grown.lengthM).toBeCloseTo(read.lengthM, 6);
  expect(grown.lengthM).toBeCloseTo(computeTrackLengthM(points), 6);
  const next = extendTrackLine(grown, stepTo(2500 * 12, 0, 25_070));
  expect(next.pieces.slice(0, -1)).toEqual(grown.pieces.slice(0, -1));
  // The same object, not just an equal one: a finished piece is handed on as it is when a point is
  // added.
  expect(next.pieces[0]).toBe(grown.pieces[0]);
});

test('simplifying drops what lies within the tolerance of the line', () => {
  const bend = (metres: number) => [start, stepTo(50, metres, 5), stepTo(100, 0, 10)];
  expect(simplifyTrack(bend(4.9))).toHaveLength(2);
  expect(simplifyTrack(bend(5.1))).toHaveLength(3);
  const loop = [start, stepTo(100, 0, 1), stepTo(100, 100, 2), stepTo(0, 100, 3), start];
  expect(simplifyTrack(loop)).toEqual(loop);
});

test('a stored point keeps its sound fields only', () => {
  const stored = { lat: -1, lon: -50, t: 5, accuracy: 'x', speed: 2, provider: '  ', seq: Number.NaN };
  expect(normalizeTrackPoint(stored)).toEqual({ lat: -1, lon: -50, t: 5, speed: 2 });
  expect(normalizeTrackPoint({ lat: '-1', lon: -50, t: 5 })).toBeNull();
  expect(normalizeTrackPoint(null)).toBeNull();
});
