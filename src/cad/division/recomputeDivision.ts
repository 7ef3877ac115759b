import { formatDecimal } from '../../core/format';
import { sidesOf, valueAround } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import { projectRing, zoneOfRing } from '../../core/surveyFromRing';
import { hasCrossingSides } from './crossingSides';
import {
  divideByCuts,
  divideByWeights,
  divideEqual,
  type SubdivisionResult,
  type Surroundings,
  subdivideGrid,
} from './divideTract';
import type { DivisionSettings } from './divisionStore';
import { formatUnitArea, squareMetresPerUnit } from './divisionUnits';
import { lotColor, type NamedLot } from './lots';
import {
  checkFrontages,
  checkLotAreas,
  cutAzimuthForRoad,
  type FrontageCheck,
  type FrontLine,
  subdivideByTargetArea,
} from './roadLots';

export interface DivisionOutcome {
  preview: SubdivisionResult;
  error?: string;
  frontageCheck?: FrontageCheck;
}

export function isApplicable({ preview, error, frontageCheck }: DivisionOutcome): boolean {
  return preview.parcels.length >= 2 && !error && frontageCheck?.ok !== false;
}

/** The side of the ring that faces the road; none while lots need not face one. */
export function frontEdgeOf(
  ring: readonly LatLon[],
  { frontEnabled, frontEdgeIdx }: Pick<DivisionSettings, 'frontEnabled' | 'frontEdgeIdx'>,
): FrontLine | undefined {
  if (!frontEnabled || ring.length < 3) return undefined;
  return {
    a: { ...valueAround(ring, frontEdgeIdx), zone: zoneOfRing(ring) },
    b: valueAround(ring, frontEdgeIdx + 1),
  };
}

/** The lots that the settings give, with what keeps them from being applied. */
export function recomputeDivision(
  ring: readonly LatLon[],
  settings: DivisionSettings,
  around?: Surroundings,
): DivisionOutcome {
  const { mode, minFront, areaTarget, cuts } = settings;
  if (hasCrossingSides(ring)) {
    return {
      preview: divideByCuts(ring, settings.az, []),
      error: 'Os lados da área se cruzam: corrija a ordem dos vértices antes de dividir.',
    };
  }
  const road = frontEdgeOf(ring, settings);
  const azimuth = cutAzimuthOf(ring, settings);
  if (mode === 'areafront' && road && !cuts) {
    const { division, error } = subdivideByTargetArea(
      ring,
      road,
      areaTarget * squareMetresPerUnit(settings),
      minFront,
      around,
    );
    return { preview: division, error, frontageCheck: checkFrontages(division, road, minFront) };
  }
  const preview = cuts
    ? divideByCuts(ring, azimuth, cuts, around)
    : computeDivision(ring, azimuth, settings, around);
  return { preview, frontageCheck: road ? checkFrontages(preview, road, minFront) : checkLotAreas(preview) };
}

export function cutAzimuthOf(ring: readonly LatLon[], settings: DivisionSettings): number {
  const road = frontEdgeOf(ring, settings);
  return road ? cutAzimuthForRoad(road) : alignWithSide(ring, settings.az);
}

/** As far as a side drawn straight up the map can lean in the plane of the documents. */
const leaningDeg = 2;

/**
 * Turns an azimuth of whole degrees to the longest side of the tract that runs nearly so, or square to it. With cuts a
 * hair askew to the sides, the lots of a grid would have corners beside those of their neighbours.
 */
function alignWithSide(ring: readonly LatLon[], azimuthDeg: number): number {
  const mostTurnDeg = azimuthDeg === 0 ? leaningDeg : 0.5;
  let [turnDeg, longestM] = [0, 0];
  for (const [from, to] of sidesOf(projectRing(ring))) {
    const [x, y] = [to.e - from.e, to.n - from.n];
    const beyondDeg = (Math.atan2(x, y) * 180) / Math.PI - azimuthDeg;
    const sideTurnDeg = beyondDeg - 90 * Math.round(beyondDeg / 90);
    const lengthM = Math.hypot(x, y);
    if (Math.abs(sideTurnDeg) <= mostTurnDeg && lengthM > longestM) {
      [turnDeg, longestM] = [sideTurnDeg, lengthM];
    }
  }
  return azimuthDeg + turnDeg;
}

