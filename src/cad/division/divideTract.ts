import { extentDiagonal, type PlanePoint, signedRingArea } from '../../core/geometry/ring';
import { squaredDistanceToSegment } from '../../core/geometry/segment';
import type { LatLon } from '../../core/records';
import type { PlaneVertex } from '../../core/ringGeometry';
import { type RingVertex, zoneOfRing } from '../../core/surveyFromRing';
import { latLonToUtm, utmToLatLon } from '../../core/utmCoordinates';
import {
  type Crossing,
  type Cut,
  type FinishedLot,
  printedStepOf,
  roundArea,
  roundPoint,
  settleCut,
  unprintedOf,
} from './cutEnds';
import { listCorners, withCornersOnSides } from './sharedCorners';

/** Plane metres, x east and y north. */
interface LocalProjection {
  fwd: (position: LatLon) => PlanePoint;
  inv: (point: PlanePoint) => LatLon;
}

/** A tract laid out for parallel cuts. Positions across it are fractions: 0 at `sMin`, 1 at `sMax`. */
export interface DivisionFrame {
  proj: LocalProjection;
  poly: PlanePoint[];
  /** Square metres. */
  total: number;
  /** Unit vectors along the cuts and across them. */
  u: PlanePoint;
  nrm: PlanePoint;
  sMin: number;
  sMax: number;
  /** The last digit that is printed of the whole tract's area. */
  stepM2: number;
  /** Beside lots that stay as they are: cuts go on from theirs. */
  isAmongLots?: boolean;
}

export type Rings = readonly (readonly LatLon[])[];

export interface DivisionParcel {
  ring: LatLon[];
  areaM2: number;
  /** Parts of the tract on both sides of a bay, joined only by the line of a cut. */
  isInParts?: true;
}

export interface DivisionCut {
  a: LatLon;
  b: LatLon;
  pos: number;
}

export interface SubdivisionResult {
  /** In the order of their position across the cuts; of a grid column by column. */
  parcels: DivisionParcel[];
  /** None for grids. */
  cuts: DivisionCut[];
  totalM2: number;
  /** Ascending, one a cut. */
  positions: number[];
  /** Of the cut lines, from grid north. */
  azimuthDeg: number;
  /** Of a grid's second family of cuts. */
  azimuthDeg2?: number;
}

// --- The plane of the documents ---

/**
 * The plane in which memorials and plans measure: UTM in the zone of the reference, counted from it. In any other
 * plane a lot of exactly two hectares would have some square metres less in its own memorial.
 */
export function localProjection(reference: RingVertex): LocalProjection {
  const zone = zoneOfRing([reference])!;
  return countFrom(latLonToUtm(reference.lat, reference.lon, zone), zone);
}

/** The same, counted from a whole metre: millimetres of the plane are millimetres of the documents. */
function printedProjection(ring: readonly RingVertex[]): LocalProjection {
  const zone = zoneOfRing(ring)!;
  const { e, n } = latLonToUtm(ring[0]!.lat, ring[0]!.lon, zone);
  return countFrom({ e: Math.round(e), n: Math.round(n) }, zone);
}

function countFrom(origin: PlaneVertex, zone: string): LocalProjection {
  return {
    fwd: ({ lat, lon }) => {
      const { e, n } = latLonToUtm(lat, lon, zone);
      return { x: e - origin.e, y: n - origin.n };
    },
    inv: ({ x, y }) => utmToLatLon(x + origin.e, y + origin.n, zone),
  };
}

/** Of the square over the diagonal; a road 5 m wide and 100 km long has five times as much. */
const flatShare = 1e-5;

const dot = (a: PlanePoint, b: PlanePoint) => a.x * b.x + a.y * b.y;
const planarRingArea = (ring: readonly PlanePoint[]) => Math.abs(signedRingArea(ring));

interface SplitRing {
  below: PlanePoint[];
  above: PlanePoint[];
  /** Their points stand in both parts. */
  crossings: Crossing[];
  /** At how many points the line meets the ring; more than two when it runs over a bay, or touches its tip. */
  meetingCount: number;
}

