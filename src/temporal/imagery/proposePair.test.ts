/*
 * Checks which pair of pictures is proposed for a year, and which single picture is shown with it.
 * The table runs through years within, before and after a timeline of dated pictures. The last
 * test follows one proposal while dates become known, and then after the user's own choice.
 */
import { expect, test } from 'vitest';
import { isAsProposed, listAroundYear, proposePair } from './proposePair';
import { datedTimeline, openTimeline, testRelease } from './timeline.testkit';
import { applyCatalogue, learnOfReleases } from './timelineCatalogue';
import { setPairSide } from './timelineState';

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
    const proposed = proposePair(datedTimeline, year);
    expect(proposed).toMatchObject({ before, after, playback: { targetReleaseNumber: shown } });
  },
);

// Undated pictures count by their publication, so 17 is at first the last one before 2018. Once 18
// is dated 2017-08-30 it takes that side, while 19, from September 2018, remains the one after.
test('a year’s picture may have been published a year later: those around it are dated before the pair stands', () => {
  const bare = [testRelease(20), testRelease(19), testRelease(18), testRelease(17)];
  const undated = applyCatalogue(openTimeline, bare, true);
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