function computeDivision(
  ring: readonly LatLon[],
  azimuth: number,
  settings: DivisionSettings,
  around: Surroundings | undefined,
): SubdivisionResult {
  const { mode, parts, rows, split, inputs } = settings;
  if (mode === 'percent') return divideByWeights(ring, azimuth, inputs, around);
  const areas = inputs.map((input) => input * squareMetresPerUnit(settings));
  if (mode === 'custom') return divideByWeights(ring, azimuth, areas, around);
  if (mode === 'fixed') {
    return divideByWeights(ring, azimuth, shareRest(areas, divisionTotalArea(ring)), around);
  }
  if (rows > 1) return subdivideGrid(ring, azimuth, parts, rows, around);
  return parts === 2
    ? divideByWeights(ring, azimuth, [split, 1 - split], around)
    : divideEqual(ring, azimuth, parts, around);
}

/** Lots without an area of their own share what the others leave. */
function shareRest(areas: readonly number[], total: number): number[] {
  const taken = areas.reduce((sum, area) => sum + Math.max(0, area), 0);
  const openCount = areas.filter((area) => !(area > 0)).length;
  return areas.map((area) => (area > 0 ? area : Math.max(0, total - taken) / openCount));
}

/** What the user reads when typed areas are not the tract's: the lots then share it in their ratio. */
export function describeScaledAreas(settings: DivisionSettings, totalM2: number): string | undefined {
  const { mode, inputs, cuts } = settings;
  if (cuts || (mode !== 'custom' && mode !== 'fixed')) return undefined;
  const factor = squareMetresPerUnit(settings);
  const sumM2 = inputs.reduce((sum, input) => sum + Math.max(0, input), 0) * factor;
  const takesRest = mode === 'fixed' && inputs.some((input) => !(input > 0));
  // Proposed areas have two decimals.
  const unseenM2 = mode === 'custom' ? Math.max(1, 0.005 * inputs.length * factor) : 1;
  if (sumM2 === 0 || (takesRest ? sumM2 - totalM2 : Math.abs(sumM2 - totalM2)) <= unseenM2) return undefined;
  const hint =
    mode === 'fixed' && sumM2 < totalM2
      ? ' Deixe em branco a área de um lote: ele recebe o restante da gleba.'
      : '';
  const inUnit = [sumM2, totalM2].map((areaM2) => formatUnitArea(areaM2, settings));
  const isToldApart = inUnit[0] !== inUnit[1];
  const [sum, total] = isToldApart
    ? inUnit
    : [sumM2, totalM2].map((areaM2) => `${formatDecimal(areaM2, 0)} m²`);
  return `Soma: ${sum} de ${total} (os lotes serão ajustados em proporção).${hint}`;
}

export function divisionTotalArea(ring: readonly LatLon[]): number {
  return divideByCuts(ring, 0, []).totalM2 || 1;
}

/** Half of the palette: so far apart are the colours of lots side by side in two columns of a grid. */
const columnColorStep = 5;

export function previewLotColor(
  index: number,
  { colors, mode, rows }: Pick<DivisionSettings, 'colors' | 'mode' | 'rows'>,
): string {
  const isGrid = mode === 'equal' && rows > 1;
  const place = isGrid ? columnColorStep * Math.floor(index / rows) + (index % rows) : index;
  return colors[index] ?? lotColor(place);
}

export function listPreviewLots({ parcels }: SubdivisionResult, settings: DivisionSettings): NamedLot[] {
  return parcels.map((lot, i) => ({ ...lot, name: `Lote ${i + 1}`, color: previewLotColor(i, settings) }));
}