/**
 * A cut that crosses a side so near to its end ends in that corner: documents take corners within a centimetre for
 * one, and the ends of cuts move a little yet.
 */
const sameCornerM = 0.02;

/**
 * The parts of the ring on both sides of the line whose points lie at `level` along the unit vector. It ends in corners
 * that it comes as near to as `cornerM`.
 */
function splitRing(ring: readonly PlanePoint[], unit: PlanePoint, level: number, cornerM: number): SplitRing {
  const [below, above]: PlanePoint[][] = [[], []];
  const crossings: Crossing[] = [];
  const beyond = ring.map((point) => dot(point, unit) - level);
  const sides = ring.map((to, i) => {
    const from = (i || ring.length) - 1;
    const [x, y] = [to.x - ring[from]!.x, to.y - ring[from]!.y];
    return { from, x, y, lengthM: Math.hypot(x, y) };
  });
  const crossedShare = (i: number) => {
    const [before, after] = [beyond[sides[i]!.from]!, beyond[i]!];
    return before * after < 0 ? before / (before - after) : undefined;
  };
  sides.forEach(({ from, lengthM }, i) => {
    const share = crossedShare(i);
    if (share === undefined) return;
    if (share * lengthM < cornerM) beyond[from] = 0;
    else if ((1 - share) * lengthM < cornerM) beyond[i] = 0;
  });
  ring.forEach((to, i) => {
    const share = crossedShare(i);
    if (share !== undefined) {
      const { from, x, y, lengthM } = sides[i]!;
      const exact = { x: ring[from]!.x + share * x, y: ring[from]!.y + share * y };
      const corner = { ...exact };
      below!.push(corner);
      above!.push(corner);
      crossings.push({
        corner,
        exact,
        normal: { x: -y / lengthM, y: x / lengthM },
        beforeM: share * lengthM,
        behindM: (1 - share) * lengthM,
      });
    }
    if (beyond[i]! <= 0) below!.push(to);
    if (beyond[i]! >= 0) above!.push(to);
  });
  const metCorners = beyond.filter((distance) => distance === 0);
  return { below: below!, above: above!, crossings, meetingCount: crossings.length + metCorners.length };
}

export function sweepFrame(
  ring: readonly LatLon[],
  azimuthDeg: number,
  settled?: Rings,
): DivisionFrame | undefined {
  if (ring.length < 3) return undefined;
  const proj = printedProjection(ring);
  const toPlane = (outline: readonly LatLon[]) => outline.map((vertex) => roundPoint(proj.fwd(vertex)));
  const poly = toPlane(ring);
  // Vertices in line on the earth bend a little in the plane.
  const isFlat = !(planarRingArea(poly) > flatShare * extentDiagonal(poly) ** 2);
  if (isFlat) return undefined;
  const exactM2 = planarRingArea(poly);
  const stepM2 = printedStepOf(exactM2);
  const total = exactM2 - unprintedOf(exactM2, stepM2);
  const outline = settled ? withCornersOnSides(poly, listCorners(settled.map(toPlane))) : poly;
  return { ...layFrame(proj, outline, azimuthDeg, total, stepM2), isAmongLots: settled !== undefined };
}

function layFrame(
  proj: LocalProjection,
  poly: PlanePoint[],
  azimuthDeg: number,
  total: number,
  stepM2: number,
): DivisionFrame {
  const azimuth = (azimuthDeg * Math.PI) / 180;
  const u = { x: Math.sin(azimuth), y: Math.cos(azimuth) };
  const nrm = { x: u.y, y: -u.x };
  let [sMin, sMax] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const point of poly) {
    const s = dot(point, nrm);
    if (s < sMin) sMin = s;
    if (s > sMax) sMax = s;
  }
  return { proj, poly, total, u, nrm, sMin, sMax, stepM2 };
}

const crossingRings = new WeakMap<readonly LatLon[], boolean>();

/**
 * Whether sides of the ring cross, as when its vertices were taken in a wrong order: such a ring has no lots. Sides
 * that only touch, as a lot has them over a bay, don't count.
 */
