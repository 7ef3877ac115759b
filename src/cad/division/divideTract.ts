import { type PlanePoint, sidesOf } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import { runsThereAndBack } from './crossingSides';
import { addUp, type CutPlan, type CutWay, cutLot } from './cutPlan';
import { areaBelow, areaOf, dot } from './cutRing';
import { type DivisionFrame, directionsOf, offsetForArea, sweepFrame, toPlane } from './divisionFrame';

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
  const levelOf = (fraction: number) => frame.sMin + fraction * (frame.sMax - frame.sMin);
  const areas = positions.map((fraction) => areaBelow(frame.poly, frame, levelOf(fraction)));
  const strips = areas.map((areaM2, i) => areaM2 - (areas[i - 1] ?? 0));
  const plan = cutStrips(beginPlan(frame, around), 0, strips, {
    ...frame,
    joinsNeighbours: around !== undefined,
  });
  return {
    parcels: finishPlan(plan, frame, strips.length + 1, [frame.u]),
    cuts: positions.map((pos) => ({ ...locateCut(frame, levelOf(pos)), pos })),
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
function cutStrips(plan: CutPlan, index: number, areas: readonly number[], way: CutWay): CutPlan {
  return areas.reduce((cut, areaM2, i) => cutLot(cut, index + i, areaM2, way), plan);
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

/** From the first to the last crossing with the tract, over the gaps of a concave one. */
function locateCut({ proj, poly, nrm, u }: DivisionFrame, level: number): { a: LatLon; b: LatLon } {
  let [first, last] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const [from, to] of sidesOf(poly)) {
    const before = dot(from, nrm) - level;
    const after = dot(to, nrm) - level;
    if (before <= 0 !== after <= 0) {
      const along = dot(from, u) + (before / (before - after)) * (dot(to, u) - dot(from, u));
      if (along < first) first = along;
      if (along > last) last = along;
    }
  }
  const locate = (along: number) =>
    proj.inv({ x: nrm.x * level + u.x * along, y: nrm.y * level + u.y * along });
  return { a: locate(first), b: locate(last) };
}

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
  const columnCount = Math.max(1, Math.floor(columns));
  const rowCount = Math.max(1, Math.floor(rows));
  const frame = sweepFrame(ring, azimuthDeg);
  if (!frame) return nothingDivided(azimuthDeg);
  if (columnCount === 1 && rowCount === 1) return cutFrame(frame, azimuthDeg, [], around);

  const azimuthDeg2 = (((azimuthDeg + 90) % 180) + 180) % 180;
  const shareOut = (areaM2: number, count: number) => Array<number>(count - 1).fill(areaM2 / count);
  const downward = { ...frame, joinsNeighbours: around !== undefined };
  const across = { ...directionsOf(azimuthDeg2), joinsNeighbours: true };
  let plan = cutStrips(beginPlan(frame, around), 0, shareOut(frame.total, columnCount), downward);
  // The ends of the rows will stand on the columns' cuts, which can't move any more.
  if (rowCount > 1) plan = { ...plan, cuts: [] };
  // Each column stands behind the rows of those before it.
  for (let index = 0; index < columnCount * rowCount; index += rowCount) {
    const column = plan.lots[index]!;
    plan = cutStrips(plan, index, shareOut(areaOf(column.ring), rowCount), across);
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
