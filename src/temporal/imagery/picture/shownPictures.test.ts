/*
 * Checks which pictures follow from a timeline state: the one on the map, the one loaded ahead,
 * the earlier one of a pair, and the makers' names. States are built by sending the dated timeline
 * through the real transitions, with `paint` standing for the map's report, so these tests also
 * depend on how those transitions work together.
 */
import { expect, test } from 'vitest';
import { defaultSatelliteSource } from '../../../platform/tiles/satelliteSource';
import { datedTimeline, paint } from '../timeline.testkit';
import {
  closedTimeline,
  noteEarlierPainted,
  selectRelease,
  showFailure,
  type TimelineState,
  toggleComparison,
  togglePlayback,
} from '../timelineState';
import { choosePreloadSource, chooseSource, findComparedSource, nameMakers } from './shownPictures';

/**
 * Takes the third part of an id split at its dashes, which is compared with release numbers such
 * as 18; no source stays undefined.
 */
const yearOf = (source: { id: string } | undefined) => source && Number(source.id.split('-')[2]);
const chosen = paint(selectRelease(datedTimeline, 18));

/** The picture that was asked for can't be had. */
const fail = (state: TimelineState): TimelineState => {
  // Source id and generation come from the same state, so the failure is that of the picture being
  // waited for.
  const { generation } = state.playback;
  return showFailure(state, { sourceId: chooseSource(state).id, generation, message: 'x' });
};

test.each([
  ['closed', closedTimeline, undefined, undefined],
  ['a picture that was chosen, and the one before it', chosen, 18, 14],
  ['the one that stays when the next one fails', fail(selectRelease(chosen, 22)), 18, 14],
  ['playing, and the one after it', paint(togglePlayback(chosen)), 18, 22],
  ['a pair is saved: nothing else is loaded', { ...chosen, isSavingPair: true }, 18, undefined],
])('the map shows and loads: %s', (_, state, shown, preloaded) => {
  if (shown === undefined) expect(chooseSource(state)).toBe(defaultSatelliteSource);
  else expect(yearOf(chooseSource(state))).toBe(shown);
  expect(yearOf(choosePreloadSource(state))).toBe(preloaded);
});

test('the earlier picture lies over the later one once that is painted, for each view anew', () => {
  const waiting = toggleComparison(chosen);
  expect(findComparedSource(waiting, 'view')).toBeUndefined();
  const comparing = paint(waiting);
  const compared = findComparedSource(comparing, 'view')!;
  expect([yearOf(compared.source), compared.isReady]).toEqual([14, false]);
  // The key holds both sources and the view. A paint noted for 'view' therefore doesn't count for
  // 'another view', where the earlier picture has to be painted again.
  const painted = noteEarlierPainted(comparing, compared.key);
  expect(findComparedSource(painted, 'view')!.isReady).toBe(true);
  expect(findComparedSource(painted, 'another view')!.isReady).toBe(false);
});

test('names the makers of all pictures in view, each once', () => {
  expect(nameMakers(closedTimeline, false)).toBe(defaultSatelliteSource.attribution);
  // Both releases carry this same name, so it is printed once. The fallback text is longer, so an
  // exact match shows that the names came from the releases.
  expect(nameMakers(chosen, true)).toBe('Powered by Esri');
  const releases = chosen.releases.map((release) =>
    release.releaseNumber === 14 ? { ...release, attribution: 'Maxar' } : release,
  );
  // The earlier picture leads the pair, so its changed name is printed first.
  expect(nameMakers({ ...chosen, releases }, true)).toBe('Maxar / Powered by Esri');
});