export function hasCrossingSides(ring: readonly LatLon[]): boolean {
  let isCrossing = crossingRings.get(ring);
  if (isCrossing === undefined) {
    isCrossing = ring.length > 3 && findCrossing(ring.map(localProjection(ring[0]!).fwd));
    crossingRings.set(ring, isCrossing);
  }
  return isCrossing;
}

function findCrossing(points: readonly PlanePoint[]): boolean {
  const count = points.length;
  const side = (a: PlanePoint, b: PlanePoint, c: PlanePoint) => {
    const cross = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    // Beside the line by less than a millimetre is on it.
    return Math.abs(cross) < 1e-3 * Math.hypot(b.x - a.x, b.y - a.y) ? 0 : Math.sign(cross);
  };
  for (let i = 0; i < count; i++) {
    const [a, b] = [points[i]!, points[(i + 1) % count]!];
    for (let j = i + 2; j < count; j++) {
      const [c, d] = [points[j]!, points[(j + 1) % count]!];
      if (side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0) return true;
    }
  }
  return false;
}

// --- Cuts ---

const nothingDivided = (azimuthDeg: number): SubdivisionResult => ({
  parcels: [],
  cuts: [],
  totalM2: 0,
  positions: [],
  azimuthDeg,
});

/** The strips between cuts at these fractions; those not between 0 and 1 are left out. */
export function divideByCuts(
  ring: readonly LatLon[],
  azimuthDeg: number,
  fractions: readonly number[],
  settled?: Rings,
): SubdivisionResult {
  const frame = sweepFrame(ring, azimuthDeg, settled);
  return frame ? cutFrame(frame, azimuthDeg, fractions) : nothingDivided(azimuthDeg);
}

function cutFrame(frame: DivisionFrame, azimuthDeg: number, fractions: readonly number[]): SubdivisionResult {
  const { proj, total } = frame;
  const positions = fractions.filter((fraction) => fraction > 0 && fraction < 1).sort((a, b) => a - b);
  const levels = positions.map((fraction) => levelAt(frame, fraction));
  return {
    parcels: [...sliceFrame(frame, levels, frame.isAmongLots ? { ...alone, parts: 'rows' } : alone)].map(
      (strip) => toParcel(strip.ring, proj, [frame.u]),
    ),
    cuts: levels.map((level, i) => ({ ...locateCut(frame, level), pos: positions[i]! })),
    totalM2: total,
    positions,
    azimuthDeg,
  };
}

function toParcel(ring: PlanePoint[], { inv }: LocalProjection, cutUnits: PlanePoint[]): DivisionParcel {
  return {
    ring: ring.map(inv),
    areaM2: planarRingArea(ring),
    ...(cutUnits.some((unit) => runsThereAndBack(ring, unit)) && { isInParts: true }),
  };
}

/** The ends of a cut stand on whole millimetres, a few of them beside its line. */
const sameLineM = 0.02;
/** Those of cuts some kilometres long. */
const mostBesideM = 0.05;

/** Whether two sides along the cuts lie on each other, one against the other: between them there is no land. */
function runsThereAndBack(ring: readonly PlanePoint[], unit: PlanePoint): boolean {
  const sides: { across: number; from: number; to: number }[] = [];
  let last = ring.at(-1);
  for (const point of ring) {
    const across = point.x * unit.y - point.y * unit.x;
    if (Math.abs(last!.x * unit.y - last!.y * unit.x - across) < mostBesideM) {
      sides.push({ across, from: dot(last!, unit), to: dot(point, unit) });
    }
    last = point;
  }
  return sides.some((there) =>
    sides.some(
      (back) =>
        there.to > there.from &&
        back.to < back.from &&
        Math.abs(there.across - back.across) < mostBesideM &&
        Math.min(there.to, back.from) - Math.max(there.from, back.to) > sameLineM,
    ),
  );
}

