import { extentDiagonal, type PlanePoint } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import type { PlaneVertex } from '../../core/ringGeometry';
import { type RingVertex, zoneOfRing } from '../../core/surveyFromRing';
import { latLonToUtm, utmToLatLon } from '../../core/utmCoordinates';
import { areaOf, roundPoint } from './cutEnds';
import { addUp, type CutPlan, cutLot } from './cutPlan';
import { areaBelow, type Directions, dot, findExtent, findLevel, sidesOf } from './cutRing';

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
}

/** What lies around a lot that is divided again. */
export interface Surroundings {
  /** The tract that it is a part of. */
  tract: readonly LatLon[];
  otherLots: readonly (readonly LatLon[])[];
}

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

export function sweepFrame(ring: readonly LatLon[], azimuthDeg: number): DivisionFrame | undefined {
  if (ring.length < 3) return undefined;
  const proj = printedProjection(ring);
  const poly = toPlane(proj, ring);
  const total = areaOf(poly);
  // Vertices in line on the earth bend a little in the plane.
  if (!(total > flatShare * extentDiagonal(poly) ** 2)) return undefined;
  const directions = directionsOf(azimuthDeg);
  return { proj, poly, total, ...directions, ...findExtent(poly, directions) };
}

const toPlane = ({ fwd }: LocalProjection, ring: readonly LatLon[]) =>
  ring.map((vertex) => roundPoint(fwd(vertex)));

function directionsOf(azimuthDeg: number): Directions {
  const azimuth = (azimuthDeg * Math.PI) / 180;
  const u = { x: Math.sin(azimuth), y: Math.cos(azimuth) };
  return { u, nrm: { x: u.y, y: -u.x } };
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
  around?: Surroundings,
): SubdivisionResult {
  const frame = sweepFrame(ring, azimuthDeg);
  return frame ? cutFrame(frame, azimuthDeg, fractions, around) : nothingDivided(azimuthDeg);
}

function cutFrame(
  frame: DivisionFrame,
  azimuthDeg: number,
  fractions: readonly number[],
  around: Surroundings | undefined,
): SubdivisionResult {
  const positions = fractions.filter((fraction) => fraction > 0 && fraction < 1).sort((a, b) => a - b);
  const levels = positions.map((fraction) => frame.sMin + fraction * (frame.sMax - frame.sMin));
  const areas = levels.map((level) => areaBelow(frame.poly, frame, level));
  const strips = areas.map((areaM2, i) => areaM2 - (areas[i - 1] ?? 0));
  const plan = cutStrips(beginPlan(frame, around), 0, strips, frame, around !== undefined);
  return {
    parcels: finishPlan(plan, frame, strips.length + 1, [frame.u]),
    cuts: levels.map((level, i) => ({ ...locateCut(frame, level), pos: positions[i]! })),
    totalM2: frame.total,
    positions,
    azimuthDeg,
  };
}

/** The whole tract as the first lot, with the others around it. */
function beginPlan({ proj, poly, total }: DivisionFrame, around: Surroundings | undefined): CutPlan {
  const others = (around?.otherLots ?? []).map((lot) => toPlane(proj, lot));
  const tract = around ? toPlane(proj, around.tract) : poly;
  return {
    lots: [{ ring: poly, wantedM2: total }, ...others.map((ring) => ({ ring, wantedM2: areaOf(ring) }))],
    lines: around ? [...sidesOf(tract), ...sidesOf(poly)] : sidesOf(poly),
    cuts: [],
    tractM2: areaOf(tract),
  };
}

/** Cuts strips of these areas off a lot, one after the other. What is left of it stands behind them. */
function cutStrips(
  plan: CutPlan,
  index: number,
  areas: readonly number[],
  directions: Directions,
  goesOn: boolean,
): CutPlan {
  return areas.reduce((cut, areaM2, i) => cutLot(cut, index + i, areaM2, directions, goesOn), plan);
}

