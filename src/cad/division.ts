/*
 * Turns division settings and the ring of a tract into a preview of lots, the messages shown with
 * it and, once applied, a subdivision layer. Edits go through DivisionChange functions that return
 * new settings instead of changing the old ones, and recomputeDivision then derives the preview
 * from the result. Cuts dragged by hand take precedence over the mode, so edits that alter how the
 * tract is cut also clear them. Areas are in square metres throughout, except typed inputs and
 * areaTarget, which are in the chosen unit and are converted on use.
 */
import { formatDecimal } from '../core/format';
import type { LatLon } from '../core/records';
import { lotColor } from './lots';
import {
  type AlqueireUnit,
  alqueireUnits,
  checkFrontages,
  checkLotAreas,
  cutAzimuthForRoad,
  divideByCuts,
  divideByWeights,
  divideEqual,
  type FrontageCheck,
  type FrontLine,
  hasCrossingSides,
  m2ToAlqueires,
  m2ToHectares,
  type SubdivisionResult,
  subdivideByTargetArea,
  subdivideGrid,
  sweepPosition,
} from './subdivision';
import {
  type AreaUnit,
  type DivisionMode,
  type DivisionSettings,
  newLotId,
  type SubdivisionLayer,
  type SubdivisionLot,
} from './subdivisionStore';

export const defaultDivisionSettings: DivisionSettings = {
  mode: 'equal',
  parts: 2,
  rows: 1,
  split: 0.5,
  az: 90,
  unit: 'alqueire',
  regionId: 'mineiro',
  inputs: [],
  frontEnabled: false,
  frontEdgeIdx: 0,
  areaTarget: 2,
  minFront: 0,
  fillStyle: 'hatch',
  colors: {},
};

export interface DivisionOutcome {
  preview: SubdivisionResult;
  error?: string;
  frontageCheck?: FrontageCheck;
}

// --- Units ---

type UnitSettings = Pick<DivisionSettings, 'unit' | 'regionId'>;

/**
 * An id that is not in the table falls back to its second entry.
 */
function regionOf({ regionId }: UnitSettings): AlqueireUnit {
  return alqueireUnits.find(({ id }) => id === regionId) ?? alqueireUnits[1]!;
}

/**
 * Factor from the chosen unit to square metres: 2.5 typed as hectares is 2.5 × 10,000 = 25,000 m².
 */
export function squareMetresPerUnit(settings: UnitSettings): number {
  if (settings.unit === 'hectare') return 10_000;
  return settings.unit === 'm2' ? 1 : regionOf(settings).m2;
}

export const unitSymbols: Record<AreaUnit, string> = { alqueire: 'alq', hectare: 'ha', m2: 'm²' };

const formatHectares = (areaM2: number) => `${m2ToHectares(areaM2).toFixed(2)} ha`;
const formatAlqueires = (areaM2: number, settings: UnitSettings) =>
  `${m2ToAlqueires(areaM2, regionOf(settings)).toFixed(2)} alq`;

export function formatUnitArea(areaM2: number, settings: UnitSettings): string {
  if (settings.unit === 'm2') return `${formatDecimal(areaM2, 0)} m²`;
  return settings.unit === 'hectare' ? formatHectares(areaM2) : formatAlqueires(areaM2, settings);
}

/** The same area in the other unit that surveyors think in. */
export function formatSecondArea(areaM2: number, settings: UnitSettings): string {
  return settings.unit === 'hectare' ? formatAlqueires(areaM2, settings) : formatHectares(areaM2);
}

// --- Dividing ---

export function previewLotColor(index: number, { colors }: Pick<DivisionSettings, 'colors'>): string {
  // Chosen colours are keyed by lot position, not by lot id, which is why changing the number of
  // parts or rows empties them.
  return colors[index] ?? lotColor(index);
}

const mostNamed = 4;

/** A title describes one piece of land: such lots can be drawn, but not registered. */
export function describeLotsInParts({ parcels }: SubdivisionResult): string | undefined {
  // flatMap keeps the index among all parcels, so the names match the lot labels; filtering first
  // would renumber them.
  const names = parcels.flatMap(({ isInParts }, i) => (isInParts ? `Lote ${i + 1}` : []));
  if (names.length === 0) return undefined;
  // With six such lots, four are named and the text ends in "e mais 2".
  const more = names.length > mostNamed ? ` e mais ${names.length - mostNamed}` : '';
  return `⚠ Em partes separadas: ${names.slice(0, mostNamed).join(', ')}${more}. Cada matrícula descreve uma só área contínua: mude o azimute ou as divisas.`;
}

