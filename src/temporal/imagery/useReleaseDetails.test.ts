/*
 * Checks which pictures are picked to be asked for scenes and makers, on plain states without
 * rendering a hook.
 */
import { expect, test } from 'vitest';
import { datedTimeline, paint } from './timeline.testkit';
import { closedTimeline, selectRelease, togglePlayback } from './timelineState';
import { listUndescribed, listUnnamed } from './useReleaseDetails';

const numbers = (releases: readonly { releaseNumber: number }[]) =>
  releases.map(({ releaseNumber }) => releaseNumber);

test('the scenes of the pictures in use are asked for, once at each place', () => {
  const state = selectRelease(datedTimeline, 18);
  // The selected picture comes first, then the pair.
  expect(numbers(listUndescribed(state, 'here', []))).toEqual([18, 14, 22]);
  // 18 was read here and drops out; 14 was read at another place, so it is asked for again.
  const scenePlaces = { 18: 'here', 14: 'elsewhere' };
  expect(numbers(listUndescribed({ ...state, scenePlaces }, 'here', []))).toEqual([14, 22]);
  expect(listUndescribed(closedTimeline, 'here', datedTimeline.releases)).toEqual([]);
});

test('while the pictures play, the next one is asked for in advance', () => {
  // Without a pair, only the target and its successor remain.
  const playing = { ...togglePlayback(paint(datedTimeline)), before: undefined, after: undefined };
  expect(numbers(listUndescribed(playing, 'here', []))).toEqual([14, 18]);
});

test('only makers that aren’t known are asked for', () => {
  const shown = paint(datedTimeline);
  expect(numbers(listUnnamed(shown))).toEqual([22]);
  const releases = shown.releases.map((release) => ({ ...release, attribution: 'Acervo' }));
  // The displayed picture is replaced too, since it is read apart from the list.
  expect(listUnnamed({ ...shown, releases, displayed: releases[0] })).toEqual([]);
});
