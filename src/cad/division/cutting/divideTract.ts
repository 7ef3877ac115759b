import type { PlanePoint } from '../../../core/geometry/ring';
import { normalizeDegrees } from '../../../core/numbers';
import type { LatLon } from '../../../core/records';
import { addUp, beginPlan, type CutPlan, type CutWay, cutEqually, cutStrips } from './cutPlan';
import {
  areaBelow,
  areaOf,
  type DivisionFrame,
  directionsOf,
  findLineEnds,
  levelAt,
  offsetForArea,
  sweepFrame,
  toPlane,
} from './divisionFrame';
import { isInParts } from './partRing';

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

/** A cut as it is drawn: straight across the tract. The corners of the lots stand up to some centimetres beside it. */
interface DivisionCut {
  a: LatLon;
  b: LatLon;
  pos: number;
}

/**
 * A tract in lots. It is laid out in the plane that documents measure in (`sweepFrame`), strips are cut off it one after
 * the other (`cutStrips`), and at last the ends of the cuts slide by millimetres until the lots add up (`addUp`).
 */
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

/** The strips between cuts at these fractions; those not between 0 and 1 are left out. */
export function divideByCuts(
  ring: readonly LatLon[],
  azimuthDeg: number,
  fractions: readonly number[],
  around?: Surroundings,
): SubdivisionResult {
  const frame = sweepFrame(ring, azimuthDeg);
  if (!frame) return nothingDivided(azimuthDeg);
  const positions = fractions.filter((fraction) => fraction > 0 && fraction < 1).sort((a, b) => a - b);
  const areas = positions.map((fraction) => areaBelow(frame.poly, frame, levelAt(frame, fraction)));
  const strips = areas.map((areaM2, i) => areaM2 - (areas[i - 1] ?? 0));
  const plan = cutStrips(layPlan(frame, around), 0, strips, wayThrough(frame, around));
  const lots = addUp(plan).slice(0, strips.length + 1);
  return {
    parcels: lots.map(({ ring }) => describeLot(ring, frame)),
    cuts: positions.map((pos) => {
      const [a, b] = findLineEnds(frame.poly, frame, levelAt(frame, pos));
      return { a: frame.proj.inv(a), b: frame.proj.inv(b), pos };
    }),
    totalM2: frame.total,
    positions,
    azimuthDeg,
  };
}

const nothingDivided = (azimuthDeg: number): SubdivisionResult => ({
  parcels: [],
  cuts: [],
  totalM2: 0,
  positions: [],
  azimuthDeg,
});

/** Lots whose areas are in the ratio of the weights. */
export function divideByWeights(
  ring: readonly LatLon[],
  azimuthDeg: number,
  weights: readonly number[],
  around?: Surroundings,
): SubdivisionResult {
  const frame = sweepFrame(ring, azimuthDeg);
  if (!frame) return nothingDivided(azimuthDeg);
  const shares = weights.map((weight) => Math.max(0, weight));
  const sum = shares.reduce((total, share) => total + share, 0) || 1;
  let below = 0;
  const fractions = shares.slice(0, -1).map((share) => {
    below += share;
    return offsetForArea(frame, (below / sum) * frame.total);
  });
  return divideByCuts(ring, azimuthDeg, fractions, around);
}

export function divideEqual(
  ring: readonly LatLon[],
  azimuthDeg: number,
  lotCount: number,
  around?: Surroundings,
): SubdivisionResult {
  return divideByWeights(ring, azimuthDeg, Array(lotCount).fill(1), around);
}

/** Strips of equal area, each cut crosswise into lots of equal area. */
export function subdivideGrid(
  ring: readonly LatLon[],
  azimuthDeg: number,
  { columns, rows }: { columns: number; rows: number },
  around?: Surroundings,
): SubdivisionResult {
  const frame = sweepFrame(ring, azimuthDeg);
  if (!frame) return nothingDivided(azimuthDeg);
  if (columns === 1 && rows === 1) return divideByCuts(ring, azimuthDeg, [], around);

  const azimuthDeg2 = normalizeDegrees(azimuthDeg + 90) % 180;
  const across: CutWay = { ...directionsOf(azimuthDeg2), joinsNeighbours: true };
  let plan = cutEqually(layPlan(frame, around), 0, columns, wayThrough(frame, around));
  // The ends of the rows will stand on the columns' cuts, which can't move any more.
  if (rows > 1) plan = { ...plan, cuts: [] };
  for (let column = 0; column < columns; column++) {
    // The columns before it are rows by now.
    plan = cutEqually(plan, column * rows, rows, across);
  }
  const lots = addUp(plan).slice(0, columns * rows);
  const parcels = lots.map(({ ring }) => describeLot(ring, frame));
  return {
    parcels,
    cuts: [],
    totalM2: parcels.reduce((sum, { areaM2 }) => sum + areaM2, 0),
    positions: [],
    azimuthDeg,
    azimuthDeg2,
  };
}

/** The whole ring as one lot, with the others around it. */
function layPlan({ proj, poly }: DivisionFrame, around: Surroundings | undefined): CutPlan {
  if (!around) return beginPlan(poly, poly, []);
  const others = around.otherLots.map((lot) => toPlane(proj, lot));
  return beginPlan(poly, toPlane(proj, around.tract), others);
}

const wayThrough = ({ u, nrm }: DivisionFrame, around: Surroundings | undefined): CutWay => ({
  u,
  nrm,
  joinsNeighbours: around !== undefined,
});

function describeLot(ring: readonly PlanePoint[], { proj }: DivisionFrame): DivisionParcel {
  return {
    ring: ring.map(proj.inv),
    areaM2: areaOf(ring),
    ...(isInParts(ring) && { isInParts: true }),
  };
}