/** The side of the ring that faces the road; none while lots need not face one. */
export function frontEdgeOf(
  ring: readonly LatLon[],
  { frontEnabled, frontEdgeIdx }: Pick<DivisionSettings, 'frontEnabled' | 'frontEdgeIdx'>,
): FrontLine | undefined {
  if (!frontEnabled || ring.length < 3) return undefined;
  // The stored index is wrapped because the ring may have fewer corners than it. The last side
  // closes the ring: with four corners, index 3 runs from corner 3 to corner 0.
  const a = wrapIndex(frontEdgeIdx, ring.length);
  return { a: ring[a]!, b: ring[(a + 1) % ring.length]! };
}

export function wrapIndex(index: number, length: number): number {
  const count = Math.max(1, length);
  // The remainder of a negative number is negative in JavaScript, hence the second step: -1 with
  // length 4 gives -1 + 4 = 3. A length of 0 counts as 1 and gives 0.
  return ((index % count) + count) % count;
}

/** The lots that the settings give, with what keeps them from being applied. */
export function recomputeDivision(ring: readonly LatLon[], settings: DivisionSettings): DivisionOutcome {
  const { mode, minFront, areaTarget, cuts } = settings;
  // Tested before anything else, so a self-crossing ring never reaches the dividing modes; its
  // preview is made with no cuts, and the error blocks applying it.
  if (hasCrossingSides(ring)) {
    return {
      preview: divideByCuts(ring, settings.az, []),
      error: 'Os lados da área se cruzam: corrija a ordem dos vértices antes de dividir.',
    };
  }
  const road = frontEdgeOf(ring, settings);
  const azimuth = cutAzimuthOf(ring, settings);
  // Dragged cuts skip this branch even in areafront mode, as searching for the target area again
  // would undo the drag.
  if (mode === 'areafront' && road && !cuts) {
    const { division, error } = subdivideByTargetArea(
      ring,
      road,
      areaTarget * squareMetresPerUnit(settings),
      minFront,
    );
    return { preview: division, error, frontageCheck: checkFrontages(division, road, minFront) };
  }
  const preview = cuts ? divideByCuts(ring, azimuth, cuts) : computeDivision(ring, azimuth, settings);
  return { preview, frontageCheck: road ? checkFrontages(preview, road, minFront) : checkLotAreas(preview) };
}

/**
 * A road side overrides the typed azimuth. The preview and dragCut both take the azimuth from
 * here, so a dragged position is measured along the same direction in which the lots are cut.
 */
function cutAzimuthOf(ring: readonly LatLon[], settings: DivisionSettings): number {
  const road = frontEdgeOf(ring, settings);
  return road ? cutAzimuthForRoad(road) : settings.az;
}

function computeDivision(
  ring: readonly LatLon[],
  azimuth: number,
  settings: DivisionSettings,
): SubdivisionResult {
  const { mode, parts, rows, split, inputs } = settings;
  // Percentages are already weights and must not pass through the unit conversion below.
  if (mode === 'percent') return divideByWeights(ring, azimuth, inputs);
  const areas = inputs.map((input) => input * squareMetresPerUnit(settings));
  if (mode === 'custom') return divideByWeights(ring, azimuth, areas);
  if (mode === 'fixed') return divideByWeights(ring, azimuth, shareRest(areas, divisionTotalArea(ring)));
  if (rows > 1) return subdivideGrid(ring, azimuth, parts, rows);
  // Two lots follow split, so 0.3 gives the weights 0.3 and 0.7; other counts are divided equally.
  return parts === 2 ? divideByWeights(ring, azimuth, [split, 1 - split]) : divideEqual(ring, azimuth, parts);
}

/** Lots without an area of their own share what the others leave. */
function shareRest(areas: readonly number[], total: number): number[] {
  // For a total of 10,000 m² and areas 4,000, 0 and 0, the two open lots get (10,000 - 4,000) / 2
  // = 3,000 each. If the typed areas exceed the total, open lots get 0. openCount is used as a
  // divisor only for an open lot, so it is then at least 1.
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
  // With an open lot in fixed mode, a sum below the total is no mismatch, since that lot takes the
  // rest; only an excess is reported.
  const takesRest = mode === 'fixed' && inputs.some((input) => !(input > 0));
  // Proposed areas have two decimals.
  const unseenM2 = mode === 'custom' ? Math.max(1, 0.005 * inputs.length * factor) : 1;
  // No message while nothing is typed, or while the gap could come from rounding: four custom lots
  // in hectares tolerate 0.005 × 4 × 10,000 = 200 m².
  if (sumM2 === 0 || (takesRest ? sumM2 - totalM2 : Math.abs(sumM2 - totalM2)) <= unseenM2) return undefined;
  const hint = mode === 'fixed' && sumM2 < totalM2 ? ' Deixe um lote vazio para ficar com o resto.' : '';
  return `Soma: ${formatDecimal(sumM2, 0)} m² de ${formatDecimal(totalM2, 0)} m² (os lotes serão ajustados em proporção).${hint}`;
}

