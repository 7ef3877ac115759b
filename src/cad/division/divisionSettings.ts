import { formatDecimal, formatHectares } from '../../core/format';
import { isPointInRing, sidesOf, valueAround } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';
import { projectRing, type RingVertex, zoneOfRing } from '../../core/surveyFromRing';
import { hasCrossingSides } from './crossingSides';
import {
  divideByCuts,
  divideByWeights,
  divideEqual,
  type SubdivisionResult,
  type Surroundings,
  subdivideGrid,
} from './divideTract';
import { sweepPosition } from './divisionFrame';
import {
  type AlqueireRegion,
  type AreaUnit,
  type DivisionMode,
  type DivisionSettings,
  newLotId,
  type SubdivisionLayer,
  type SubdivisionLot,
} from './divisionStore';
import { createNeighbourFinder } from './lotNeighbours';
import { lotColor, lotColorPalette, lotName, type NamedLot, remainderColor } from './lots';
import {
  checkFrontages,
  checkLotAreas,
  cutAzimuthForRoad,
  type FrontageCheck,
  type FrontLine,
  subdivideByTargetArea,
} from './roadLots';
import { shareCorners } from './sharedCorners';
import { describeLotRing } from './tractCorners';

export const defaultDivisionSettings: DivisionSettings = {
  mode: 'equal',
  parts: 2,
  rows: 1,
  split: 0.5,
  // Cuts from north to south: the columns stand side by side.
  az: 0,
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

interface AlqueireUnit {
  id: AlqueireRegion;
  label: string;
  m2: number;
}

const usualAlqueire: AlqueireUnit = {
  id: 'mineiro',
  label: 'Alqueire Mineiro/Goiano (4,84 ha)',
  m2: 48_400,
};

export const alqueireUnits: readonly AlqueireUnit[] = [
  { id: 'paulista', label: 'Alqueire Paulista (2,42 ha)', m2: 24_200 },
  usualAlqueire,
  { id: 'baiano', label: 'Alqueire Baiano/do Norte (9,68 ha)', m2: 96_800 },
];

type UnitSettings = Pick<DivisionSettings, 'unit' | 'regionId'>;

function regionOf({ regionId }: UnitSettings): AlqueireUnit {
  return alqueireUnits.find(({ id }) => id === regionId) ?? usualAlqueire;
}

function squareMetresPerUnit(settings: UnitSettings): number {
  if (settings.unit === 'hectare') return 10_000;
  return settings.unit === 'm2' ? 1 : regionOf(settings).m2;
}

export const unitSymbols: Record<AreaUnit, string> = { alqueire: 'alq', hectare: 'ha', m2: 'm²' };

export function m2ToAlqueires(areaM2: number, unit: AlqueireUnit): number {
  return areaM2 / unit.m2;
}

const formatAlqueires = (areaM2: number, settings: UnitSettings) =>
  `${formatDecimal(m2ToAlqueires(areaM2, regionOf(settings)), 2)} alq`;

export function formatUnitArea(areaM2: number, settings: UnitSettings): string {
  if (settings.unit === 'm2') return `${formatDecimal(areaM2, 0)} m²`;
  return settings.unit === 'hectare' ? formatHectares(areaM2) : formatAlqueires(areaM2, settings);
}

/** The same area in the other unit that surveyors think in. */
export function formatSecondArea(areaM2: number, settings: UnitSettings): string {
  return settings.unit === 'hectare' ? formatAlqueires(areaM2, settings) : formatHectares(areaM2);
}

// --- Dividing ---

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

export function listAppliedLots({ parcels }: SubdivisionLayer): NamedLot[] {
  return parcels.map((lot) => ({
    ...lot,
    name: lotName(lot),
    color: lot.remanescente ? remainderColor : lot.color,
  }));
}

const mostNamed = 4;

/** A title describes one piece of land: such lots can be drawn, but not registered. */
export function describeLotsInParts(
  lots: readonly Pick<NamedLot, 'name' | 'isInParts'>[],
  remedy = 'mude o azimute ou as divisas',
): string | undefined {
  const names = lots.flatMap(({ isInParts, name }) => (isInParts ? name : []));
  if (names.length === 0) return undefined;
  const more = names.length > mostNamed ? ` e mais ${names.length - mostNamed}` : '';
  return `⚠ Em partes separadas: ${names.slice(0, mostNamed).join(', ')}${more}. Cada matrícula descreve uma só área contínua: ${remedy}.`;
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

export function wrapIndex(index: number, length: number): number {
  const count = Math.max(1, length);
  return ((index % count) + count) % count;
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

function cutAzimuthOf(ring: readonly LatLon[], settings: DivisionSettings): number {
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

// --- Settings ---

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));
const hasInputs = (mode: DivisionMode) => mode === 'percent' || mode === 'custom' || mode === 'fixed';

/** What the fields of the lots begin with. */
export function defaultDivisionInputs(ring: readonly LatLon[], settings: DivisionSettings): number[] {
  const { mode, parts } = settings;
  if (!hasInputs(mode)) return [];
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

const withInputs = (ring: readonly LatLon[], settings: DivisionSettings) => ({
  ...settings,
  inputs: defaultDivisionInputs(ring, settings),
});

export const beginDivision = recut(() => ({
  mode: 'equal',
  inputs: [],
  rows: 1,
  split: 0.5,
  frontEnabled: false,
  colors: {},
}));

/** A tract with more lots than this was measured in another unit than the one that the wanted area was typed for. */
const mostProposedLots = 100;

/** The wanted area of lots along a road, or one that this tract has room for. */
function proposeAreaTarget(ring: readonly LatLon[], settings: DivisionSettings): number {
  const total = divisionTotalArea(ring) / squareMetresPerUnit(settings);
  const lotCount = Math.round(total / settings.areaTarget);
  if (lotCount >= 2 && lotCount <= mostProposedLots) return settings.areaTarget;
  return Number((total / settings.parts).toFixed(2)) || settings.areaTarget;
}

export const selectMode = (mode: DivisionMode): DivisionChange =>
  recut((settings, ring) =>
    withInputs(ring, {
      ...settings,
      areaTarget: mode === 'areafront' ? proposeAreaTarget(ring, settings) : settings.areaTarget,
      mode,
      frontEnabled: settings.frontEnabled || mode === 'areafront',
      cuts: undefined,
    }),
  );

export const setParts = (parts: number): DivisionChange =>
  recut((settings, ring) =>
    withInputs(ring, { ...settings, parts: clamp(parts, 2, 20), colors: {}, split: 0.5, cuts: undefined }),
  );

export const setRows = (rows: number): DivisionChange =>
  recut(() => ({ rows: clamp(rows, 1, 20), colors: {} }));
export const setSplit = (split: number): DivisionChange => recut(() => ({ split: clamp(split, 0.05, 0.95) }));
export const setAzimuth = (az: number): DivisionChange => recut(() => ({ az }));

export const setInput = (index: number, value: number): DivisionChange =>
  recut(({ inputs }) => ({ inputs: inputs.with(index, Number.isFinite(value) ? value : 0) }));

export const toggleFront: DivisionChange = recut(({ frontEnabled, mode }) =>
  frontEnabled && mode === 'areafront'
    ? { frontEnabled: false, mode: 'equal', inputs: [] }
    : { frontEnabled: !frontEnabled },
);

export const cycleFrontEdge = (step: number): DivisionChange =>
  recut(({ frontEdgeIdx }, ring) => ({ frontEdgeIdx: wrapIndex(frontEdgeIdx + step, ring.length) }));

export const setAreaTarget = (area: number): DivisionChange =>
  recut(() => ({ areaTarget: area > 0 ? area : 0.01 }));
export function setMinFront(metres: number): DivisionChange {
  const minFront = Number.isFinite(metres) ? Math.max(0, metres) : 0;
  return (settings) => ({ ...settings, minFront });
}

/** Areas that were typed are read in the new unit. */
export const setUnit =
  (unit: Partial<UnitSettings>): DivisionChange =>
  (settings, ring) => {
    const isTyped = ['custom', 'fixed', 'areafront'].includes(settings.mode);
    const changed = { ...settings, ...unit, cuts: isTyped ? undefined : settings.cuts };
    return settings.mode === 'areafront'
      ? { ...changed, areaTarget: proposeAreaTarget(ring, changed) }
      : changed;
  };

/** The settings with one cut dragged to a place on the map; the others stay where they were. */
export function dragCut(
  settings: DivisionSettings,
  ring: readonly LatLon[],
  otherCuts: readonly number[],
  position: LatLon,
): DivisionSettings {
  const azimuth = cutAzimuthOf(ring, settings);
  // Dragged over the edge it would take a lot away.
  const cuts = [...otherCuts, clamp(sweepPosition(ring, azimuth, position), 0.001, 0.999)];
  if (cuts.length > 1) return { ...settings, cuts };
  const { parcels, totalM2 } = divideByCuts(ring, azimuth, cuts);
  return { ...settings, cuts, split: clamp((parcels[0]?.areaM2 ?? 0) / (totalM2 || 1), 0.05, 0.95) };
}

// --- Applying ---

export function isApplicable({ preview, error, frontageCheck }: DivisionOutcome): boolean {
  return preview.parcels.length >= 2 && !error && frontageCheck?.ok !== false;
}

const toLots = (preview: SubdivisionResult, settings: DivisionSettings): SubdivisionLot[] =>
  listPreviewLots(preview, settings).map(({ name, ...lot }) => ({ ...lot, id: newLotId(), label: name }));

export function buildSubdivisionLayer(
  ring: readonly RingVertex[],
  preview: SubdivisionResult,
  settings: DivisionSettings,
): SubdivisionLayer {
  return {
    parentVertices: [...ring],
    parcels: toLots(preview, settings),
    params: settings,
    createdAt: Date.now(),
  };
}

/**
 * Whether the ring is the divided tract, perhaps with some corners moved. A neighbouring tract shares fewer corners.
 */
export function isTractOf({ parentVertices }: SubdivisionLayer, ring: readonly LatLon[]): boolean {
  const shared = parentVertices.filter((a) => ring.some((b) => a.lat === b.lat && a.lon === b.lon));
  return 2 * shared.length > parentVertices.length;
}

export function isUnchangedTractOf({ parentVertices }: SubdivisionLayer, ring: readonly LatLon[]): boolean {
  return (
    ring.length === parentVertices.length &&
    ring.every(({ lat, lon }, i) => lat === parentVertices[i]?.lat && lon === parentVertices[i]?.lon)
  );
}

/** Whether the lots still have the outline from before a corner was corrected. */
export const isTractCorrected = (layer: SubdivisionLayer, ring: readonly LatLon[]): boolean =>
  ring.length >= 3 && isTractOf(layer, ring) && !isUnchangedTractOf(layer, ring);

const recomputeLayer = ({ parentVertices, params }: SubdivisionLayer) =>
  recomputeDivision(parentVertices, params);

/**
 * The applied lots as they are. Where some were divided again, no settings give them, and there are no cuts to drag.
 */
export function outcomeOfLayer(layer: SubdivisionLayer): DivisionOutcome {
  const { preview, frontageCheck } = recomputeLayer(layer);
  const { parcels } = layer;
  return preview.parcels.length === parcels.length
    ? { preview: { ...preview, parcels }, frontageCheck }
    : { preview: { ...preview, parcels, cuts: [], positions: [] } };
}

/** Whether lots were divided again or marked since: new settings for the whole tract would lose that. */
export function hasLaterWork(layer: SubdivisionLayer): boolean {
  const { parcels } = layer;
  return (
    parcels.some(({ remanescente }) => remanescente) ||
    recomputeLayer(layer).preview.parcels.length !== parcels.length
  );
}

/** Whether both settings cut the same lots; they may look different. */
export function cutAlike(a: DivisionSettings, b: DivisionSettings): boolean {
  const isTyped = ['custom', 'fixed', 'areafront'].includes(a.mode);
  const cutting = ['mode', 'parts', 'rows', 'az', 'split', 'inputs', 'cuts', 'areaTarget'] as const;
  const facing = ['frontEnabled', 'frontEdgeIdx', 'minFront'] as const;
  return [...cutting, ...facing, ...(isTyped ? (['unit', 'regionId'] as const) : [])].every(
    (name) => a[name] === b[name],
  );
}

/** The same lots in the colours and the look that were chosen for them since. */
export function repaintLayer(layer: SubdivisionLayer, settings: DivisionSettings): SubdivisionLayer {
  const { colors, fillStyle } = settings;
  return {
    ...layer,
    parcels: layer.parcels.map((lot, i) => ({ ...lot, color: colors[i] ?? lot.color })),
    params: { ...layer.params, fillStyle },
  };
}

/** The lot of the applied division that lies at a place. */
export function findLotAt({ parcels }: SubdivisionLayer, { lat, lon }: LatLon): number | undefined {
  const toPoint = (place: LatLon) => ({ x: place.lon, y: place.lat });
  const index = parcels.findIndex(({ ring }) => isPointInRing(toPoint({ lat, lon }), ring.map(toPoint)));
  return index < 0 ? undefined : index;
}

export function countLots({ parcels }: SubdivisionLayer): number {
  return parcels.filter(({ remanescente }) => !remanescente).length;
}

/** A lot as a tract of its own. */
export function tractOfLot({ parentVertices, parcels }: SubdivisionLayer, index: number): RingVertex[] {
  return describeLotRing(parcels[index]!.ring, parentVertices);
}

/** What lies around a lot of the division. */
export function surroundingsOf({ parentVertices, parcels }: SubdivisionLayer, index: number): Surroundings {
  return { tract: parentVertices, otherLots: parcels.toSpliced(index, 1).map(({ ring }) => ring) };
}

/**
 * The layer with one lot replaced by the lots it was divided into, and all of them numbered anew. Their neighbours get the
 * new corners, too.
 */
export function replaceLot(
  layer: SubdivisionLayer,
  index: number,
  preview: SubdivisionResult,
  settings: DivisionSettings,
): SubdivisionLayer {
  let number = 0;
  const lots = toLots(preview, settings);
  const divided = shareCorners(layer.parcels.toSpliced(index, 1, ...lots), layer.parentVertices);
  const parcels = setOffFromNeighbours(divided, index, preview.parcels.length, settings).map((lot) =>
    lot.remanescente ? lot : { ...lot, label: `Lote ${++number}` },
  );
  return { ...layer, parcels, createdAt: Date.now() };
}

/** Lots with a colour of their own choice keep it; another new one takes none that a neighbour has. */
function setOffFromNeighbours(
  lots: readonly SubdivisionLot[],
  first: number,
  count: number,
  { colors }: DivisionSettings,
): SubdivisionLot[] {
  const findNeighbours = createNeighbourFinder(lots.map(({ ring }) => ring));
  const painted = [...lots];
  for (const [i, lot] of lots.slice(first, first + count).entries()) {
    if (colors[i]) continue;
    const index = first + i;
    const beside = new Set(lot.ring.flatMap((_, side) => findNeighbours(index, side)));
    const taken = [...beside].filter((other) => other < index || other >= first + count);
    const isFree = (color: string) => taken.every((other) => painted[other]?.color !== color);
    const color = isFree(lot.color) ? lot.color : lotColorPalette.find(isFree);
    painted[index] = { ...lot, color: color ?? lot.color };
  }
  return painted;
}
