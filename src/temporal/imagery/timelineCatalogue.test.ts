/*
 * Feeds lists of releases to the catalogue functions and checks what becomes of the selected
 * picture, the pair, and a running comparison or playback. The cases build a state by chaining
 * pure state functions, starting from an empty or a dated timeline, and look at the state that
 * comes back. Where `toBe` compares releases, the very same object matters, since a new one would
 * make the map draw the picture again.
 */
import { expect, test } from 'vitest';
import { landsatReleases } from './releases/releases';
import { datedReleases, datedTimeline, openTimeline, paint, testRelease } from './timeline.testkit';
import { applyCatalogue, forgetScenes, learnOfReleases, placeFailed, takeAnswer } from './timelineCatalogue';
import {
  isBuffering,
  isComparingPair,
  selectRelease,
  setPairSide,
  toggleComparison,
  togglePlayback,
} from './timelineState';

test('proposes the newest picture, and the oldest to compare it with', () => {
  expect(datedTimeline).toMatchObject({ before: 14, after: 22, playback: { targetReleaseNumber: 22 } });
  expect([isBuffering(datedTimeline), isBuffering(paint(datedTimeline))]).toEqual([true, false]);
  // The coarse mosaics are nothing to be shown unasked.
  const coarse = applyCatalogue(openTimeline, landsatReleases(), true);
  // With mosaics alone no release is preferred and the forced choice is switched off, yet the
  // entries still reach the list.
  expect(coarse.playback.targetReleaseNumber).toBeUndefined();
  expect(coarse.releases).toHaveLength(9);
});

test('keeps what was learnt of a release when its list comes anew, and the user’s choice', () => {
  const chosen = paint(selectRelease(datedTimeline, 18));
  const learnt = learnOfReleases(
    chosen,
    [{ ...datedReleases[1]!, attribution: 'Acervo' }],
    ({ attribution }) => ({
      attribution,
    }),
  );
  expect(learnt.displayed!.attribution).toBe('Acervo');
  // `displayed` is looked up in the renewed list, so both places hold one object.
  expect(learnt.displayed).toBe(learnt.releases[1]);
  const again = applyCatalogue(learnt, [testRelease(22), testRelease(18), testRelease(14)], false);
  // `keepKnown` merges the learnt attribution into the fresh record of 18, finds the result equal
  // to the held one, and returns that.
  expect(again.releases[1]).toBe(learnt.releases[1]);
  expect(again.playback).toMatchObject({ targetReleaseNumber: 18, status: 'paused' });
});

test('another place keeps the year that is looked at, under the release that shows it there', () => {
  const chosen = paint(setPairSide(paint(setPairSide(datedTimeline, 'before', 14)), 'after', 18));
  const moved = applyCatalogue(chosen, [testRelease(22), testRelease(16), testRelease(15)], false);
  // 18 gives way to 16, the first entry that was not released after it. 14 finds none that old and
  // falls back to the last entry, 15.
  expect(moved).toMatchObject({ before: 15, after: 16, playback: { targetReleaseNumber: 16 } });
  // The newest is known first: alone it is no pair, which would stay when the others come.
  const first = applyCatalogue(openTimeline, [testRelease(22), ...landsatReleases()], false);
  expect(applyCatalogue(selectRelease(first, 22), datedReleases, false)).toMatchObject({
    before: 14,
    after: 22,
  });
});

// The pair is 14 and 18. In the first list they become 12 and 16, still two pictures in order. In
// the second both become 12. In the third both numbers are found, but 14 was taken in 2012 and 18
// in 2011.
test.each([
  ['has changed between the two days', [testRelease(22), testRelease(16), testRelease(12)], true],
  ['shows the same in both', [testRelease(22), testRelease(12)], false],
  ['shows the older one later', [testRelease(18, '2011-08-01'), testRelease(14, '2012-08-01')], false],
] as const)('a comparison is taken along to another place, which %s', (_, list, isGoingOn) => {
  const chosen = paint(setPairSide(paint(setPairSide(datedTimeline, 'before', 14)), 'after', 18));
  const comparing = toggleComparison(chosen);
  expect(isComparingPair(comparing)).toBe(true);
  expect(isComparingPair(applyCatalogue(comparing, list, false))).toBe(isGoingOn);
});

test('a comparison doesn’t go on waiting for a picture that another list has replaced', () => {
  const waiting = toggleComparison(datedTimeline);
  expect(waiting.pairComparison).toEqual({ phase: 'waiting', releaseNumber: 22 });
  // The forced choice moves the target to 21 while the comparison still waits for 22. The new
  // pair, 12 and 21, is in order, so the vain wait alone ends it.
  const moved = applyCatalogue(waiting, [testRelease(21), testRelease(12)], true);
  expect(moved.pairComparison).toEqual({ phase: 'off' });
});

test('the scene of a picture is told for its own place only', () => {
  const here = { ...datedTimeline, scenePlaces: { 22: 'here', 18: 'here', 14: 'here' } };
  const dates = (place: string) =>
    forgetScenes(here, place).releases.map(({ acquisitionDate }) => acquisitionDate);
  expect(dates('here')).toEqual(['2021-08-01', '2017-08-01', '2013-08-01']);
  // The pair and the picture on the map are asked about anew before they change.
  expect(dates('there')).toEqual(['2021-08-01', undefined, '2013-08-01']);
  // Pictures in use keep their dates, but their places are dropped too, so nothing counts as read
  // at the new place.
  expect(forgetScenes(here, 'there').scenePlaces).toEqual({});
});

test('goes on playing when the place’s whole list comes meanwhile, as long as it has the picture', () => {
  const playing = paint(togglePlayback(paint(datedTimeline)));
  // 14 is playing and is listed, so the reducer isn't called and the playback object stays the
  // same.
  expect(applyCatalogue(playing, datedReleases, false).playback).toBe(playing.playback);
  // This list holds just 22, so the playing 14 is gone and playback is reconciled.
  expect(applyCatalogue(playing, datedReleases.slice(0, 1), false).playback.playRequested).toBe(false);
});

// A count of 0 means that the answer's list was not applied, since the timeline starts empty.
test.each([
  ['a whole answer', {}, undefined, 3, undefined],
  ['an error, at a place that is known', { isKnown: true }, 'Parte.', 0, undefined],
  ['an error, while a picture is looked at', { isPictureHeld: true }, 'Parte.', 0, placeFailed],
  ['an error, with nothing there yet', {}, 'Parte.', 3, 'Parte.'],
] as const)('after %s', (_, place, error, count, told) => {
  const asking = { ...openTimeline, isCatalogBusy: true };
  const asked = { placeKey: 'here', isKnown: false, isPictureHeld: false, ...place };
  const answered = takeAnswer(asking, { list: datedReleases, error }, asked);
  expect(answered).toMatchObject({ isCatalogBusy: false });
  expect([answered.releases.length, answered.error]).toEqual([count, told]);
});
