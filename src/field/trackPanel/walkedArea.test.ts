/*
 * Runs findWalkedArea on small walks laid out in metres, first without marks, where the corners
 * must come from the simplified track, then with marks, which take over once three different
 * places remain. The square walk is shared by most cases, and a shifted copy of it stands for a
 * visit to another property, so that the split between two walks is tested too.
 */
import { expect, test } from 'vitest';
import type { TrackMark, TrackPoint } from '../track/track';
import { stepTo } from '../track/track.testkit';
import { findWalkedArea } from './walkedArea';

/** Points at these metres east and north, ten seconds apart. */
const walk = (...places: [eastM: number, northM: number][]): TrackPoint[] =>
  places.map(([east, north], index) => stepTo(east, north, 10 * index));

/**
 * The name comes from the second of the mark, not from its position in the list, so an expected M4
 * is the mark made at second 4.
 */
const mark = (eastM: number, northM: number, seconds: number): TrackMark => ({
  ...stepTo(eastM, northM, seconds),
  name: `M${seconds}`,
  accuracy: 4,
});

/**
 * Its last point is at 30 s and the copy below begins at 1800 s: a gap of 1770 s, beyond the five
 * minutes that part two walks.
 */
const square = walk([0, 0], [70, 0], [70, 70], [0, 70]);
/** Ten kilometres away and half an hour later. */
const later = square.map((point) => ({ ...point, lat: point.lat + 0.1, t: point.t + 1_800_000 }));

test.each<[string, TrackPoint[], TrackPoint[]]>([
  ['every turn of the way', square, square],
  ['no corner on a straight side', walk([0, 0], [35, 1], [70, 0], [70, 70]), walk([0, 0], [70, 0], [70, 70])],
  ['one corner where the walk ends as it began', [...square, stepTo(2, 2, 40)], square],
  [
    'no side back to the first corner when the walk went on past it',
    [...square, stepTo(1, 2, 40), stepTo(20, 1, 50)],
    square,
  ],
  [
    'one corner where the walk went on by less than the receiver can tell',
    [...square, stepTo(1, 2, 40), { ...stepTo(8, 1, 50), accuracy: 12 }],
    square,
  ],
  [
    'no side back along the first one when the walk began on it',
    walk([30, 0], [70, 0], [70, 70], [0, 70], [0, 0], [50, 1]),
    walk([30, 0], [70, 0], [70, 70], [0, 70], [0, 0]),
  ],
  [
    'none where the receiver jumped away and came back',
    walk([0, 0], [70, 0], [900, 900], [70, 0], [70, 70], [0, 70]),
    square,
  ],
  [
    'none at a lone first or last position far away, where nobody walked',
    walk([900, 900], [0, 0], [70, 0], [70, 70], [0, 70], [-900, 0]),
    square,
  ],
  [
    'every corner of land that is narrower than the position is exact',
    [...walk([0, 0], [40, 0], [40, 12]), { ...stepTo(0, 12, 30), accuracy: 15 }],
    walk([0, 0], [40, 0], [40, 12], [0, 12]),
  ],
  ['none of the walk at another property before', [...square, ...later], later],
])('a walked area has %s', (_, points, expected) => {
  const { corners, isMarked } = findWalkedArea({ points, marks: [] });
  expect(isMarked).toBe(false);
  const placeOf = ({ lat, lon }: { lat: number; lon: number }) => `${lat.toFixed(6)} ${lon.toFixed(6)}`;
  // A Set keeps the order of first appearance, so the order of the corners counts, while a place
  // that comes twice counts once.
  expect([...new Set(corners.map(placeOf))]).toEqual(expected.map(placeOf));
});

test('three marks are the corners, each once and by its name', () => {
  const marks = [mark(0, 0, 1), mark(70, 0, 2), mark(70, 0, 3), mark(70, 70, 4)];
  const { corners, isMarked } = findWalkedArea({ points: square, marks });
  expect(isMarked).toBe(true);
  expect(corners.map(({ name, source }) => [name, source])).toEqual([
    ['M1', 'walked'],
    ['M2', 'walked'],
    ['M4', 'walked'],
  ]);
  // M3 repeats the place of M2, so these three marks leave two corners, and the track is used
  // instead.
  expect(findWalkedArea({ points: square, marks: marks.slice(0, 3) }).isMarked).toBe(false);
});

test('marks of an earlier property stay with its walk', () => {
  const marks = [mark(0, 0, 1), mark(70, 0, 12), mark(70, 70, 25)];
  // All three marks are older than the first point after the drive, so none is left to outline the
  // later walk.
  const { earlier, isMarked } = findWalkedArea({ points: [...square, ...later], marks });
  expect([earlier.points.length, earlier.marks.length, isMarked]).toEqual([4, 3, false]);
});
