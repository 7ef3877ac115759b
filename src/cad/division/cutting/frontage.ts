import { countOf, formatDecimal } from '../../../core/format/format';
import { type PlanePoint, sidesOf } from '../../../core/geometry/ring';
import { distanceBetween } from '../../../core/geometry/segment';
import { normalizeDegrees } from '../../../core/numbers';
import type { LatLon } from '../../../core/records';
import type { FrontLine } from '../divisionRecords';
import { mostLots, numberedLotName } from '../lots';
import { divideByCuts, divideByWeights, type SubdivisionResult, type Surroundings } from './divideTract';
import { localProjection, type Side } from './divisionFrame';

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

/** How many metres of each side of a ring lie along a line, at most so far beside it. */
export function listSharedLengths(ring: readonly PlanePoint[], [from, to]: Side, besideM: number): number[] {
  const lengthM = distanceBetween(from, to);
  if (!(lengthM > 0)) return [];
  const [ux, uy] = [(to.x - from.x) / lengthM, (to.y - from.y) / lengthM];
  const places = ring.map(({ x, y }) => {
    const along = (x - from.x) * ux + (y - from.y) * uy;
    return {
      isBeside: Math.abs((x - from.x) * uy - (y - from.y) * ux) <= besideM,
      alongM: Math.min(lengthM, Math.max(0, along)),
    };
  });
  return sidesOf(places).map(([start, end]) =>
    start.isBeside && end.isBeside ? Math.abs(end.alongM - start.alongM) : 0,
  );
}

/** Sides that lie on the road for less only end there. */
const leastSideOnRoadM = 0.25;

/** Whether a side of a lot lies along the road. */
export function segmentOnRoad(from: LatLon, to: LatLon, road: FrontLine): boolean {
  // The ring of two vertices runs along the side there and back.
  return frontageLength([from, to], road) / 2 > leastSideOnRoadM;
}

/** What keeps a division without a road from being applied; none when all its lots have an area. */
export function checkLotAreas(division: SubdivisionResult): FrontageCheck | undefined {
  const issues = listFlatLots(division);
  return issues.length > 0 ? { ok: false, issues, frontages: [] } : undefined;
}

const leastLotAreaM2 = 1;

function listFlatLots({ parcels }: SubdivisionResult): FrontageIssue[] {
  return parcels.flatMap(({ areaM2 }, index) =>
    areaM2 < leastLotAreaM2
      ? { index, type: 'degenerate' as const, message: `${numberedLotName(index)}: área quase nula.` }
      : [],
  );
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

/** What each lot should have, at least of the front. */
interface WantedLot {
  targetM2: number;
  minimumM: number;
}

interface TargetAreaDivision {
  division: SubdivisionResult;
  error?: string;
  frontages: number[];
}

/** As many lots of the wanted area as fit along the road; the last takes what is left. */
export function subdivideByTargetArea(
  ring: readonly LatLon[],
  road: FrontLine,
  wanted: WantedLot,
  around?: Surroundings,
): TargetAreaDivision {
  const { targetM2, minimumM } = wanted;
  const azimuthDeg = cutAzimuthForRoad(road);
  const whole = divideByCuts(ring, azimuthDeg, []);
  const lotCount = Math.max(1, Math.round(whole.totalM2 / targetM2));
  const refusal =
    whole.totalM2 > 0 && targetM2 > 0
      ? refuseLotCount(lotCount, roadLength(road), minimumM)
      : targetAreaWanted;
  if (refusal) return { division: whole, error: refusal, frontages: [] };
  const rest = Math.max(0, whole.totalM2 - (lotCount - 1) * targetM2);
  const areas = [...Array(lotCount - 1).fill(targetM2), rest];
  const division = divideByWeights(ring, azimuthDeg, areas, around);
  const { issues, frontages } = checkFrontages(division, road, minimumM);
  const narrow = issues.find(({ type }) => type === 'no-frontage');
  if (!narrow) return { division, frontages };
  const error = `${narrow.message} A gleba é funda demais para essa combinação de área e frente.`;
  return { division, frontages, error };
}

const targetAreaWanted = 'Informe uma área alvo válida.';

/** By so much the lots' least frontages may exceed the road together. */
const roadRoundingM = 0.5;

const formatShort = (value: number) => value.toLocaleString('pt-BR');

/** Why so many lots don't fit along a road, before any is cut. */
function refuseLotCount(lotCount: number, roadM: number, minimumM: number): string | undefined {
  // More lots than half metres of road would be a mistyped area.
  if (lotCount > 1 && lotCount * leastFrontageM > roadM) return targetAreaWanted;
  if (minimumM > 0 && lotCount * minimumM > roadM + roadRoundingM) {
    const most = Math.floor((roadM + frontageRoundingM) / minimumM);
    return `Inviável: a via tem ${roadM.toFixed(0)} m e a frente mínima é ${formatShort(minimumM)} m → cabem no máximo ${countOf(most, 'lote')}; para a área alvo seriam ${lotCount}. Aumente a área alvo ou reduza a frente mínima.`;
  }
  if (lotCount > mostLots) {
    return `Seriam ${formatShort(lotCount)} lotes, e o máximo é ${formatShort(mostLots)}: aumente a área alvo.`;
  }
  return undefined;
}