export function divisionTotalArea(ring: readonly LatLon[]): number {
  // A total of 0 becomes 1, so the result can be used as a divisor.
  return divideByCuts(ring, 0, []).totalM2 || 1;
}

// --- Settings ---

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));
const hasInputs = (mode: DivisionMode) => mode === 'percent' || mode === 'custom' || mode === 'fixed';

/** What the fields of the lots begin with. */
export function defaultDivisionInputs(ring: readonly LatLon[], settings: DivisionSettings): number[] {
  const { mode, parts } = settings;
  if (!hasInputs(mode)) return [];
  // Rounded as the fields show it: three parts give 33.3 percent each, and 10 ha in four custom
  // lots gives 2.5 each. Fixed mode starts at 0, which marks a lot as open.
  const share =
    mode === 'percent'
      ? (100 / parts).toFixed(1)
      : mode === 'custom'
        ? (divisionTotalArea(ring) / squareMetresPerUnit(settings) / parts).toFixed(2)
        : 0;
  return Array(parts).fill(Number(share));
}

export type DivisionChange = (settings: DivisionSettings, ring: readonly LatLon[]) => DivisionSettings;

/** A new way to cut: where the cuts were dragged to no longer counts. */
const recut =
  (
    change: (settings: DivisionSettings, ring: readonly LatLon[]) => Partial<DivisionSettings>,
  ): DivisionChange =>
  (settings, ring) => ({ ...settings, cuts: undefined, ...change(settings, ring) });

/**
 * Reads mode, parts and unit from the settings passed in, so callers must merge their change
 * before calling it.
 */
const withInputs = (ring: readonly LatLon[], settings: DivisionSettings) => ({
  ...settings,
  inputs: defaultDivisionInputs(ring, settings),
});

/**
 * Resets the way of cutting but keeps parts, azimuth, unit, target area and minimum front from the
 * previous division.
 */
export const beginDivision = recut(() => ({
  mode: 'equal',
  inputs: [],
  rows: 1,
  split: 0.5,
  frontEnabled: false,
  colors: {},
}));

/**
 * The change returns a full settings object that is spread over the reset in recut, so it has to
 * clear cuts itself or the old ones would come back. Entering areafront switches the road side on,
 * and leaving that mode keeps it on.
 */
export const selectMode = (mode: DivisionMode): DivisionChange =>
  recut((settings, ring) =>
    withInputs(ring, {
      ...settings,
      mode,
      frontEnabled: settings.frontEnabled || mode === 'areafront',
      cuts: undefined,
    }),
  );

/**
 * Discards typed inputs for fresh shares, because their number must equal the number of parts.
 * Clears cuts explicitly for the same reason as selectMode.
 */
export const setParts = (parts: number): DivisionChange =>
  recut((settings, ring) =>
    withInputs(ring, { ...settings, parts: clamp(parts, 2, 20), colors: {}, split: 0.5, cuts: undefined }),
  );

export const setRows = (rows: number): DivisionChange =>
  recut(() => ({ rows: clamp(rows, 1, 20), colors: {} }));
export const setSplit = (split: number): DivisionChange => recut(() => ({ split: clamp(split, 0.05, 0.95) }));
export const setAzimuth = (az: number): DivisionChange => recut(() => ({ az }));

/**
 * A value that is not finite is stored as 0, which fixed mode reads as an open lot. The index must
 * exist, since with throws a RangeError otherwise.
 */
export const setInput = (index: number, value: number): DivisionChange =>
  recut(({ inputs }) => ({ inputs: inputs.with(index, Number.isFinite(value) ? value : 0) }));

/**
 * The areafront mode depends on a road side, so switching the side off there also returns to equal
 * parts.
 */
export const toggleFront: DivisionChange = recut(({ frontEnabled, mode }) =>
  frontEnabled && mode === 'areafront'
    ? { frontEnabled: false, mode: 'equal', inputs: [] }
    : { frontEnabled: !frontEnabled },
);

/**
 * Steps wrap in both directions: -1 from side 0 of a four-sided ring leads to side 3.
 */
