import { clampValue } from '../../../core/numbers';
import type { LatLon } from '../../../core/records';
import { cutAzimuthOf } from '../cutting/cutAzimuth';
import { areaBelow, levelAt, sweepFrame, sweepPosition } from '../cutting/divisionFrame';
import { divisionTotalArea } from '../cutting/recomputeDivision';
import type { DivisionMode, DivisionSettings, LotFillStyle } from '../divisionRecords';
import { squareMetresPerUnit, type UnitSettings } from '../divisionUnits';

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

/** What the fields of the lots begin with. */
export function defaultDivisionInputs(ring: readonly LatLon[], settings: DivisionSettings): number[] {
  const { mode, parts } = settings;
  if (mode === 'percent') return Array(parts).fill(Number((100 / parts).toFixed(1)));
  if (mode === 'fixed') return Array(parts).fill(0);
  if (mode !== 'custom') return [];
  const area = divisionTotalArea(ring) / squareMetresPerUnit(settings) / parts;
  return Array(parts).fill(Number(area.toFixed(2)));
}

/** Whether lots have the areas that were typed for them, in the unit that was chosen. */
const hasTypedAreas = ({ mode }: DivisionSettings) =>
  mode === 'custom' || mode === 'fixed' || mode === 'areafront';

export type DivisionChange = (settings: DivisionSettings, ring: readonly LatLon[]) => DivisionSettings;

/** A new way to cut: where the cuts were dragged to no longer counts. */
const recut =
  (
    change: (settings: DivisionSettings, ring: readonly LatLon[]) => Partial<DivisionSettings>,
  ): DivisionChange =>
  (settings, ring) => ({ ...settings, ...change(settings, ring), cuts: undefined });

/** How many lots the panel offers, or columns and rows of them. */
const offeredCounts = { parts: [2, 20], rows: [1, 20] } as const;

export const beginDivision = recut(() => ({
  mode: 'equal',
  inputs: [],
  rows: 1,
  split: 0.5,
  frontEnabled: false,
  colors: {},
}));

export const selectMode = (mode: DivisionMode): DivisionChange =>
  recut((settings, ring) =>
    withInputs(ring, {
      ...settings,
      areaTarget: mode === 'areafront' ? proposeAreaTarget(ring, settings) : settings.areaTarget,
      mode,
      frontEnabled: settings.frontEnabled || mode === 'areafront',
    }),
  );

const withInputs = (ring: readonly LatLon[], settings: DivisionSettings) => ({
  ...settings,
  inputs: defaultDivisionInputs(ring, settings),
});

/** A tract with more lots than this was measured in another unit than the one that the wanted area was typed for. */
const mostProposedLots = 100;

/** The wanted area of lots along a road, or one that this tract has room for. */
function proposeAreaTarget(ring: readonly LatLon[], settings: DivisionSettings): number {
  const total = divisionTotalArea(ring) / squareMetresPerUnit(settings);
  const lotCount = Math.round(total / settings.areaTarget);
  if (lotCount >= 2 && lotCount <= mostProposedLots) return settings.areaTarget;
  return Number((total / settings.parts).toFixed(2)) || settings.areaTarget;
}

export const setParts = (parts: number): DivisionChange =>
  recut((settings, ring) =>
    withInputs(ring, {
      ...settings,
      parts: clampValue(parts, ...offeredCounts.parts),
      colors: {},
      split: 0.5,
    }),
  );

export const setRows = (rows: number): DivisionChange =>
  recut(() => ({ rows: clampValue(rows, ...offeredCounts.rows), colors: {} }));

/** The least and the most that the first of two lots may have. */
export const splitPercents = [5, 95] as const;
const clampSplit = (split: number) => clampValue(split, splitPercents[0] / 100, splitPercents[1] / 100);

export const setSplit = (split: number): DivisionChange => recut(() => ({ split: clampSplit(split) }));
export const setAzimuth = (az: number): DivisionChange => recut(() => ({ az }));

export const setInput = (index: number, value: number): DivisionChange =>
  recut(({ inputs }) => ({ inputs: inputs.with(index, value) }));

export const toggleFront: DivisionChange = recut(({ frontEnabled }) => ({ frontEnabled: !frontEnabled }));

export const cycleFrontEdge = (step: number): DivisionChange =>
  recut(({ frontEdgeIdx }, ring) => ({ frontEdgeIdx: (frontEdgeIdx + step + ring.length) % ring.length }));

/** While "0,5" is being typed there is a moment without an area. */
export const setAreaTarget = (area: number): DivisionChange =>
  recut(() => ({ areaTarget: area > 0 ? area : 0.01 }));

export const setMinFront =
  (metres: number): DivisionChange =>
  (settings) => ({ ...settings, minFront: Math.max(0, metres) });

export const setFillStyle =
  (fillStyle: LotFillStyle): DivisionChange =>
  (settings) => ({ ...settings, fillStyle });

export const paintLot =
  (index: number, color: string): DivisionChange =>
  (settings) => ({ ...settings, colors: { ...settings.colors, [index]: color } });

/** Areas that were typed are read in the new unit. */
export const setUnit =
  (unit: Partial<UnitSettings>): DivisionChange =>
  (settings, ring) => {
    const changed = { ...settings, ...unit, cuts: hasTypedAreas(settings) ? undefined : settings.cuts };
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
  const cuts = [...otherCuts, clampValue(sweepPosition(ring, azimuth, position), 0.001, 0.999)];
  if (cuts.length > 1) return { ...settings, cuts };
  const frame = sweepFrame(ring, azimuth);
  const share = frame ? areaBelow(frame.poly, frame, levelAt(frame, cuts[0]!)) / frame.total : 0;
  return { ...settings, cuts, split: clampSplit(share) };
}

/** Whether both settings cut the same lots; they may look different. */
export function cutAlike(a: DivisionSettings, b: DivisionSettings): boolean {
  const looks: (keyof DivisionSettings)[] = ['colors', 'fillStyle'];
  const ignored = hasTypedAreas(a) ? looks : [...looks, 'unit', 'regionId'];
  const names = Object.keys({ ...a, ...b }) as (keyof DivisionSettings)[];
  return names.every((name) => ignored.includes(name) || JSON.stringify(a[name]) === JSON.stringify(b[name]));
}
