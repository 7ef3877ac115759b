import { expect, test } from 'vitest';
import { landsatReleases, type WaybackRelease } from './releases';
import {
  act,
  applyCatalogue,
  closedTimeline,
  forgetScenes,
  hasValidPair,
  isAsProposed,
  isBuffering,
  isComparingPair,
  learnOfReleases,
  listAroundYear,
  playNext,
  proposePair,
  resetImagery,
  selectRelease,
  setPairSide,
  showDisplayed,
  showFailure,
  stepRelease,
  type TimelineState,
  toggleComparison,
  togglePlayback,
} from './timelineState';

const release = (releaseNumber: number, acquisitionDate?: string): WaybackRelease => ({
  itemId: `item${releaseNumber}`,
  releaseNumber,
  layerIdentifier: '',
  releaseDate: `20${releaseNumber}-06-01`,
  tileUrlTemplate: '',
  attribution: 'Powered by Esri',
  ...(acquisitionDate && { acquisitionDate }),
});
const dated = [release(22, '2021-08-01'), release(18, '2017-08-01'), release(14, '2013-08-01')];
const start: TimelineState = applyCatalogue({ ...closedTimeline, isOpen: true }, dated, true);

/** The map has painted whatever was asked for. */
const paint = (state: TimelineState): TimelineState => {
  const { targetReleaseNumber, generation } = state.playback;
  const target = state.releases.find((one) => one.releaseNumber === targetReleaseNumber);
  return showDisplayed(state, target, generation);
};

test('proposes the newest picture, and the oldest to compare it with', () => {
  expect(start).toMatchObject({ before: 14, after: 22, playback: { targetReleaseNumber: 22 } });
  expect([isBuffering(start), isBuffering(paint(start))]).toEqual([true, false]);
  // The coarse mosaics are nothing to be shown unasked.
  const coarse = applyCatalogue({ ...closedTimeline, isOpen: true }, landsatReleases(), true);
  expect(coarse.playback.targetReleaseNumber).toBeUndefined();
  expect(coarse.releases).toHaveLength(9);
});

test.each([
  [2015, 14, 18, 18],
  [2017, 14, 18, 18],
  [2019, 18, 22, 22],
  // The archive begins with this year: it is outlined in its own picture.
  [2013, 14, 18, 14],
  [2010, 14, 18, 14],
  // After the newest picture there is no pair: what was chosen stays.
  [2026, 14, 22, 22],
])(
  'of %i it proposes the pictures from before and after, and shows its own',
  (year, before, after, shown) => {
    const proposed = proposePair(start, year);
    expect(proposed).toMatchObject({ before, after, playback: { targetReleaseNumber: shown } });
  },
);

test('a year’s picture may have been published a year later: those around it are dated before the pair stands', () => {
  const bare = [release(20), release(19), release(18), release(17)];
  const undated = applyCatalogue({ ...closedTimeline, isOpen: true }, bare, true);
  const around = listAroundYear(undated, 2018);
  expect(around.map(({ releaseNumber }) => releaseNumber)).toEqual([19, 18]);
  const first = proposePair(undated, 2018);
  expect(first).toMatchObject({ before: 17, after: 19 });
  const acquired: Record<number, string> = { 19: '2018-09-06', 18: '2017-08-30' };
  const known = learnOfReleases(first, around, ({ releaseNumber }) => ({
    acquisitionDate: acquired[releaseNumber],
  }));
  expect(isAsProposed(known, first)).toBe(true);
  expect(proposePair(known, 2018)).toMatchObject({ before: 18, after: 19 });
  expect(isAsProposed(setPairSide(known, 'before', 17), first)).toBe(false);
});

test('keeps what was learnt of a release when its list comes anew, and the user’s choice', () => {
  const chosen = paint(selectRelease(start, 18));
  const learnt = learnOfReleases(chosen, [{ ...dated[1]!, attribution: 'Acervo' }], ({ attribution }) => ({
    attribution,
  }));
  expect(learnt.displayed!.attribution).toBe('Acervo');
  expect(learnt.displayed).toBe(learnt.releases[1]);
  const again = applyCatalogue(learnt, [release(22), release(18), release(14)], false);
  expect(again.releases[1]).toBe(learnt.releases[1]);
  expect(again.playback).toMatchObject({ targetReleaseNumber: 18, status: 'paused' });
});

