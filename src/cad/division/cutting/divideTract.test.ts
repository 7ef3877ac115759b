/*
 * Divides tracts from garden to farm size by cuts, weights, equal shares, grids and target areas,
 * and compares the lots with areas and corners that can be worked out by hand. Places given in
 * metres become latitudes and longitudes through `at`, pass through the dividing functions, and
 * return to metres through `planeOf`, so an expected corner reads as a point of the plane.
 * Tolerances follow from corners that move by millimetres: the longer a cut, the more area one
 * millimetre is worth. The last two cases skip the projection and call the frame functions on
 * plane rings. No case changes a shared ring, so their order doesn't matter.
 */
import { describe, expect, it, test } from 'vitest';
import { type PlanePoint, sidesOf } from '../../../core/geometry/ring';
import { computeRingArea } from '../../../core/geometry/ringMeasures';
import { computePointSegmentDistance } from '../../../core/geometry/segment';
import type { LatLon } from '../../../core/records';
import { latLonToUtm, utmToLatLon } from '../../../core/systems/utmCoordinates';
import { shareCorners } from '../replaceLot';
import { hasCrossingSides } from './crossingSides';
import {
  divideByCuts,
  divideByWeights,
  divideEqual,
  type SubdivisionResult,
  subdivideGrid,
} from './divideTract';
import { areaBelow, findLevel, findLineEnds, sweepPosition } from './divisionFrame';
import {
  checkFrontages,
  checkLotAreas,
  cutAzimuthForRoad,
  frontageLength,
  segmentOnRoad,
  subdivideByTargetArea,
} from './frontage';

/** Metres east and north of the tract's corner. */
const at = (e: number, n: number): LatLon => utmToLatLon(600_000 + e, 8_300_000 + n, '22S');
/**
 * Counterclockwise from the south-west corner, with sides along the axes of the plane, so that
 * expected areas are simply width times height.
 */
const rectangle = (width: number, height: number) => [
  at(0, 0),
  at(width, 0),
  at(width, height),
  at(0, height),
];
/**
 * Rounded to hundredths of a square metre, so that `toEqual` can compare with exact numbers
 * despite the noise of projecting there and back.
 */
const areasOf = ({ parcels }: SubdivisionResult) =>
  parcels.map(({ areaM2 }) => Math.round(areaM2 * 100) / 100);
/**
 * The way back from `at`, to whole millimetres. Adding 0 turns -0 into 0, which `toEqual` would
 * otherwise tell apart, for example for a corner that comes back at -0.0000001 m.
 */
const planeOf = ({ lat, lon }: LatLon): [e: number, n: number] => {
  const { e, n } = latLonToUtm(lat, lon, '22S');
  return [Math.round((e - 600_000) * 1000) / 1000 + 0, Math.round((n - 8_300_000) * 1000) / 1000 + 0];
};

