import { countOf, formatDecimal } from '../../core/format';
import { normalizeDegrees } from '../../core/geometry/greatCircle';
import { valueAround } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/ringVertex';
import { divideByCuts, divideByWeights, type SubdivisionResult, type Surroundings } from './divideTract';
import { localProjection } from './divisionFrame';
import { mostLots, numberedLotName } from './lots';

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

export interface TargetAreaDivision {
  division: SubdivisionResult;
  error?: string;
  frontages: number[];
}

/** How far a point may lie beside the road and still lie on it. */
const roadToleranceM = 0.5;
const leastFrontageM = 0.5;
const leastLotAreaM2 = 1;
/** A frontage that fits exactly may come out a hair shorter. */
const frontageRoundingM = 0.008;
const formatShort = (value: number) => value.toLocaleString('pt-BR');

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

/** Metres of the ring's sides that lie along the road. */
export function frontageLength(ring: readonly LatLon[], road: FrontLine): number {
  return createFrontageMeter(road)(ring);
}

/** Tells of a ring how many metres of its sides lie along the road. */
function createFrontageMeter({ a, b }: FrontLine): (ring: readonly LatLon[]) => number {
  const { fwd } = localProjection(a);
  const end = fwd(b);
  const length = Math.hypot(end.x, end.y);
  const unit = { x: end.x / (length || 1), y: end.y / (length || 1) };
  const clamp = (along: number) => Math.min(length, Math.max(0, along));
  return (ring) => {
    if (ring.length < 2) return 0;
    const points = ring.map((position) => {
      const point = fwd(position);
      const isBeside = Math.abs(point.x * unit.y - point.y * unit.x) <= roadToleranceM;
      return { isBeside, along: clamp(point.x * unit.x + point.y * unit.y) };
    });
    return points.reduce((sum, to, i) => {
      const from = valueAround(points, i - 1);
      return from.isBeside && to.isBeside ? sum + Math.abs(to.along - from.along) : sum;
    }, 0);
  };
}

/** Sides that lie on the road for less only end there. */
const leastSideOnRoadM = 0.25;

/** Whether a side of a lot lies along the road. */
export function segmentOnRoad(from: LatLon, to: LatLon, road: FrontLine): boolean {
  // The ring of two vertices runs along the side there and back.
  return frontageLength([from, to], road) / 2 > leastSideOnRoadM;
}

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

export function checkFrontages(division: SubdivisionResult, road: FrontLine, minimumM = 0): FrontageCheck {
  const measure = createFrontageMeter(road);
  const frontages = division.parcels.map(({ ring }) => measure(ring));
  const flat = listFlatLots(division);
  const isFlat = new Set(flat.map(({ index }) => index));
  const least = Math.max(leastFrontageM, minimumM) - frontageRoundingM;
  const issues = frontages.flatMap((frontage, index): FrontageIssue[] => {
    if (isFlat.has(index) || frontage >= least) return [];
    const message =
      minimumM > 0
        ? `${numberedLotName(index)}: frente ${formatDecimal(frontage, 1)} m < mínimo ${formatShort(minimumM)} m.`
        : `${numberedLotName(index)}: sem frente para a via (encravado).`;
    return [{ index, type: 'no-frontage', message }];
  });
  const all = [...flat, ...issues].sort((a, b) => a.index - b.index);
  return { ok: all.length === 0, issues: all, frontages };
}

/** As many lots of the wanted area as fit along the road; the last takes what is left. */
export function subdivideByTargetArea(
  ring: readonly LatLon[],
  road: FrontLine,
  targetM2: number,
  minimumM: number,
  around?: Surroundings,
): TargetAreaDivision {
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