export const cycleFrontEdge = (step: number): DivisionChange =>
  recut(({ frontEdgeIdx }, ring) => ({ frontEdgeIdx: wrapIndex(frontEdgeIdx + step, ring.length) }));

/**
 * Zero, negative numbers and NaN all fail the comparison and become 0.01 of the current unit.
 */
export const setAreaTarget = (area: number): DivisionChange =>
  recut(() => ({ areaTarget: area > 0 ? area : 0.01 }));
/**
 * Does not go through recut: dragged cuts stay in place and are merely checked against the new
 * minimum.
 */
export function setMinFront(metres: number): DivisionChange {
  const minFront = Number.isFinite(metres) ? Math.max(0, metres) : 0;
  return (settings) => ({ ...settings, minFront });
}

/** Areas that were typed are read in the new unit. */
export const setUnit =
  (unit: Partial<UnitSettings>): DivisionChange =>
  (settings) => {
    // In these modes the same typed number means another area after a change of unit, so dragged
    // cuts are dropped; in the others they stay.
    const isTyped = ['custom', 'fixed', 'areafront'].includes(settings.mode);
    return { ...settings, ...unit, cuts: isTyped ? undefined : settings.cuts };
  };

/** The settings with one cut dragged to a place on the map; the others stay where they were. */
export function dragCut(
  settings: DivisionSettings,
  ring: readonly LatLon[],
  otherCuts: readonly number[],
  position: LatLon,
): DivisionSettings {
  // The dragged cut is appended last, so its index in cuts does not tell its position along the
  // sweep.
  const azimuth = cutAzimuthOf(ring, settings);
  // Dragged over the edge it would take a lot away.
  const cuts = [...otherCuts, clamp(sweepPosition(ring, azimuth, position), 0.001, 0.999)];
  if (cuts.length > 1) return { ...settings, cuts };
  // A single cut also updates split, as a share of area rather than of distance: a first lot of
  // 3,000 m² out of 10,000 gives 0.3.
  const { parcels, totalM2 } = divideByCuts(ring, azimuth, cuts);
  return { ...settings, cuts, split: clamp((parcels[0]?.areaM2 ?? 0) / (totalM2 || 1), 0.05, 0.95) };
}

// --- Applying ---

export function isApplicable({ preview, error, frontageCheck }: DivisionOutcome): boolean {
  // A missing frontageCheck does not block applying; only an explicit ok of false does.
  return preview.parcels.length >= 2 && !error && frontageCheck?.ok !== false;
}

/**
 * Creates new ids on each call and copies the colour into the lot, which from then on no longer
 * depends on the settings.
 */
const toLots = ({ parcels }: SubdivisionResult, settings: DivisionSettings): SubdivisionLot[] =>
  parcels.map(({ ring, areaM2 }, i) => ({
    id: newLotId(),
    ring,
    areaM2,
    color: previewLotColor(i, settings),
    label: `Lote ${i + 1}`,
  }));

export function buildSubdivisionLayer(
  ring: readonly LatLon[],
  preview: SubdivisionResult,
  settings: DivisionSettings,
): SubdivisionLayer {
  // Corners are copied as bare coordinates, unrounded, because isTractOf later compares them for
  // exact equality.
  return {
    parentVertices: ring.map(({ lat, lon }) => ({ lat, lon })),
    parcels: toLots(preview, settings),
    params: settings,
    createdAt: Date.now(),
  };
}

/** Whether the ring is that of the divided tract, or was since some of its corners moved. */
export function isTractOf({ parentVertices }: SubdivisionLayer, ring: readonly LatLon[]): boolean {
  return parentVertices.some((a) => ring.some((b) => a.lat === b.lat && a.lon === b.lon));
}

export function countLots({ parcels }: SubdivisionLayer): number {
  return parcels.filter(({ remanescente }) => !remanescente).length;
}

/** The layer with one lot replaced by the lots it was divided into, and all of them numbered anew. */
export function replaceLot(
  layer: SubdivisionLayer,
  index: number,
  preview: SubdivisionResult,
  settings: DivisionSettings,
): SubdivisionLayer {
  // Counts only lots that are not remanescente; those keep their label. Dividing the second of
  // three ordinary lots in two yields Lote 1 to Lote 4, and the former Lote 3 becomes Lote 4 with
  // its id unchanged.
  let number = 0;
  const parcels = layer.parcels
    .toSpliced(index, 1, ...toLots(preview, settings))
    .map((lot) => (lot.remanescente ? lot : { ...lot, label: `Lote ${++number}` }));
  // The parent ring and params remain those of the first division, although the replaced lot was
  // divided with other settings.
  return { ...layer, parcels, createdAt: Date.now() };
}