test('another place keeps the year that is looked at, under the release that shows it there', () => {
  const chosen = paint(setPairSide(paint(setPairSide(start, 'before', 14)), 'after', 18));
  const moved = applyCatalogue(chosen, [release(22), release(16), release(15)], false);
  expect(moved).toMatchObject({ before: 15, after: 16, playback: { targetReleaseNumber: 16 } });
  // The newest is known first: alone it is no pair, which would stay when the others come.
  const first = applyCatalogue(
    { ...closedTimeline, isOpen: true },
    [release(22), ...landsatReleases()],
    false,
  );
  expect(applyCatalogue(selectRelease(first, 22), dated, false)).toMatchObject({ before: 14, after: 22 });
});

test('the scene of a picture is told for its own place only', () => {
  const here = { ...start, scenePlaces: { 22: 'here', 18: 'here', 14: 'here' } };
  const dates = (place: string) =>
    forgetScenes(here, place).releases.map(({ acquisitionDate }) => acquisitionDate);
  expect(dates('here')).toEqual(['2021-08-01', '2017-08-01', '2013-08-01']);
  // The pair and the picture on the map are asked about anew before they change.
  expect(dates('there')).toEqual(['2021-08-01', undefined, '2013-08-01']);
  expect(forgetScenes(here, 'there').scenePlaces).toEqual({});
});

test('plays from the oldest picture to the newest, then ends, or goes round', () => {
  let state = paint(togglePlayback(paint(start)));
  expect(state.playback).toMatchObject({ currentReleaseNumber: 14, status: 'playing' });
  state = paint(playNext(paint(playNext(state))));
  expect(state.playback).toMatchObject({ currentReleaseNumber: 22, status: 'playing' });
  expect(playNext(state).playback.status).toBe('ended');
  expect(playNext(act(state, { type: 'SET_LOOP', loop: true })).playback.targetReleaseNumber).toBe(14);
  expect(togglePlayback(state).playback).toMatchObject({ playRequested: false, status: 'paused' });
});

test('goes on playing when the place’s whole list comes meanwhile, as long as it has the picture', () => {
  const playing = paint(togglePlayback(paint(start)));
  expect(applyCatalogue(playing, dated, false).playback).toBe(playing.playback);
  expect(applyCatalogue(playing, dated.slice(0, 1), false).playback.playRequested).toBe(false);
});

test('compares once the later picture stands on the map, and stops with any other choice', () => {
  const waiting = toggleComparison(paint(selectRelease(start, 18)));
  expect(waiting.pairComparison).toEqual({ phase: 'waiting', releaseNumber: 22 });
  const comparing = paint(waiting);
  expect(comparing.pairComparison).toEqual({ phase: 'on' });
  expect(isComparingPair(toggleComparison(comparing))).toBe(false);
  expect(isComparingPair(stepRelease(comparing, -1))).toBe(false);
  expect(isComparingPair(toggleComparison(paint(start)))).toBe(true);
  const { generation } = waiting.playback;
  expect(showFailure(waiting, dated[0], generation, 'x').pairComparison.phase).toBe('off');
});

test.each([
  ['after', 14],
  ['before', 22],
] as const)('a pair needs two dates in order: %s %s', (side, number) => {
  const state = setPairSide(start, side, number);
  expect(hasValidPair(state)).toBe(false);
  expect(toggleComparison(state)).toBe(state);
});

test('goes back to the picture of today, or keeps the old one when that fails', () => {
  const leaving = resetImagery(paint(selectRelease(start, 18)));
  expect(leaving).toMatchObject({ isOpen: false, hasPicked: false, playback: { status: 'buffering' } });
  const { generation } = leaving.playback;
  expect(showDisplayed(leaving, undefined, generation)).toMatchObject({
    displayed: undefined,
    playback: { status: 'stopped' },
  });
  const failed = showFailure(leaving, undefined, generation, 'x');
  expect(failed.playback).toMatchObject({ status: 'error', targetReleaseNumber: 18 });
  expect(failed.playback.error).toMatch(/^O mosaico de satélite atual não ficou pronto/);
});
