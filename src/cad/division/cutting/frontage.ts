import { formatDecimal } from '../../../core/format';
import { normalizeDegrees } from '../../../core/geometry/normalizeDegrees';
import type { LatLon } from '../../../core/records';
import type { RingVertex } from '../../../core/ringVertex';
import { numberedLotName } from '../lots';
import type { SubdivisionResult } from './divideTract';
import { localProjection } from './divisionFrame';
import { listSharedLengths } from './ringLevels';

/** The side of the tract that faces the road. */
export interface FrontLine {
  a: RingVertex;
  b: LatLon;
}

interface FrontageIssue {
  index: number;
  type: 'degenerate' | 'no-frontage';
  message: string;
}

export interface FrontageCheck {
  ok: boolean;
  issues: FrontageIssue[];
  /** Metres, one a lot. */
  frontages: number[];
}

/** From the road's `a` to its `b`, in metres east and north. */
const alongRoad = ({ a, b }: FrontLine) => localProjection(a).fwd(b);

/** The azimuth of cuts perpendicular to the road; the lots then follow one another from its `a` to its `b`. */
export function cutAzimuthForRoad(road: FrontLine): number {
  const { x, y } = alongRoad(road);
  return normalizeDegrees((Math.atan2(x, y) * 180) / Math.PI - 90);
}

export function roadLength(road: FrontLine): number {
  const { x, y } = alongRoad(road);
  return Math.hypot(x, y);
}

/** How far a point may lie beside the road and still lie on it. */
const roadToleranceM = 0.5;

/** Metres of the ring's sides that lie along the road. */
export function frontageLength(ring: readonly LatLon[], { a, b }: FrontLine): number {
  const { fwd } = localProjection(a);
  const lengths = listSharedLengths(ring.map(fwd), [{ x: 0, y: 0 }, fwd(b)], roadToleranceM);
  return lengths.reduce((sum, lengthM) => sum + lengthM, 0);
}

/** Sides that lie on the road for less only end there. */
const leastSideOnRoadM = 0.25;

/** Whether a side of a lot lies along the road. */
export function segmentOnRoad(from: LatLon, to: LatLon, road: FrontLine): boolean {
  // The ring of two vertices runs along the side there and back.
  return frontageLength([from, to], road) / 2 > leastSideOnRoadM;
}

const leastLotAreaM2 = 1;

function listFlatLots({ parcels }: SubdivisionResult): FrontageIssue[] {
  return parcels.flatMap(({ areaM2 }, index) =>
    areaM2 < leastLotAreaM2
      ? { index, type: 'degenerate' as const, message: `${numberedLotName(index)}: área quase nula.` }
      : [],
  );
}

/** What keeps a division without a road from being applied; none when all its lots have an area. */
export function checkLotAreas(division: SubdivisionResult): FrontageCheck | undefined {
  const issues = listFlatLots(division);
  return issues.length > 0 ? { ok: false, issues, frontages: [] } : undefined;
}

/** No lot is reached over a shorter front, whatever is asked for. */
export const leastFrontageM = 0.5;
/** A frontage that fits exactly may come out a hair shorter. */
export const frontageRoundingM = 0.008;

export function checkFrontages(division: SubdivisionResult, road: FrontLine, minimumM = 0): FrontageCheck {
  const frontages = division.parcels.map(({ ring }) => frontageLength(ring, road));
  const flat = listFlatLots(division);
  const isFlat = new Set(flat.map(({ index }) => index));
  const least = Math.max(leastFrontageM, minimumM) - frontageRoundingM;
  const narrow = frontages.flatMap((frontageM, index): FrontageIssue[] =>
    isFlat.has(index) || frontageM >= least
      ? []
      : [{ index, type: 'no-frontage', message: describeNarrowLot(index, frontageM, minimumM) }],
  );
  const issues = [...flat, ...narrow].sort((a, b) => a.index - b.index);
  return { ok: issues.length === 0, issues, frontages };
}

function describeNarrowLot(index: number, frontageM: number, minimumM: number): string {
  const name = numberedLotName(index);
  if (!(minimumM > 0)) return `${name}: sem frente para a via (encravado).`;
  // 9,96 m would read as the 10,0 m that are wanted.
  const decimals = Math.round(10 * frontageM) < 10 * minimumM ? 1 : 2;
  return `${name}: frente ${formatDecimal(frontageM, decimals)} m < mínimo ${minimumM.toLocaleString('pt-BR')} m.`;
}
