/*
 * Sends a simulated surveyor round a square field, shifts each true place by a receiver error, and
 * tells the positions one by one to a point keeper whose changes build up a track line. That line
 * is compared with the true way, with the KML, CAD, GPX and shapefile output, and with what
 * mergeRecorded makes of the same positions. Shorter cases set positions by hand to show jumps,
 * rests, nights and vague fixes. All randomness comes from seeds, so a failing walk can be
 * repeated.
 */
import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { localProjection } from '../../core/geometry/localPlane';
import { valueAround } from '../../core/geometry/ring';
import { buildTrackGpx, trackToCadDrawing } from '../trackFiles/trackExport';
import { trackToKml } from '../trackFiles/trackKml';
import { trackShapefileZip } from '../trackFiles/trackShapefile';
import { createPointKeeper, mergeRecorded } from './pointKeeper';
import type { TrackPoint } from './track';
import { stepTo } from './track.testkit';
import { buildTrackLine, changeTrackLine, computeTrackLengthM, listTrackLines } from './trackLine';

/** How somebody goes round a field for ten minutes, and what his receiver says of it; times in seconds. */
interface Manner {
  speedMps: number;
  /**
   * Serves twice: it is the accuracy stated at that second, and the scale of the error put on the
   * true place.
   */
  accuracyM: (s: number) => number;
  isStanding?: (s: number) => boolean;
  /**
   * The surveyor walks on in such a second, but no position is handed out.
   */
  isSilent?: (s: number) => boolean;
  everyS?: number;
  seed?: number;
}

const sideM = 150;
/**
 * Its origin has to be the one that stepTo counts from, since metres from both are compared.
 */
const plane = localProjection(-47.93, -15.78);

/**
 * Goes east first, then north, west and south. After 160 m, r is 10 on side 1, which gives [150,
 * 10]. From 600 m on the index passes 3 and has to wrap to the first side.
 */
function placeAt(walkedM: number): [eastM: number, northM: number] {
  const r = walkedM % sideM;
  const sides: [number, number][] = [
    [r, 0],
    [sideM, r],
    [sideM - r, sideM],
    [0, sideM - r],
  ];
  return valueAround(sides, Math.floor(walkedM / sideM));
}

/**
 * The errors of a receiver, as shares of the accuracy that it states: two positions in three lie within it. They wander
 * slowly, so two readings in a row err alike.
 */
function createError(seed: number) {
  // Seed 0 works too, because the added constant moves the state away from zero.
  let state = seed * 7919;
  const random = () => {
    // The product stays below 2 ** 53, so it is exact and the row of numbers is the same
    // everywhere.
    state = (state * 1_664_525 + 1_013_904_223) % 2 ** 32;
    return state / 2 ** 32;
  };
  // 1 - random() is never 0, which would make the logarithm infinite.
  const gauss = () => Math.sqrt(-2 * Math.log(1 - random())) * Math.cos(2 * Math.PI * random());
  const wanderS = 30;
  const createAxis = () => {
    let [share, speed] = [gauss(), gauss() / wanderS];
    return () => {
      // A damped spring with noise: it pulls the share back to 0 within about wanderS, and the
      // noise is sized so that the spread stays near the 1 it started with.
      speed += -share / wanderS ** 2 - (2 * speed) / wanderS + 2 * wanderS ** -1.5 * gauss();
      share += speed;
      // With a spread of 1 on both axes, about 68 % of the places lie within 1.51 of the middle;
      // dividing makes that radius the stated accuracy.
      return share / 1.51;
    };
  };
  const [east, north] = [createAxis(), createAxis()];
  // Each call moves the error on by one second.
  return () => ({ east: east(), north: north() });
}

function walk({ speedMps, accuracyM, isStanding, isSilent, everyS = 1, seed = 7 }: Manner) {
  const positions: TrackPoint[] = [];
  const trueAt = new Map<number, [number, number]>();
  const nextError = createError(seed);
  let walkedM = 0;
  for (let s = 0; s <= 600; s += 1) {
    if (!isStanding?.(s)) walkedM += speedMps;
    // Drawn before any second is skipped, so that silence or a longer interval does not slow the
    // wandering.
    const error = nextError();
    if (s % everyS > 0 || isSilent?.(s)) continue;
    const [x, y] = placeAt(walkedM);
    const accuracy = accuracyM(s);
    const position = stepTo(x + error.east * accuracy, y + error.north * accuracy, s, { accuracy });
    positions.push(position);
    // The keeper hands on a position's time unchanged, so a kept point finds its true place by it.
    trueAt.set(position.t, [x, y]);
  }
  return { positions, trueAt, walkedM };
}

function record(positions: readonly TrackPoint[], known: readonly TrackPoint[] = []) {
  // One keeper serves the whole walk, since it remembers silence, rest and the start of the newest
  // line between calls.
  const keep = createPointKeeper();
  return positions.reduce((line, position) => {
    const change = keep(line.points, position);
    return change ? changeTrackLine(line, change) : line;
  }, buildTrackLine(known));
}

