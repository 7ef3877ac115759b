import { isRecord } from '../../core/isRecord';
import type { LatLon, PropertyInfo } from '../../core/records';
import type { RingVertex } from '../../core/surveyFromRing';
import { readJson, removeKey, writeJson } from '../../platform/keyValueStore';
import { noteKept } from '../../platform/refusedWrites';
import { userKey } from '../../platform/userScope';
import { claimOwnRecord, ownRecordKey } from '../../platform/windowRecords';

export type DivisionMode = 'equal' | 'percent' | 'custom' | 'fixed' | 'areafront';
const areaUnits = ['alqueire', 'hectare', 'm2'] as const;
export type AreaUnit = (typeof areaUnits)[number];
const alqueireRegions = ['paulista', 'mineiro', 'baiano'] as const;
export type AlqueireRegion = (typeof alqueireRegions)[number];
export type LotFillStyle = 'hatch' | 'solid' | 'outline';

export interface SubdivisionLot {
  id: string;
  ring: LatLon[];
  areaM2: number;
  color: string;
  label: string;
  /** What remains of the tract, no lot of its own. */
  remanescente?: boolean;
  isInParts?: true;
}

/** How a tract is to be divided. */
export interface DivisionSettings {
  mode: DivisionMode;
  parts: number;
  rows: number;
  az: number;
  /** Share of the first of two lots. */
  split: number;
  /** Of `inputs` and `areaTarget`. */
  unit: AreaUnit;
  regionId: AlqueireRegion;
  inputs: number[];
  frontEnabled: boolean;
  frontEdgeIdx: number;
  areaTarget: number;
  minFront: number;
  /** Chosen by the user, by lot index. */
  colors: Record<number, string>;
  fillStyle: LotFillStyle;
  /** Where the user dragged the cuts to, as fractions across the tract. */
  cuts?: number[];
}

/** An applied division, which stays on the map until it is cancelled. */
export interface SubdivisionLayer {
  parentVertices: RingVertex[];
  parcels: SubdivisionLot[];
  params: DivisionSettings;
  createdAt: number;
  /** What was typed for the title block of its plan. */
  planInfo?: Partial<PropertyInfo>;
}

export const userLayerKey = () => userKey('velunor:subdivision:v1');
const layerKey = () => ownRecordKey(userLayerKey());

/** Each window has a division of its own; settles once this window knows which. */
export const claimSubdivisionLayer = () => claimOwnRecord(userLayerKey());

export function loadSubdivisionLayer(): SubdivisionLayer | undefined {
  const stored = readJson(layerKey());
  return isRecord(stored) && Array.isArray(stored.parcels) && Array.isArray(stored.parentVertices)
    ? (stored as unknown as SubdivisionLayer)
    : undefined;
}

/** False when the device has no room for it, which leaves the former one. */
export function saveSubdivisionLayer(layer: SubdivisionLayer | undefined): boolean {
  if (layer) return noteKept('a subdivisão', writeJson(layerKey(), layer));
  clearSubdivisionLayer();
  return true;
}

export function clearSubdivisionLayer(): void {
  removeKey(layerKey());
  noteKept('a subdivisão', true);
}

const unitKey = () => userKey('velunor:subdivision:unit:v1');

type ChosenUnit = Pick<DivisionSettings, 'unit' | 'regionId'>;

/** The unit in which the user thinks of areas, for the next division. */
export function loadChosenUnit(): Partial<ChosenUnit> {
  const stored = readJson(unitKey());
  if (!isRecord(stored)) return {};
  const { unit, regionId } = stored as Partial<ChosenUnit>;
  const isKnown =
    areaUnits.some((known) => known === unit) && alqueireRegions.some((known) => known === regionId);
  return isKnown ? { unit, regionId } : {};
}

export function keepChosenUnit({ unit, regionId }: ChosenUnit): void {
  writeJson(unitKey(), { unit, regionId });
}

export function newLotId(): string {
  return `lt_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`;
}