/** How a tract is cut that lies among other lots. */
interface Surroundings {
  /** The lot with the corners that lots beyond the tract have on its sides. */
  complete: (lot: PlanePoint[]) => PlanePoint[];
  /** What the cuts part: columns of a grid, or lots with others beside them, whose cuts they go on from. */
  parts?: 'columns' | 'rows';
  /** Lots that get the corners on their sides too. */
  finished?: readonly FinishedLot[];
  restIs?: Cut['restIs'];
}

const alone: Surroundings = { complete: (lot) => lot };

/** So much of its length, but no more than so many metres, a cut between rows turns to begin where the last one ended. */
const rowTurn = { share: 0.01, mostM: 0.4 };

/** Cuts a ring so that the lot below has the wanted area. */
function cutOff(frame: DivisionFrame, wantedM2: number, { parts, finished = [] }: Surroundings): SplitRing {
  const level = levelForArea(frame, wantedM2);
  const split = (cornerM: number) => splitRing(frame.poly, frame.nrm, level, cornerM);
  if (parts !== 'rows') return split(sameCornerM);
  // Else lots in a rectangle would have sides of some centimetres, between their neighbour's corner and their own.
  const straight = split(0).crossings;
  const [from, to] = [straight[0]?.exact, straight.at(-1)?.exact];
  const lengthM = from && to ? Math.hypot(to.x - from.x, to.y - from.y) : 0;
  const turned = split(Math.max(sameCornerM, Math.min(rowTurn.mostM, rowTurn.share * lengthM)));
  // Turned over a bay its sides would cross.
  if (turned.meetingCount > 2) return split(sameCornerM);
  // An end must stay free to give the lot its area, and one that is no finished lot's corner, to put the sum right.
  const isFree = turned.crossings.some(({ exact }) =>
    finished.every(({ ring }) => findSideAt(ring, exact) < 0),
  );
  return isFree ? turned : split(sameCornerM);
}

interface Strip extends FinishedLot {
  /** What it and all before it should have together. */
  untilM2: number;
}

const sumOf = (numbers: readonly number[]) => numbers.reduce((sum, number) => sum + number, 0);

/** One strip more than there are levels. What is cut off one strip is what the next begins from. */
function* sliceFrame(
  frame: DivisionFrame,
  levels: readonly number[],
  surroundings: Surroundings = alone,
): Generator<Strip> {
  const { complete, parts, finished = [], restIs = 'last' } = surroundings;
  const isColumn = parts === 'columns';
  const togetherM2 = frame.total + sumOf(finished.map(({ ring }) => planarRingArea(ring)));
  const strips: Strip[] = [];
  let rest = frame.poly;
  for (const [index, level] of levels.entries()) {
    rest = complete(rest);
    const untilM2 = roundArea(areaBelow(frame, level));
    // A column makes up for what its neighbours' rows took from it.
    const beforeM2 = isColumn ? frame.total - planarRingArea(rest) : (strips.at(-1)?.untilM2 ?? 0);
    const wantedM2 = untilM2 - beforeM2;
    const restIsLast = index === levels.length - 1 && !isColumn;
    const settle = ({ below, above, crossings }: SplitRing) => {
      const beside = crossings.flatMap((crossing) => giveCorner(finished, crossing));
      const others = [...finished, ...strips].flatMap((lot) =>
        beside.includes(lot) ? [] : planarRingArea(lot.ring),
      );
      const keptM2 = sumOf(others) + sumOf(beside.map((lot) => lot.wantedM2));
      settleCut({
        lot: below,
        rest: above,
        beside,
        ends: crossings,
        wantedM2,
        restM2: isColumn ? frame.total - untilM2 : togetherM2 - keptM2 - wantedM2,
        stepM2: frame.stepM2,
        unprintedM2: sumOf(others.map((areaM2) => unprintedOf(areaM2, frame.stepM2))),
        restIs: restIsLast ? restIs : 'cut',
        isColumn,
      });
      const isOff = Math.abs(planarRingArea(below) - wantedM2) > mostOffM2;
      return { below, above, isStuck: isOff && crossings.length === 1 && beside.length === 0 };
    };
    const whole = { ...frame, poly: rest };
    let cut = settle(cutOff(whole, wantedM2, surroundings));
    // One end alone may not give the lot its area and put the sum right.
    if (cut.isStuck && restIsLast) cut = settle(cutOff(whole, wantedM2, { complete, finished }));
    const { below, above } = cut;
    const strip = { ring: below, wantedM2, untilM2 };
    strips.push(strip);
    rest = above;
    yield strip;
  }
  const untilM2 = frame.total;
  yield { ring: complete(rest), wantedM2: untilM2 - (strips.at(-1)?.untilM2 ?? 0), untilM2 };
}