function finishPlan(
  plan: CutPlan,
  { proj }: DivisionFrame,
  lotCount: number,
  cutUnits: readonly PlanePoint[],
): DivisionParcel[] {
  const lots = addUp(plan).slice(0, lotCount);
  return lots.map(({ ring }) => ({
    ring: ring.map(proj.inv),
    areaM2: areaOf(ring),
    ...(cutUnits.some((unit) => runsThereAndBack(ring, unit)) && { isInParts: true }),
  }));
}

/** The ends of a cut stand up to some centimetres beside its line. */
const mostBesideM = 0.05;
const leastSharedM = 0.02;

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
        Math.min(there.to, back.from) - Math.max(there.from, back.to) > leastSharedM,
    ),
  );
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

const nextToEdge = 1e-12;

/** The fraction at which the low side of the tract has the wanted area. */
export function offsetForArea(frame: DivisionFrame, targetM2: number): number {
  const fraction = (findLevel(frame.poly, frame, targetM2) - frame.sMin) / (frame.sMax - frame.sMin);
  // A lot without area keeps its cut, or the others would take each other's numbers.
  return Math.min(1 - nextToEdge, Math.max(nextToEdge, fraction));
}

// --- Divisions ---

/** Lots whose areas are in the ratio of the weights. */
export function divideByWeights(
  ring: readonly LatLon[],
  azimuthDeg: number,
  weights: readonly number[],
  around?: Surroundings,
): SubdivisionResult {
  const frame = sweepFrame(ring, azimuthDeg);
  if (!frame) return nothingDivided(azimuthDeg);
  const shares = weights.map((weight) => (Number.isFinite(weight) && weight > 0 ? weight : 0));
  const sum = shares.reduce((a, b) => a + b, 0) || 1;
  let before = 0;
  const fractions = shares.slice(0, -1).map((share) => {
    before += share;
    return offsetForArea(frame, (before / sum) * frame.total);
  });
  return cutFrame(frame, azimuthDeg, fractions, around);
}

export function divideEqual(
  ring: readonly LatLon[],
  azimuthDeg: number,
  lotCount: number,
  around?: Surroundings,
): SubdivisionResult {
  const weights = Array(Math.max(1, Math.floor(lotCount))).fill(1);
  return divideByWeights(ring, azimuthDeg, weights, around);
}

/** Strips of equal area, each cut crosswise into lots of equal area. */
export function subdivideGrid(
  ring: readonly LatLon[],
  azimuthDeg: number,
  columns: number,
  rows: number,
  around?: Surroundings,
): SubdivisionResult {
  const [columnCount, rowCount] = [columns, rows].map((count) => Math.max(1, Math.floor(count)));
  const frame = sweepFrame(ring, azimuthDeg);
  if (!frame) return nothingDivided(azimuthDeg);
  if (columnCount === 1 && rowCount === 1) return cutFrame(frame, azimuthDeg, [], around);

  const azimuthDeg2 = (((azimuthDeg + 90) % 180) + 180) % 180;
  const share = (areaM2: number, count: number) => Array<number>(count - 1).fill(areaM2 / count);
  let plan = cutStrips(
    beginPlan(frame, around),
    0,
    share(frame.total, columnCount),
    frame,
    around !== undefined,
  );
  // Corners stand on them from now on.
  if (rowCount > 1) plan = { ...plan, cuts: [] };
  for (let column = 0; column < columnCount; column++) {
    const index = column * rowCount;
    const areas = share(areaOf(plan.lots[index]!.ring), rowCount);
    plan = cutStrips(plan, index, areas, directionsOf(azimuthDeg2), true);
  }
  const parcels = finishPlan(plan, frame, columnCount * rowCount, [frame.u, frame.nrm]);
  return {
    parcels,
    cuts: [],
    totalM2: parcels.reduce((sum, { areaM2 }) => sum + areaM2, 0),
    positions: [],
    azimuthDeg,
    azimuthDeg2,
  };
}