const clear = () => 5;
/**
 * Falls from 95 m to 5 m in 30 s. Even the first value is under the limit of 100 m, so no position
 * is left out as vague.
 */
const warmingUp = (s: number) => Math.max(5, 95 - 3 * s);

// missingM is the way walked unheard. In the silent minute nothing comes between seconds 300 and
// 361: 61 steps of 1.1 m make 67 m, and the track falls into two lines.
test.each<[string, Manner, lines: number, missingM: number, lengthError?: number]>([
  ['slowly', { speedMps: 0.4, accuracyM: clear }, 1, 0],
  ['under trees', { speedMps: 1.1, accuracyM: () => 40 }, 1, 0, 0.2],
  // Six times the accuracy are walked in all.
  ['slowly under trees', { speedMps: 0.5, accuracyM: () => 40 }, 1, 0, 0.7],
  ['with stops of 30 s', { speedMps: 1.2, accuracyM: clear, isStanding: (s) => s % 90 < 30 }, 1, 0],
  ['with stops of 60 s', { speedMps: 1.2, accuracyM: clear, isStanding: (s) => s % 150 < 60 }, 1, 0],
  ['while it warms up', { speedMps: 1.2, accuracyM: warmingUp, isStanding: (s) => s < 40 }, 1, 0],
  ['silent for a minute', { speedMps: 1.1, accuracyM: clear, isSilent: (s) => s > 300 && s <= 360 }, 2, 67],
  ['in the pocket', { speedMps: 1.2, accuracyM: (s) => 18 + 8 * Math.sin(s / 13), everyS: 3 }, 1, 0],
])(
  '%s: the walk is whole, and as long on the map as in each file',
  (_, manner, lineCount, missingM, lengthError = 0.12) => {
    const { positions, trueAt, walkedM } = walk(manner);
    const track = record(positions);
    const { points, lengthM } = track;
    for (const { lat, lon, t, accuracy } of points) {
      const [x, y] = trueAt.get(t)!;
      const { x: east, y: north } = plane.forward(lon, lat);
      // Twice the accuracy, because one position in three may lie outside the stated one.
      expect(Math.hypot(east - x, north - y)).toBeLessThan(2 * accuracy!);
    }
    expect(Math.abs(lengthM / (walkedM - missingM) - 1)).toBeLessThan(lengthError);

    expect(track.pieces).toHaveLength(lineCount);
    const kml = trackToKml(points);
    const written = [...kml.matchAll(/<coordinates>\s*([^<]+?)\s*</g)].map(([, text]) =>
      text!.split(/\s+/).map((place) => place.split(',').map(Number)),
    );
    const drawn = trackToCadDrawing(points).entities.filter(({ type }) => type === 'polyline');
    const files = unzipSync(trackShapefileZip(points));
    const { buffer, byteOffset } = files['trilha.shp']!;
    // The unzipped file may be a view into a larger buffer, hence the offset. In a shapefile 100
    // bytes of file header, 8 of record header, 4 of shape type and 32 of bounding box come first,
    // so byte 144 holds the number of parts.
    const shape = new DataView(buffer, byteOffset);
    const segments = buildTrackGpx(points).split('<trkseg>').slice(1);
    expect([written.length, drawn.length, shape.getInt32(144, true), segments.length]).toEqual(
      Array(4).fill(lineCount),
    );
    // Measured line by line, so that the gap between two lines adds nothing.
    const writtenM = written.reduce(
      (sum, line) => sum + computeTrackLengthM(line.map(([lon, lat]) => ({ lon: lon!, lat: lat!, t: 0 }))),
      0,
    );
    expect(writtenM).toBeCloseTo(lengthM, 1);
    expect(strFromU8(files['trilha.dbf']!, true)).toContain(` ${lengthM.toFixed(2)} `);
    expect(kml).toContain(`Distância: ${lengthM.toFixed(0)} m`);

    // Heard with the screen off, by the phone's own recorder: the same, however often it is read.
    const numbered = positions.map((position, index) => ({ ...position, seq: index + 1 }));
    const merged = mergeRecorded([], numbered);
    expect(merged.map(({ t }) => t)).toEqual(points.map(({ t }) => t));
    // The merged points all come from the recorder, so the track is built anew from its positions
    // and must come out equal.
    expect(mergeRecorded(merged, numbered)).toEqual(merged);
    // When every usable position is already known, the very same array comes back.
    expect(mergeRecorded(numbered, numbered)).toBe(numbered);
  },
);