const mostOffM2 = 0.5;

/** Puts the end of a cut on a whole millimetre, and into the finished lots on whose sides it lies. */
function giveCorner(finished: readonly FinishedLot[], { corner, exact }: Crossing): FinishedLot[] {
  Object.assign(corner, roundPoint(corner));
  return finished.filter(({ ring }) => {
    const side = findSideAt(ring, exact);
    if (side >= 0) ring.splice(side, 0, corner);
    return side >= 0;
  });
}

/** The index of the corner at the end of the side that a point lies on; -1 beside the ring. */
function findSideAt(ring: readonly PlanePoint[], { x, y }: PlanePoint): number {
  return ring.findIndex((to, i) => squaredDistanceToSegment(x, y, ring.at(i - 1)!, to) < sameLineM ** 2);
}

/** From the first to the last crossing with the tract, over the gaps of a concave one. */
function locateCut({ proj, poly, nrm, u }: DivisionFrame, level: number): { a: LatLon; b: LatLon } {
  let [first, last] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  let from = poly.at(-1)!;
  for (const to of poly) {
    const before = dot(from, nrm) - level;
    const after = dot(to, nrm) - level;
    if (before <= 0 !== after <= 0) {
      const along = dot(from, u) + (before / (before - after)) * (dot(to, u) - dot(from, u));
      if (along < first) first = along;
      if (along > last) last = along;
    }
    from = to;
  }
  const locate = (along: number) =>
    proj.inv({ x: nrm.x * level + u.x * along, y: nrm.y * level + u.y * along });
  return { a: locate(first), b: locate(last) };
}

/** How far across the tract a point lies, as a fraction. */
export function sweepPosition(ring: readonly LatLon[], azimuthDeg: number, position: LatLon): number {
  const frame = sweepFrame(ring, azimuthDeg);
  if (!frame) return 0.5;
  const { proj, nrm, sMin, sMax } = frame;
  return Math.min(1, Math.max(0, (dot(proj.fwd(position), nrm) - sMin) / (sMax - sMin)));
}

/** The tract's area on the low side of a level, without building the clipped ring. */
function areaBelow({ poly, nrm, u }: DivisionFrame, level: number): number {
  let area = 0;
  const last = poly.at(-1)!;
  let fromRawS = dot(last, nrm);
  let fromS = Math.min(level, fromRawS);
  let fromAlong = dot(last, u);
  for (const to of poly) {
    const toRawS = dot(to, nrm);
    const toS = Math.min(level, toRawS);
    const toAlong = dot(to, u);
    if (fromS !== toS) {
      // The width of the tract, summed over the part of the side that lies below the level.
      const slope = (toAlong - fromAlong) / (toRawS - fromRawS);
      const middle = fromAlong + ((fromS + toS) / 2 - fromRawS) * slope;
      area += middle * (toS - fromS);
    }
    fromS = toS;
    fromRawS = toRawS;
    fromAlong = toAlong;
  }
  return Math.abs(area);
}

/** The fraction at which the low side of the tract has the wanted area. */
export function offsetForArea(frame: DivisionFrame, targetM2: number): number {
  const fraction = (levelForArea(frame, targetM2) - frame.sMin) / (frame.sMax - frame.sMin);
  // A lot without area keeps its cut, or the others would take each other's numbers.
  return Math.min(1 - nextToEdge, Math.max(nextToEdge, fraction));
}

