import { countOf } from '../../../core/format';
import type { LatLon } from '../../../core/records';
import { mostLots } from '../lots';
import { divideByCuts, divideByWeights, type SubdivisionResult, type Surroundings } from './divideTract';
import {
  checkFrontages,
  cutAzimuthForRoad,
  type FrontLine,
  frontageRoundingM,
  leastFrontageM,
  roadLength,
} from './frontage';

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