describe('a lot over a bay of the tract', () => {
  // Two arms that reach south from a bar of 300 x 100 m, or so many times as large.
  const layArms = (times: number) =>
    [
      [0, 0],
      [100, 0],
      [100, 200],
      [200, 200],
      [200, 0],
      [300, 0],
      [300, 300],
      [0, 300],
    ].map(([e, n]) => at(times * e!, times * n!));
  const arms = layArms(1);
  // A lot in one piece has no `isInParts` at all instead of `false`, hence the comparison with
  // `true`.
  const partsOf = ({ parcels }: SubdivisionResult) => parcels.map(({ isInParts }) => isInParts === true);

  // With azimuth 90 the cuts run east and positions count from north to south. The fraction 0.5 of
  // 300 m puts the cut at 150 m north, through both arms: the first lot is the bar with two
  // stumps, the second is two separate arm ends, joined only by the line of the cut. The grid cuts
  // by area instead: half of 70 000 m² is the bar and 25 m of both arms, so its cut lies at 175 m.
  it.each<[string, SubdivisionResult, boolean[]]>([
    ['both arms, cut off the bar', divideByCuts(arms, 90, [0.5]), [false, true]],
    [
      'both arms, and the bar with their stumps',
      divideByCuts(arms, 90, [0.2, 0.5, 0.8]),
      [false, false, true, true],
    ],
    ['cut along the arms', divideByCuts(arms, 0, [0.25, 0.5]), [false, false, false]],
    ['askew', divideByCuts(arms, 75, [0.3, 0.75]), [false, false, true]],
    ['a grid', subdivideGrid(arms, 90, { columns: 2, rows: 1 }), [false, true]],
    ['askew and long', divideEqual(layArms(5), 80, 5), [false, false, true, true, true]],
    ['no bay', divideEqual(rectangle(300, 100), 33, 5), [false, false, false, false, false]],
  ])('is told apart: %s', (_, division, expected) => {
    expect(partsOf(division)).toEqual(expected);
  });

  // Three arms reach north from a bar of 500 x 100 m. Half of the 110 000 m² is 183.33 m of the
  // arms, so the cut at 116.67 m leaves a first lot of three pieces, which its ring has to link
  // along the cut. The filter keeps the first corners of failing tracts, so a failure shows where
  // the ring began.
  it('has no crossing sides, wherever the tract begins', () => {
    const eastings = [0, 500, 500, 400, 400, 300, 300, 200, 200, 100, 100, 0];
    const northings = [0, 0, 300, 300, 100, 100, 300, 300, 100, 100, 300, 300];
    const threeArms = eastings.map((e, i) => at(e, northings[i]!));
    const crossed = threeArms.filter((_, start) => {
      const { parcels } = divideEqual([...threeArms.slice(start), ...threeArms.slice(0, start)], 90, 2);
      return parcels.some(({ ring }) => hasCrossingSides(ring));
    });
    expect(crossed).toEqual([]);
  });

  // Six entries for four corners: the first one is doubled at the start and repeated at the end to
  // close the ring. Without fractions the only lot is the tract itself, so its four corners show
  // that the repetitions were dropped.
  it('is none where a corner of the tract is given twice', () => {
    const [first, ...others] = rectangle(300, 200);
    const { parcels } = divideByCuts([first!, first!, ...others, first!], 0, []);
    expect(parcels).toMatchObject([{ ring: { length: 4 } }]);
    expect(partsOf({ parcels } as SubdivisionResult)).toEqual([false]);
  });

  // Each of the three strips has 23 333 m². The last one is both arms below 116.67 m, thus in
  // parts. The crosswise cut then runs north through the middle of the bay and leaves one arm to
  // each lot, so the link between the arms has to disappear from their rings.
  it('is whole lots again where a grid cuts its parts from each other', () => {
    const { parcels, totalM2 } = subdivideGrid(arms, 90, { columns: 3, rows: 2 });
    expect(parcels.map(({ areaM2 }) => Math.abs(areaM2 - totalM2 / 6) < 0.2)).toEqual(Array(6).fill(true));
    // The first two lots come from the bar alone. The other four come from strips that reach into
    // the arms, where leftover corners of a link would make the rings longer.
    expect(parcels.slice(2).map(({ ring }) => ring.length < 9)).toEqual(Array(4).fill(true));
    expect(partsOf({ parcels } as SubdivisionResult)).toEqual(Array(6).fill(false));
  });
});

describe('equal lots', () => {
  it('are strips from north to south with their cuts from side to side', () => {
    const division = divideEqual(rectangle(100, 100), 90, 4);
    expect(areasOf(division)).toEqual([2500, 2500, 2500, 2500]);
    // Sorted on both sides, because the corner at which a lot's ring begins is of no interest
    // here. The default sort compares the pairs as text, which is enough to bring both lists into
    // the same order.
    expect(division.parcels[0]?.ring.map(planeOf).sort()).toEqual(
      [
        [0, 100],
        [0, 75],
        [100, 100],
        [100, 75],
      ].sort(),
    );
    // The cuts come in the order of the lots, north to south, and each runs from `a` in the west
    // to `b` in the east, along azimuth 90.
    expect(division.cuts.map(({ a, b }) => [planeOf(a), planeOf(b)])).toEqual([
      [
        [0, 75],
        [100, 75],
      ],
      [
        [0, 50],
        [100, 50],
      ],
      [
        [0, 25],
        [100, 25],
      ],
    ]);
    expect(division.totalM2).toBeCloseTo(10_000, 2);
  });

  it('have the same area in their memorials, also on a large tract with a bay', () => {
    const ring = [
      at(0, 0),
      at(7000, 300),
      at(6500, 6000),
      at(4000, 5500),
      at(3500, 900),
      at(3000, 5700),
      at(200, 6100),
    ];
    const { parcels, totalM2 } = divideEqual(ring, 37, 20);
    const areas = parcels.map((parcel) => computeRingArea(parcel.ring));
    expect(areas).toHaveLength(20);
    // A millimetre more of a cut 6 km long is 6 m².
    expect(Math.max(...areas) - Math.min(...areas)).toBeLessThan(6);
    // A precision of -1 allows a difference of less than 5 m², for the whole tract of several
    // thousand hectares.
    expect(areas.reduce((a, b) => a + b, 0)).toBeCloseTo(totalM2, -1);
    expect(totalM2).toBeCloseTo(computeRingArea(ring), 2);
  });
});

