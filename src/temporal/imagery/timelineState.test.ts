/*
 * Walks the timeline through playing, comparing and leaving, with `paint` standing for the map's
 * report that the requested picture is ready. That step matters: a request changes the target, and
 * the current picture follows once it is painted. Failures are reported by hand, with the tile
 * source's id and the generation of the pending request.
 */
import { expect, test } from 'vitest';
import { defaultSatelliteSource } from '../../platform/tiles/satelliteSource';
import { releaseTileSource } from './releases/releaseTiles';
import { datedReleases, datedTimeline, paint } from './timeline.testkit';
import {
  changePlayback,
  closeTimeline,
  hasValidPair,
  isComparingPair,
  playNext,
  resetImagery,
  selectRelease,
  setPairSide,
  showDisplayed,
  showFailure,
  stepRelease,
  toggleComparison,
  togglePlayback,
} from './timelineState';

test('plays from the oldest picture to the newest, then ends, or goes round', () => {
  // Playing starts over at 14, although 22 was painted just before.
  let state = paint(togglePlayback(paint(datedTimeline)));
  expect(state.playback).toMatchObject({ currentReleaseNumber: 14, status: 'playing' });
  // `playNext` steps from the current picture, not from the target, so every step needs its own
  // paint: 14, 18, 22.
  state = paint(playNext(paint(playNext(state))));
  expect(state.playback).toMatchObject({ currentReleaseNumber: 22, status: 'playing' });
  expect(playNext(state).playback.status).toBe('ended');
  expect(playNext(changePlayback(state, { type: 'SET_LOOP', loop: true })).playback.targetReleaseNumber).toBe(
    14,
  );
  expect(togglePlayback(state).playback).toMatchObject({ playRequested: false, status: 'paused' });
});

test('compares once the later picture stands on the map, and stops with any other choice', () => {
  // 18 is on the map, so the comparison must wait until 22, the later side, is painted.
  const waiting = toggleComparison(paint(selectRelease(datedTimeline, 18)));
  expect(waiting.pairComparison).toEqual({ phase: 'waiting', releaseNumber: 22 });
  const comparing = paint(waiting);
  expect(comparing.pairComparison).toEqual({ phase: 'on' });
  expect(isComparingPair(toggleComparison(comparing))).toBe(false);
  expect(isComparingPair(stepRelease(comparing, -1))).toBe(false);
  // Here 22 is painted already, so the comparison is on without waiting.
  expect(isComparingPair(toggleComparison(paint(datedTimeline)))).toBe(true);
  const { generation } = waiting.playback;
  // The first release is 22, the awaited picture, so its failure calls the comparison off.
  expect(
    showFailure(waiting, { sourceId: releaseTileSource(datedReleases[0]!).id, generation, message: 'x' })
      .pairComparison.phase,
  ).toBe('off');
});

// The pair starts as 14 and 22, so either change puts the same picture on both sides.
test.each([
  ['after', 14],
  ['before', 22],
] as const)('a pair needs two dates in order: %s %s', (side, number) => {
  const state = setPairSide(datedTimeline, side, number);
  expect(hasValidPair(state)).toBe(false);
  // A refused toggle returns the state object itself, without even pausing playback.
  expect(toggleComparison(state)).toBe(state);
});

test('goes back to the picture of today, or keeps the old one when that fails', () => {
  const leaving = resetImagery(paint(selectRelease(datedTimeline, 18)));
  expect(leaving).toMatchObject({ isOpen: false, hasPicked: false, playback: { status: 'buffering' } });
  const { generation } = leaving.playback;
  const sourceId = defaultSatelliteSource.id;
  expect(showDisplayed(leaving, { sourceId, generation })).toMatchObject({
    displayed: undefined,
    playback: { status: 'stopped' },
  });
  // The target returns to 18, and the map's own message gives way to the fixed text.
  const failed = showFailure(leaving, { sourceId, generation, message: 'x' });
  expect(failed.playback).toMatchObject({ status: 'error', targetReleaseNumber: 18 });
  expect(failed.playback.error).toMatch(/^O mosaico de satélite atual não ficou pronto/);
});

test.each([closeTimeline, resetImagery])('errors are gone when the timeline is opened again: %o', (leave) => {
  // Spreading the playback supplies the generation of the pending request.
  const request = { sourceId: releaseTileSource(datedReleases[0]!).id, ...datedTimeline.playback };
  const failed = showFailure(datedTimeline, { ...request, message: 'Sem resposta.' });
  expect(failed.playback.error).toBe('Sem resposta.');
  // Errors live in two places, the timeline and its playback, and leaving must clear both.
  const left = leave({ ...failed, error: 'Sem resposta.' });
  expect([left.error, left.playback.error]).toEqual([undefined, undefined]);
});

test('a report on tiles that nobody knows any more changes nothing', () => {
  // The generation is the current one, so the unknown source id alone makes the report void.
  const report = { sourceId: 'esri-wayback-99-gone', generation: datedTimeline.playback.generation };
  expect(showDisplayed(datedTimeline, report)).toBe(datedTimeline);
  expect(showFailure(datedTimeline, { ...report, message: 'x' })).toBe(datedTimeline);
});
