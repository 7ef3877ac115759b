/*
 * Feeds short series of positions to hearFix and checks what comes of the last one: where the map
 * goes, what the user sees and whether a jump is told. The clock stands still, so the age of each
 * position is exactly what the test gives it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PositionFix } from '../platform/device/positionFix';
import { type FixOutcome, hearFix, nothingHeard } from './hearFix';
import { stepTo } from './track/track.testkit';

// Now is second 100 of the scale that stepTo uses, so fixAt with secondsAgo 0 is heard at this
// very moment.
beforeEach(() => vi.useFakeTimers({ now: stepTo(0, 0, 100).t, toFake: ['Date'] }));
afterEach(() => vi.useRealTimers());

/** A position so many metres east, heard so many seconds before now. */
function fixAt(eastM: number, accuracy: number, secondsAgo = 0): PositionFix {
  const { lat, lon, t } = stepTo(eastM, 0, 100 - secondsAgo);
  return { coord: { lat, lon }, accuracy, timestamp: t };
}

/** What comes of the last of some positions. */
function hearAll(fixes: readonly PositionFix[], isRecording = false): FixOutcome {
  // Only `heard` passes from one position to the next; the changes, notices and map moves of the
  // earlier ones are dropped.
  const begin: FixOutcome = { heard: nothingHeard, isUsable: false };
  return fixes.reduce(({ heard }, fix) => hearFix(heard, fix, isRecording), begin);
}

// The last column is the least zoom: 0 means the map only goes along, undefined that it is not
// moved at all.
test.each<[string, PositionFix[], boolean, number | undefined]>([
  ['to the first exact position', [fixAt(0, 8)], false, 16],
  ['nearer while a track is recorded', [fixAt(0, 8)], true, 17],
  ['to a vague one from afar', [fixAt(0, 400)], false, 15],
  ['to no second vague one', [fixAt(0, 400), fixAt(50, 300)], false, undefined],
  ['from a vague one to the first exact one', [fixAt(0, 400), fixAt(50, 8)], false, 16],
  ['to no other that is as exact and near', [fixAt(0, 8), fixAt(9, 7)], false, undefined],
  ['to each while a track is recorded, as near as it is', [fixAt(0, 8), fixAt(9, 7)], true, 0],
  ['to one that is twice as exact', [fixAt(0, 30), fixAt(9, 15)], false, 0],
  ['to nothing that tells no place', [fixAt(0, 2000)], false, undefined],
])('the map goes %s', (_, fixes, isRecording, leastZoom) => {
  expect(hearAll(fixes, isRecording).follow?.leastZoom).toBe(leastZoom);
});

test('a vague position changes nothing beside an exact one, until that is old', () => {
  expect(hearAll([fixAt(0, 8), fixAt(50, 400)])).toMatchObject({ isUsable: false, change: undefined });
  // Six seconds exceed the 5000 ms for which a position counts as fresh. Only the quality changes
  // then: the exact position stays the shown one, and the vague one is just the latest.
  const { change, heard } = hearAll([fixAt(0, 8, 6), fixAt(50, 400)]);
  expect(change).toEqual({ quality: expect.objectContaining({ level: 'approximate' }) });
  expect([heard.shown?.accuracy, heard.latest?.accuracy]).toEqual([8, 400]);
});

test('a jump that nobody drives is told', () => {
  // The first position needs an earlier time, since no jump is told between two of the same
  // moment.
  expect(hearAll([fixAt(0, 8, 1), fixAt(300, 8)]).notice).toContain('a posição saltou 300 m');
  expect(hearAll([fixAt(0, 8, 1), fixAt(60, 8)]).notice).toBeUndefined();
});