describe('many lots', () => {
  const quad = [at(0, 0), at(-3942.565, -1800.087), at(-2739.387, 2210.766), at(539.273, 1699.87)];
  const shares = [82, 111, 102, 81, 61, 43, 106, 25, 87, 40, 111, 98, 113, 98, 71, 44, 21, 60, 118, 44];
  const road = { a: at(72.369, 30.692), b: at(0, 0) };
  // Begins at one end of the road and stops at the other, so the side that closes the ring is the
  // road itself.
  const stairs = [road.b, at(53.501, -45.618), at(76.31, -18.868), at(49.56, 3.941), road.a];
  const across = cutAzimuthForRoad(road);

  // For the stairs the weights are areas in square metres: 9 x 247 + 248.6889 = 2471.6889, which
  // is the area of the ring. Each of the first nine lots should thus get 247 m², and the last
  // weight is just what remains.
  it.each<[string, LatLon[], number, number[], number]>([
    ['after the ends of many cuts', quad, 90, shares, 2],
    ['where a cut comes close to a corner', stairs, across, [...Array(9).fill(247), 248.6889], 0.02],
  ])('have the areas that were asked for, also %s', (_, ring, azimuth, weights, most) => {
    const { parcels, totalM2 } = divideByWeights(ring, azimuth, weights);
    const sum = weights.reduce((a, b) => a + b);
    const wanted = weights.map((weight) => (totalM2 * weight) / sum);
    const errors = parcels.map(({ areaM2 }, i) => Math.abs(areaM2 - Number(wanted[i])));
    // The last lot is left out because it is not cut to an area: it is what the cuts before it
    // leave, and so takes up their errors.
    expect(Math.max(...errors.slice(0, -1))).toBeLessThan(most);
  });
});

describe('lots of any tract', () => {
  const star = [
    at(0, 0),
    at(310.207, 95.031),
    at(702.4, -88.55),
    at(655.113, 402.9),
    at(361.7, 250.04),
    at(-47.3, 511.6),
  ];
  // Nine times as long as the star and 81 times its area, so a millimetre at the end of a cut
  // changes the areas nine times as much.
  const farm = star.map((place) => {
    const [e, n] = planeOf(place);
    return at(9 * e, 9 * n);
  });
  /** A lot of its grid would have half a hundredth, printed up or down by chance. */
  const garden = [
    [-15.374323807, -50.06815481],
    [-15.37453064, -50.067865314],
    [-15.374731988, -50.067680277],
    [-15.375045175, -50.067714746],
    [-15.375129777, -50.067895586],
    [-15.375331861, -50.068232049],
    [-15.375298547, -50.068443276],
    [-15.375101122, -50.068613388],
    [-15.374873089, -50.068677859],
    [-15.374513846, -50.068637426],
    [-15.374378474, -50.068447252],
  ].map(([lat = 0, lon = 0]) => ({ lat, lon }));

  it.each<[string, LatLon[], (ring: LatLon[]) => SubdivisionResult, number]>([
    ['strips', star, (ring) => divideEqual(ring, 17, 12), 0.3],
    ['a grid', star, (ring) => subdivideGrid(ring, 17, { columns: 7, rows: 5 }), 0.1],
    ['a grid in a garden', garden, (ring) => subdivideGrid(ring, 138, { columns: 9, rows: 3 }), 0.03],
    ['strips of a large farm', farm, (ring) => divideEqual(ring, 101, 20), 2],
    ['a grid on a large farm', farm, (ring) => subdivideGrid(ring, 101, { columns: 9, rows: 8 }), 2],
  ])('add up to it: %s', (_, ring, divide, most) => {
    // Measured again from the rings instead of read from `areaM2`, so that the corners themselves
    // have to add up.
    const areas = divide(ring).parcels.map((parcel) => computeRingArea(parcel.ring));
    const total = computeRingArea(ring);
    const sum = areas.reduce((sum, area) => sum + area, 0);
    // Allows for half a hundredth per lot, growing with the square root of their number as
    // independent errors do: about 0.017 m² for 12 strips and 0.042 m² for 72 lots.
    expect(Math.abs(sum - total)).toBeLessThan(0.005 * Math.sqrt(areas.length));
    // Under a hectare four decimals are printed, which no millimetre reaches.
    const printed = (area: number) => Math.round(area * 100);
    // Compares sums of whole hundredths, as a reader would add printed areas. Two lots of 12.344
    // m² print as 12.34 each and add up to 24.68, while their tract of 24.688 m² prints as 24.69:
    // good measurements alone don't make this hold.
    if (total > 10_000) expect(areas.reduce((all, area) => all + printed(area), 0)).toBe(printed(total));
    for (const area of areas) expect(Math.abs(area - total / areas.length)).toBeLessThan(most);
  });
});