test.each([
  ['quickly', 50, 0.9],
  ['slowly', 90, 0.95],
])(
  'a receiver that settles %s while the surveyor waits leaves no corner beside the way',
  (_, firstM, share) => {
    const starts = Array.from({ length: 60 }, (__, seed) => {
      // The quick one reaches 4 m after 24 s, the slow one after 61 s, just when the wait of 60 s
      // is over.
      const accuracyM = (s: number) => Math.max(4, firstM * share ** s);
      const beginWalk = (waitS: number) => {
        const { positions } = walk({ speedMps: 1.2, accuracyM, isStanding: (s) => s < waitS, seed });
        return record(positions).points.map(({ lat, lon }) => plane.forward(lon, lat));
      };
      // How far the worst point lies outside the square; points inside count as negative. A point
      // at (-15, 3) gives 15 and so lies beside the way.
      const strayM = Math.max(...beginWalk(60).map(({ x, y }) => Math.max(-x, -y, x - sideM, y - sideM)));
      // Who walks off at once loses no more of the way than the receiver's first error.
      const [first] = beginWalk(0);
      return { isBeside: strayM > 12, lostM: Math.hypot(first!.x, first!.y) };
    });
    // The errors are random, so a few of the 60 starts may miss.
    expect(starts.filter(({ isBeside }) => isBeside).length).toBeLessThanOrEqual(3);
    expect(starts.filter(({ lostM }) => lostM > firstM).length).toBeLessThanOrEqual(6);
  },
);

/** Positions 20 m apart, ten seconds each, from so many metres east on. */
const straight = (fromM: number, toM: number, startS = 0) =>
  Array.from({ length: (toM - fromM) / 20 + 1 }, (_, index) =>
    stepTo(fromM + 20 * index, 0, startS + 10 * index, { accuracy: 5 }),
  );
const day = 86_400;

// The numbers in lines are points per line. A single jump leaves 6 + 5 = 11 points, and the night
// between two walks counts neither as a line nor as time. While resting, each position is 1 m from
// the last point, less than the least step of 0.75 * 5 = 3.75 m, so none is kept.
test.each<[string, positions: TrackPoint[], lines: number[], lengthM: number, walkedS: number]>([
  [
    'a way driven at 90 km/h with a position every 4 s',
    Array.from({ length: 11 }, (_, step) => stepTo(100 * step, 0, 4 * step, { accuracy: 5 })),
    [11],
    1000,
    40,
  ],
  [
    'a receiver that jumps away once and comes back',
    [...straight(0, 100), stepTo(100, 2000, 55, { accuracy: 9 }), ...straight(120, 200, 60)],
    [11],
    200,
    100,
  ],
  [
    'a receiver that jumps away in the end',
    [...straight(0, 100), stepTo(100, 2000, 51, { accuracy: 9 })],
    [6],
    100,
    50,
  ],
  ['a walk that goes on the next day', [...straight(0, 100), ...straight(100, 200, day)], [6, 6], 200, 100],
  [
    'a rest of half an hour with the receiver on',
    [
      ...straight(0, 100),
      ...Array.from({ length: 180 }, (_, step) => stepTo(101, 0, 60 + 10 * step, { accuracy: 5 })),
      ...straight(120, 200, 1860),
    ],
    [11],
    200,
    1900,
  ],
])('%s', (_, positions, lines, lengthM, walkedS) => {
  const track = record(positions);
  expect(listTrackLines(track.points).map((line) => line.length)).toEqual(lines);
  expect(track.lengthM / lengthM).toBeCloseTo(1, 1);
  expect(track.walkedMs).toBe(walkedS * 1000);
  // A line changed point by point must equal one built from all its points at once.
  const read = buildTrackLine(track.points);
  expect(track.pieces).toEqual(read.pieces);
  expect(track.lengthM).toBeCloseTo(read.lengthM, 6);
});

// The 86 m between 24 and 110 part the track. Its lines last 80 s and 40 s, which makes 120 s
// without the gap.
test('a track of an earlier version, which knows nothing of silence, is as whole as its points are near', () => {
  const old = [0, 12, 24, 110, 122].map((east, index) => stepTo(east, 0, 40 * index, { accuracy: 5 }));
  expect(listTrackLines(old).map((line) => line.length)).toEqual([3, 2]);
  expect(buildTrackLine(old).walkedMs).toBe(120_000);
  expect(record([stepTo(122, 20, 1000, { accuracy: 5 })], old).points).toHaveLength(6);
});

test('a position that is too inexact neither begins nor ends a track', () => {
  const keep = createPointKeeper();
  const vague: TrackPoint = { lat: -15.78, lon: -47.93, t: 0, accuracy: 101 };
  expect(keep([], vague)).toBeUndefined();
  // The limit itself, 100 m, is still exact enough.
  expect(keep([], { ...vague, accuracy: 100 })).toMatchObject({ keptCount: 0 });
  const begun = [{ ...vague, accuracy: 5 }];
  // Being the end of the walk does not excuse a vague position, however far it lies from the last
  // point.
  expect(keep(begun, { ...vague, lat: -15.7, t: 600_000 }, true)).toBeUndefined();
});
