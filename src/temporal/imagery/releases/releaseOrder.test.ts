/*
 * Checks the order of old pictures in lists and in time, and the choices that rest on it: the next
 * picture, the one where playing starts, and the two proposed at first. Small made-up releases
 * stand beside the real list of mosaics, whose negative numbers make them easy to tell apart in
 * the results.
 */
import { expect, test } from 'vitest';
import {
  chooseProposals,
  mergeReleases,
  orderReleasesForTimeline,
  playStartReleaseNumber,
  sortReleasesNewestFirst,
  stepReleaseNumber,
} from './releaseOrder';
import { landsatReleases, type WaybackRelease } from './releases';

/**
 * Without `acquisitionDate` the publication date decides the place in time.
 */
const release = (releaseNumber: number, releaseDate: string, acquisitionDate?: string): WaybackRelease => ({
  itemId: `item${releaseNumber}`,
  releaseNumber,
  layerIdentifier: '',
  releaseDate,
  tileUrlTemplate: 'https://tiles/tile/7/{level}/{row}/{col}',
  attribution: 'Powered by Esri',
  acquisitionDate,
});
const numbers = (releases: readonly WaybackRelease[]) => releases.map(({ releaseNumber }) => releaseNumber);

test('lists a release once, the archive before the mosaics, each in its order', () => {
  const twice = [release(10, '2020-01-05'), release(10, '2021-02-01'), release(12, '2020-01-05')];
  const merged = mergeReleases([...landsatReleases(), ...twice]);
  // The first record of release 10 wins, so it ties with 12 on 2020-01-05 and the higher number
  // goes first.
  expect(numbers(merged)).toEqual([12, 10, -2000, -1999, -1998, -1990, -1989, -1988, -1985, -1984, -1983]);
  expect(merged[1]!.releaseDate).toBe('2020-01-05');
  const mixed = [release(1, '2022-01-01'), release(2, '2019-01-01', '2018-05-05'), release(3, '2022-01-01')];
  // Release 2 leads because its scene is dated, although it was published first; 3 and 1 share a
  // date, so the number decides.
  expect(numbers(sortReleasesNewestFirst(mixed))).toEqual([2, 3, 1]);
  expect(numbers(orderReleasesForTimeline(mixed))).toEqual([2, 1, 3]);
});

const line = [release(1, '2014-01-01'), release(2, '2016-01-01'), release(3, '2018-01-01')];

// Columns: start, direction, loop, expected number. A start that is missing or unlisted, like 99,
// begins at the first picture going forward and at the last going back.
test.each([
  [2, 1, false, 3],
  [3, 1, false, undefined],
  [3, 1, true, 1],
  [1, -1, true, 3],
  [undefined, 1, false, 1],
  [undefined, -1, false, 3],
  [99, -1, false, 3],
] as const)('steps from %s by %s, around the ends: %s', (from, step, loop, expected) => {
  expect(stepReleaseNumber(line, from, step, loop)).toBe(expected);
  expect(stepReleaseNumber([], from, step, loop)).toBeUndefined();
});

test('plays on from where one stands, from the end anew', () => {
  // The target, 2, goes before the current picture, 1.
  expect(playStartReleaseNumber(line, 1, 2)).toBe(2);
  expect(playStartReleaseNumber(line, 3, undefined)).toBe(1);
  expect(playStartReleaseNumber(line, undefined, undefined)).toBe(1);
  expect(playStartReleaseNumber([], 3, 3)).toBeUndefined();
});

test('proposes the newest picture and the oldest of the archive', () => {
  // Mosaics are passed over as long as the archive has a release, and are proposed only when
  // alone.
  expect(chooseProposals([...line, ...landsatReleases()])).toEqual({ newest: 3, oldest: 1 });
  expect(chooseProposals(landsatReleases())).toEqual({ newest: -2000, oldest: -1983 });
  const dated = [...line, release(4, '2019-01-01', '2017-01-01'), release(5, '2013-01-01', '2012-01-01')];
  // Once some releases have dated scenes, the undated 1 to 3 are left out: 4 shows 2017 and 5
  // shows 2012.
  expect(chooseProposals(dated)).toEqual({ newest: 4, oldest: 5 });
  expect(chooseProposals([])).toEqual({});
});