// The fractions 0 and 1 are the edges of the tract and would cut off nothing, so they are dropped.
// The others are sorted to 0.2 and 0.7, which gives strips 20, 50 and 30 m wide.
it('uses the cuts between the edges, in their order', () => {
  const division = divideByCuts(rectangle(100, 100), 0, [0.7, 0.2, 1, 0]);
  expect(division.positions).toEqual([0.2, 0.7]);
  expect(areasOf(division)).toEqual([2000, 5000, 3000]);
});

it('gives each lot its share, and one without a share no area', () => {
  // The first lot wants 10 000 x 50 / 110 = 4545.4545 m². Ends of its cut at 45.454 m and 45.455 m
  // give 4545.45, although neither of them alone would.
  const [first, second, rest] = areasOf(divideByWeights(rectangle(100, 100), 0, [50, 30, 30]));
  // A millimetre more of a side 100 m long is 0.05 m².
  expect(first).toBe(4545.45);
  expect(Math.abs(second! - 2727.28)).toBeLessThan(0.05);
  expect(first! + second! + rest!).toBeCloseTo(10_000, 6);
  // A negative weight counts as 0, so the shares are 0, 1, 0, 1 and 0 of 2. Lots without an area
  // stay in the list, so that a lot keeps the index of its weight.
  expect(areasOf(divideByWeights(rectangle(100, 100), 0, [0, 1, -1, 1, 0]))).toEqual([0, 5000, 0, 5000, 0]);
  expect(areasOf(divideByWeights(rectangle(100, 100), 0, [1]))).toEqual([10_000]);
  expect(checkLotAreas(divideByWeights(rectangle(100, 100), 0, [1, 0]))?.issues[0]?.message).toBe(
    'Lote 2: área quase nula.',
  );
});

it.each([
  ['two vertices', [at(0, 0), at(100, 0)]],
  [
    'vertices in line',
    [
      { lat: -15, lon: -50 },
      { lat: -15, lon: -49.99 },
      { lat: -15, lon: -49.98 },
    ],
  ],
])('finds no tract in %s', (_, ring) => {
  // Without a usable frame the result is empty but complete, and still carries the azimuth that
  // was asked for, so callers can read its fields as usual.
  expect(divideEqual(ring, 90, 3)).toEqual({
    parcels: [],
    cuts: [],
    totalM2: 0,
    positions: [],
    azimuthDeg: 90,
  });
  // Where there is no width to measure across, the answer is the middle.
  expect(sweepPosition(ring, 90, at(0, 0))).toBe(0.5);
});

// Azimuth 0 counts from west to east. The points 50 m before and 150 m behind the tract would give
// -0.5 and 2.5, and are held to 0 and 1.
it('tells how far across the tract a point lies', () => {
  const positions = [-50, 25, 250].map((e) => sweepPosition(rectangle(100, 100), 0, at(e, 50)));
  expect(positions.map((position) => Math.round(position * 1000) / 1000)).toEqual([0, 0.25, 1]);
});

