/*
 * Plays showings of a video by hand and checks which moments the reporter gives out. The fake
 * clock also drives the current time the reporter reads, so intervals are exact to the
 * millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createProgressReporter } from './progressReporter';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function watch(durationSec = 100, startSec = 0) {
  const video = { currentTime: 0, duration: durationSec };
  const reporter = createProgressReporter();
  // Starting comes first, as the reporter answers null until it knows where playback begins.
  video.currentTime = reporter.start(video, startSec);
  return (currentTime: number, { afterMs = 0, isForced = false } = {}) => {
    vi.advanceTimersByTime(afterMs);
    video.currentTime = currentTime;
    const report = reporter.next(video, isForced);
    return report && [report.positionSec, report.maxPositionSec];
  };
}

test('while playing, progress is reported every five seconds; a pause does not wait', () => {
  const at = watch();
  expect(at(1)).toEqual([1, 1]);
  // One millisecond short of the interval, counted from the last report given out.
  expect(at(5.9, { afterMs: 4999 })).toBeNull();
  expect(at(6, { afterMs: 1 })).toEqual([6, 6]);
  expect(at(7, { afterMs: 1000, isForced: true })).toEqual([7, 7]);
  // Forcing skips the wait but not the comparison: 0.2 seconds from the last report is under the
  // tolerance of 0.25, which the next line just reaches.
  expect(at(7.2, { afterMs: 9000, isForced: true })).toBeNull();
  expect(at(7.25, { isForced: true })).toEqual([7.25, 7.25]);
});

test('going back keeps the furthest point, which begins where the lesson was left', () => {
  const at = watch(100, 60);
  expect(at(20)).toEqual([20, 60]);
  // Positions beyond the end are cut to the length of 100.
  expect(at(130, { isForced: true })).toEqual([100, 100]);
});

test('nothing is reported before the video stands where it was left, or without a length', () => {
  expect(createProgressReporter().next({ currentTime: 0, duration: 100 }, true)).toBeNull();
  expect(watch(Number.POSITIVE_INFINITY)(5, { isForced: true })).toBeNull();
  expect(watch(Number.NaN)(5, { isForced: true })).toBeNull();
});
