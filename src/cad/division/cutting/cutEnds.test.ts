/*
 * Checks how the ends of a cut are moved to whole millimetres while the lots keep their areas. The
 * helpers build lots and ends around one tract, with ends between millimetres, and settleEnds then
 * has to shift them. Further tests cover the sum of the lots, cuts over a bay, sliding a single
 * corner and the comparison of sums.
 */
import { expect, test } from 'vitest';
import type { PlanePoint } from '../../../core/geometry/ring';
import { squaredDistanceToSegment } from '../../../core/geometry/segment';
import { addsUp, type CutEnd, type PlaneLot, settleEnds, slideCorner } from './cutEnds';
import { areaOf, roundPoint, type Side } from './divisionFrame';

/**
 * No side runs along an axis, so a place on whole millimetres mostly lies a little beside its
 * side.
 */
const [a, b, c, d] = [
  { x: 0, y: 0 },
  { x: 100, y: 3.007 },
  { x: 97.013, y: 610 },
  { x: 1.001, y: 580 },
] as const;
const tract = [a, b, c, d];

const distanceToSide = ({ x, y }: PlanePoint, side: Side) =>
  Math.sqrt(squaredDistanceToSegment(x, y, ...side));

const endOn = (line: Side, share: number): CutEnd => {
  const exact = placeOn(line, share);
  return { at: exact, exact, line };
};

const placeOn = ([from, to]: Side, share: number): PlanePoint => ({
  x: from.x + share * (to.x - from.x),
  y: from.y + share * (to.y - from.y),
});

/**
 * The wanted area is the one before any end is moved, so the exact cut fulfils it and each
 * deviation comes from settling.
 */
const lotOf = (...ring: PlanePoint[]): PlaneLot => ({ ring, wantedM2: areaOf(ring) });

/** The tract cut from its south side to its north side. */
function cutAcross(southShare: number, northShare: number): { lots: PlaneLot[]; ends: CutEnd[] } {
  // The north share counts from the east, as that side runs from c to d: 1/3 in the south and
  // about 0.65 in the north make a nearly straight cut.
  const [south, north] = [endOn([a, b], southShare), endOn([c, d], northShare)];
  return { lots: [lotOf(a, south.at, north.at, d), lotOf(south.at, b, c, north.at)], ends: [south, north] };
}

/** The tract cut from its corner in the south-west to a place on its east side. */
function cutFromCorner(eastShare: number): { lots: PlaneLot[]; ends: CutEnd[] } {
  // The corner a is no end of the cut: it must stay, and only the east end can slide.
  const east = endOn([b, c], eastShare);
  return { lots: [lotOf(a, b, east.at), lotOf(a, east.at, c, d)], ends: [east] };
}

test.each([
  ['two sides', cutAcross(1 / 3, 0.6543217), 580],
  ['two sides, askew', cutAcross(0.1234567, 0.2345678), 580],
  ['a corner and a side', cutFromCorner(0.4567891), 280],
])('a cut between %s ends on whole millimetres that give the lots their areas', (_case, cut, lengthM) => {
  const { lots, ends } = settleEnds(cut.lots, cut.ends);
  for (const { at, exact, line } of ends) {
    expect(at).toEqual(roundPoint(at));
    expect(distanceToSide(at, line)).toBeLessThan(0.0006);
    // Ends slide by 25 mm at most, apart from the last millimetre step and the rounding.
    expect(Math.hypot(at.x - exact.x, at.y - exact.y)).toBeLessThan(0.03);
    // Compares by identity: both neighbours must hold the very point object of the end, not just
    // an equal one.
    expect(lots.filter(({ ring }) => ring.includes(at))).toHaveLength(2);
  }
  // Half a millimetre of their width.
  for (const { ring, wantedM2 } of lots) {
    expect(Math.abs(areaOf(ring) - wantedM2)).toBeLessThan(0.0005 * lengthM);
  }
});

// An end half a millimetre beside a side of 100 m changes the sum by up to 100 × 0.0005 / 2 =
// 0.025 m², and rounding each area to hundredths adds to that. Only with the tract's area given do
// such sums weigh in the choice of places.
test('the lots add up to their tract on paper where its area is given', () => {
  const shares = Array.from({ length: 40 }, (_, i) => [0.2 + 0.0151 * i, 0.7 - 0.0113 * i] as const);
  const tractM2 = areaOf(tract);
  const countExactSums = (givenM2?: number) =>
    shares.filter((share) => {
      const { lots, ends } = cutAcross(...share);
      return addsUp(settleEnds(lots, ends, givenM2).lots, tractM2);
    }).length;
  expect(countExactSums(tractM2)).toBe(shares.length);
  expect(countExactSums()).toBeLessThan(shares.length / 2);
});

test('over a bay only the outer ends are chosen: those between stay where the cut meets their sides', () => {
  const [inner, outer]: Side[] = [
    [
      { x: 40, y: 0 },
      { x: 41, y: 50 },
    ],
    [
      { x: 60, y: 50 },
      { x: 61, y: 0 },
    ],
  ];
  const ends = [endOn([a, d], 0.5), endOn(inner!, 0.5), endOn(outer!, 0.5), endOn([b, c], 0.5)];
  const corners = ends.map(({ at }) => at);
  const lots = [lotOf(a, { x: 100, y: 0 }, ...corners.toReversed()), lotOf(...corners, c, d)];
  const settled = settleEnds(lots, ends).ends;
  expect(settled.slice(1, 3).map(({ at }) => at)).toEqual([
    { x: 40.5, y: 25 },
    { x: 60.5, y: 25 },
  ]);
});

test('a lot without ends to move stays as it is', () => {
  const lots = [lotOf(...tract)];
  expect(settleEnds(lots, [])).toEqual({ lots, ends: [] });
});

test('slides a corner along its side until the ring has the area', () => {
  const { lots, ends } = cutAcross(0.3, 0.6);
  const { ring } = lots[0]!;
  // The area changes linearly with one corner, so a single step hits the 12.5 m² without any
  // search. The result isn't rounded to millimetres.
  const moved = slideCorner(ring, ends[1]!.at, [c, d], 12.5);
  expect(distanceToSide(moved, [c, d])).toBeLessThan(1e-9);
  const grown = areaOf(ring.map((point) => (point === ends[1]!.at ? moved : point)));
  expect(grown - areaOf(ring)).toBeCloseTo(12.5, 9);
});

test.each([
  ['equal', [50, 50], 100, true],
  ['equal, but not as they are printed', [33.334, 33.334, 33.334], 100.002, false],
  ['less by what no reader sees', [50, 49.996], 100, true],
  ['more by a hundredth of a square metre', [50, 50.01], 100, false],
])('areas that are %s', (_case, areasM2, tractM2, isEqual) => {
  const lots = areasM2.map((areaM2) =>
    lotOf({ x: 0, y: 0 }, { x: areaM2, y: 0 }, { x: areaM2, y: 1 }, { x: 0, y: 1 }),
  );
  expect(addsUp(lots, tractM2)).toBe(isEqual);
});