it('cuts a grid column by column', () => {
  const grid = subdivideGrid(rectangle(90, 100), 0, { columns: 3, rows: 2 });
  expect(areasOf(grid)).toEqual(Array(6).fill(1500));
  // The second family of cuts is square to the first: (0 + 90) % 180 = 90. A grid names no cuts or
  // positions, since its rows are cut separately in each column.
  expect([grid.azimuthDeg2, grid.cuts, grid.positions]).toEqual([90, [], []]);
  expect(grid.parcels[1]?.ring.map(planeOf).every(([e, n]) => e <= 30 && n <= 50 !== n > 50)).toBe(true);
  expect(subdivideGrid(rectangle(90, 100), 0, { columns: 1, rows: 3 }).parcels).toHaveLength(3);
  // A single lot takes the way through `divideByCuts` without fractions, while one column of
  // several rows stays a grid.
  expect(subdivideGrid(rectangle(90, 100), 0, { columns: 1, rows: 1 }).parcels).toHaveLength(1);
});

it('gives neighbours in a grid the same corners', () => {
  const ring = [at(0, 0), at(268.286, -323.173), at(743.971, -184.933), at(475.685, 138.24)];
  const lots = subdivideGrid(ring, 105, { columns: 3, rows: 4 }).parcels.map((parcel) =>
    parcel.ring.map(planeOf),
  );
  type Place = ReturnType<typeof planeOf>;
  const isBeside = (corner: Place, from: Place, to: Place) =>
    computePointSegmentDistance(...corner, ...from, ...to) < 0.01;
  // Collects the corners of the whole grid that stand within a centimetre of a side of this lot,
  // and expects each to be a corner of the lot too. A corner known only to the neighbour would
  // leave a gap or an overlap as soon as it stands a millimetre beside the side.
  for (const lot of lots) {
    // Kept as text such as "12.5,40", because a set compares arrays by identity and would not find
    // an equal pair.
    const corners = new Set(lot.map(String));
    const onSides = lots.flat().filter((corner) => sidesOf(lot).some((side) => isBeside(corner, ...side)));
    expect(onSides.filter((corner) => !corners.has(String(corner)))).toEqual([]);
  }
});

it('gives lots of a rectangle four corners each, those of their neighbours', () => {
  // As drawn on the map, a little askew in the plane.
  const ring = [at(0.42, 0), at(525.31, 0.31), at(524.9, 403.5), at(0, 403.19)];
  const { parcels, totalM2 } = subdivideGrid(ring, 0, { columns: 4, rows: 3 });
  expect(parcels.map((parcel) => parcel.ring.length)).toEqual(Array(12).fill(4));
  // Four columns and three rows meet in 5 x 4 = 20 places. The lots have 48 corners together, so
  // neighbours must agree to the millimetre, or there would be more places.
  expect(new Set(parcels.flatMap((parcel) => parcel.ring.map((place) => planeOf(place).join()))).size).toBe(
    20,
  );
  for (const { areaM2 } of parcels) expect(Math.abs(areaM2 - totalM2 / 12)).toBeLessThan(0.5);

  // The same where lots side by side are divided one after the other.
  const [west, east] = divideEqual(ring, 0, 2).parcels.map((parcel) => parcel.ring);
  // Surroundings make a cut join its neighbour's. The eastern lot is divided with the two western
  // halves around it, and its cut has to begin where theirs ended. Otherwise that end would be a
  // fifth corner for one of the eastern lots.
  const southWest = divideEqual(west!, 90, 2, { tract: ring, otherLots: [east!] }).parcels;
  const eastern = divideEqual(east!, 90, 2, {
    tract: ring,
    otherLots: southWest.map((parcel) => parcel.ring),
  });
  expect(eastern.parcels.map((parcel) => parcel.ring.length)).toEqual([4, 4]);
});