function levelForArea(frame: DivisionFrame, targetM2: number): number {
  let [low, high] = [frame.sMin, frame.sMax];
  // Halved down to the last digits: less than a thousandth of a square metre on any tract.
  for (let i = 0; i < 60; i++) {
    const middle = (low + high) / 2;
    if (middle === low || middle === high) break;
    if (areaBelow(frame, middle) < targetM2) low = middle;
    else high = middle;
  }
  return (low + high) / 2;
}

const nextToEdge = 1e-12;

const levelAt = ({ sMin, sMax }: DivisionFrame, fraction: number) => sMin + fraction * (sMax - sMin);

// --- Divisions ---

/** Lots whose areas are in the ratio of the weights. */
export function divideByWeights(
  ring: readonly LatLon[],
  azimuthDeg: number,
  weights: readonly number[],
  settled?: Rings,
): SubdivisionResult {
  const frame = sweepFrame(ring, azimuthDeg, settled);
  if (!frame) return nothingDivided(azimuthDeg);
  return cutFrame(frame, azimuthDeg, findCutsForWeights(frame, weights));
}

function findCutsForWeights(frame: DivisionFrame, weights: readonly number[]): number[] {
  const shares = weights.map((weight) => (Number.isFinite(weight) && weight > 0 ? weight : 0));
  const sum = shares.reduce((a, b) => a + b, 0) || 1;
  let before = 0;
  return shares.slice(0, -1).map((share) => {
    before += share;
    return offsetForArea(frame, (before / sum) * frame.total);
  });
}

export function divideEqual(
  ring: readonly LatLon[],
  azimuthDeg: number,
  lotCount: number,
  settled?: Rings,
): SubdivisionResult {
  return divideByWeights(ring, azimuthDeg, equalWeights(lotCount), settled);
}

const equalWeights = (count: number): number[] => Array(Math.max(1, Math.floor(count))).fill(1);

/** Strips of equal area, each cut crosswise into lots of equal area. */
export function subdivideGrid(
  ring: readonly LatLon[],
  azimuthDeg: number,
  columns: number,
  rows: number,
  settled?: Rings,
): SubdivisionResult {
  const [columnWeights, rowWeights] = [equalWeights(columns), equalWeights(rows)];
  const frame = sweepFrame(ring, azimuthDeg, settled);
  if (!frame) return nothingDivided(azimuthDeg);
  if (columnWeights.length < 2 && rowWeights.length < 2) return cutFrame(frame, azimuthDeg, []);

  const azimuthDeg2 = (((azimuthDeg + 90) % 180) + 180) % 180;
  const slice = (part: DivisionFrame, weights: readonly number[], surroundings: Partial<Surroundings>) => {
    const levels = findCutsForWeights(part, weights).map((fraction) => levelAt(part, fraction));
    return sliceFrame(part, levels, { ...alone, ...surroundings });
  };
  const lots: FinishedLot[] = [];
  const complete = (column: PlanePoint[]) =>
    withCornersOnSides(column, listCorners(lots.slice(-rowWeights.length).map(({ ring }) => ring)));
  for (const { ring: column, untilM2 } of slice(frame, columnWeights, { complete, parts: 'columns' })) {
    if (column.length < 3) continue;
    const beforeM2 = sumOf(lots.map((lot) => planarRingArea(lot.ring)));
    const part = layFrame(frame.proj, column, azimuthDeg2, untilM2 - beforeM2, frame.stepM2);
    const restIs = untilM2 < frame.total ? 'lot' : 'last';
    const strips = slice(part, rowWeights, { parts: 'rows', finished: [...lots], restIs });
    lots.push(...[...strips].filter((strip) => strip.ring.length >= 3));
  }
  const parcels = lots.map((lot) => toParcel(lot.ring, frame.proj, [frame.u, frame.nrm]));
  return {
    parcels,
    cuts: [],
    totalM2: parcels.reduce((sum, { areaM2 }) => sum + areaM2, 0),
    positions: [],
    azimuthDeg,
    azimuthDeg2,
  };
}