it('leaves no pointed tract to give its last lot its area', () => {
  const ring = [at(0, 0), at(-18.392, -58.904), at(-55.092, -52.146)];
  const { parcels, totalM2 } = subdivideGrid(ring, 164, { columns: 4, rows: 2 });
  const eastings = (places: readonly LatLon[]) => places.map((place) => planeOf(place)[0]);
  const corners = eastings(parcels.flatMap((parcel) => parcel.ring));
  // A cut's end slides along a side to correct an area, and near a sharp tip it could slide past
  // the end of that side. The tract spans eastings from -55.092 to 0, so a corner beyond these by
  // more than a centimetre has left it.
  expect(Math.min(...corners)).toBeGreaterThan(Math.min(...eastings(ring)) - 0.01);
  expect(Math.max(...corners)).toBeLessThan(Math.max(...eastings(ring)) + 0.01);
  for (const { areaM2 } of parcels) expect(Math.abs(areaM2 - totalM2 / parcels.length)).toBeLessThan(0.5);
});

it('lets nothing add up in the last lots of a large grid', () => {
  const ring = [
    at(897.094, -68.336),
    at(305.339, -982.883),
    at(-526.714, -877.642),
    at(-1106.894, 163.889),
    at(-213.111, 770.195),
    at(707.939, 866.938),
  ];
  const areas = subdivideGrid(ring, 62, { columns: 8, rows: 8 }).parcels.map(({ areaM2 }) => areaM2);
  // Each lot is cut off the remainder of those before it, so small errors of the same sign would
  // pile up in the last of the 64 lots and show as a spread.
  expect(Math.max(...areas) - Math.min(...areas)).toBeLessThan(0.5);
});

describe('lots along a road', () => {
  const tract = rectangle(100, 100);
  const road = { a: at(0, 100), b: at(100, 100) };

  it('are cut square to it, in its direction', () => {
    expect(cutAzimuthForRoad(road)).toBeCloseTo(0, 5);
    // 10 000 / 3000 = 3.33 gives three lots, and 10 000 / 4000 = 2.5 also gives three. The last
    // one takes the rest, which makes it larger than the target in the first case and smaller in
    // the second.
    const { division, error } = subdivideByTargetArea(tract, road, { targetM2: 3000, minimumM: 0 });
    expect(error).toBeUndefined();
    expect(areasOf(division)).toEqual([3000, 3000, 4000]);
    expect(areasOf(subdivideByTargetArea(tract, road, { targetM2: 4000, minimumM: 0 }).division)).toEqual([
      4000, 4000, 2000,
    ]);
  });

  it('may fill it exactly', () => {
    // Off the whole metres, as drawn corners are.
    const [a, b, c, d] = [at(0.43, 50.4), at(60.43, 50.4), at(60.43, 0.4), at(0.43, 0.4)];
    // 60 x 50 m in lots of 1000 m² gives three frontages of exactly the minimum of 20 m. Noise
    // from the projection must not turn 19.9999 m into a refusal.
    const { error, frontages } = subdivideByTargetArea(
      [a, b, c, d],
      { a, b },
      { targetM2: 1000, minimumM: 20 },
    );
    expect(error).toBeUndefined();
    expect(frontages.map(Math.round)).toEqual([20, 20, 20]);
  });

  it('are refused when they cannot be wide enough, or cannot exist', () => {
    const short = { a: at(0, 200), b: at(50, 200) };
    // 10 000 / 3333 asks for three lots, but 50 m of road hold only two frontages of 20 m. A
    // refusal still returns a division, with the undivided tract as its one lot.
    expect(subdivideByTargetArea(rectangle(50, 200), short, { targetM2: 3333, minimumM: 20 })).toMatchObject({
      error:
        'Inviável: a via tem 50 m e a frente mínima é 20 m → cabem no máximo 2 lotes; para a área alvo seriam 3. Aumente a área alvo ou reduza a frente mínima.',
      division: { parcels: [{}] },
    });
    // 0.01 is positive but refused all the same. `NaN` stands for input that is no number: it is
    // neither above nor below 0, so a plain check for `target <= 0` would let it pass.
    for (const target of [0, -5, 0.01, Number.NaN]) {
      const { division, error } = subdivideByTargetArea(tract, road, { targetM2: target, minimumM: 0 });
      expect([division.parcels.length, error]).toEqual([1, 'Informe uma área alvo válida.']);
    }
    // 1000 ha, while "0,25" is being typed.
    const long = { a: at(0, 0), b: at(4000, 0) };
    const { division, error } = subdivideByTargetArea(rectangle(4000, 2500), long, {
      targetM2: 2000,
      minimumM: 0,
    });
    expect(error).toBe('Seriam 5.000 lotes, e o máximo é 1.000: aumente a área alvo.');
    expect(division.parcels).toHaveLength(1);
  });

  it('are checked for their frontage', () => {
    const inner = checkFrontages(divideEqual(tract, 90, 2), road);
    // The road runs along the north side, so the southern lot has no access. `index` counts from
    // 0, the number in the message from 1.
    expect(inner.issues).toMatchObject([{ index: 1, message: 'Lote 2: sem frente para a via (encravado).' }]);
    // The lots are 25, 75 and 0 m wide. The third has no frontage either, but gets one message
    // only, the one about its area.
    const narrow = checkFrontages(divideByWeights(tract, 0, [1, 3, 0]), road, 30.5);
    expect(narrow.issues.map(({ message }) => message)).toEqual([
      'Lote 1: frente 25,0 m < mínimo 30,5 m.',
      'Lote 3: área quase nula.',
    ]);
    // With one decimal the message would claim that 30,0 m is less than 30 m, so the frontage is
    // given with two here.
    const nearly = checkFrontages(divideByWeights(tract, 0, [29.96, 70.04]), road, 30);
    expect(nearly.issues.map(({ message }) => message)).toEqual(['Lote 1: frente 29,96 m < mínimo 30 m.']);
  });

  it('lie on it only with sides that keep to its line', () => {
    // The first side runs along the road but ends 0.7 m beside it, and the last one merely touches
    // it in a point, so neither counts.
    expect(frontageLength([at(0, 100), at(50, 100.7), at(50, 0)], road)).toBe(0);
    // Both segments run on beyond the end of the road. They share 0.3 m and 0.2 m with it, and the
    // least overlap that counts lies between the two.
    expect(segmentOnRoad(at(99.7, 100), at(140, 100), road)).toBe(true);
    expect(segmentOnRoad(at(99.8, 100), at(140, 100), road)).toBe(false);
  });
});

it('shares the corners that earlier versions put beside a side, but none that stands on another one', () => {
  const west = [at(0, 0), at(100, 0), at(100, 80), at(0, 80)];
  const east = [at(100, 0), at(150, 0), at(150, 40), at(100.012, 40)];
  // Its last corner is 4 cm beside the side of the first lot, on its own.
  const sharp = [at(0, 0), at(100, 0), at(60, -40), at(0.05, -0.04)];
  // The areas start at 0, so the result shows which lots were measured again: only one that gained
  // a corner.
  const lots = [west, east, sharp].map((ring) => ({ ring, areaM2: 0 }));
  const [shared, ...others] = shareCorners(lots, west);
  expect(shared?.ring.map(planeOf)).toEqual([
    [0, 0],
    [100, 0],
    [100.012, 40],
    [100, 80],
    [0, 80],
  ]);
  // The shared corner lies 12 mm outside the old side of 80 m, which adds a triangle of 80 x 0.012
  // / 2 = 0.48 m² to the 8000 m².
  expect(shared?.areaM2).toBeCloseTo(8000.48, 3);
  expect(others).toEqual(lots.slice(1));
});

/** Cuts run north, and levels count eastwards. */
const northward = { u: { x: 0, y: 1 }, nrm: { x: 1, y: 0 } };

const ringOf = (...corners: [x: number, y: number][]): PlanePoint[] => corners.map(([x, y]) => ({ x, y }));
/** With a bay that reaches in from the east. */
const comb = ringOf([0, 0], [50, 0], [50, 20], [0, 20], [0, 40], [50, 40], [50, 60], [-10, 60], [-10, 0]);

test('the line through a concave ring runs from its first to its last crossing', () => {
  // At x = 25 the line meets the ring at y = 0, 20, 40 and 60. The bay between 20 and 40 doesn't
  // interrupt it, and the ends come in the order of `u`.
  expect(findLineEnds(comb, northward, 25)).toEqual(ringOf([25, 0], [25, 60]));
});

test('the level of an area is where the ring has that area below it', () => {
  // West of x = 0 the ring is 10 m wide and 60 m high, which makes 600 m². East of it the bay
  // leaves 40 m of height, so the missing 400 m² take another 10 m.
  const level = findLevel(comb, northward, 1000);
  expect(areaBelow(comb, northward, level)).toBeCloseTo(1000, 6);
  expect(level).toBeCloseTo(10, 6);
});
