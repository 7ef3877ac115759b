import { isRecord } from '../core/isRecord';
import type { LatLon } from '../core/records';
import { readJson, removeKey, writeJson } from '../platform/keyValueStore';
import type { AlqueireRegion } from './subdivision';

export type DivisionMode = 'equal' | 'percent' | 'custom' | 'fixed' | 'areafront';
export type AreaUnit = 'alqueire' | 'hectare' | 'm2';
export type LotFillStyle = 'hatch' | 'solid' | 'outline';

export interface SubdivisionLot {
  id: string;
  ring: LatLon[];
  areaM2: number;
  color: string;
  label: string;
  /** What remains of the tract, no lot of its own. */
  remanescente?: boolean;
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
  parentVertices: LatLon[];
  parcels: SubdivisionLot[];
  params: DivisionSettings;
  createdAt: number;
}

/** One a device, whoever is signed in. */
const layerKey = 'velunor:subdivision:v1';

export function loadSubdivisionLayer(): SubdivisionLayer | undefined {
  const stored = readJson(layerKey);
  return isRecord(stored) && Array.isArray(stored.parcels) && Array.isArray(stored.parentVertices)
    ? (stored as unknown as SubdivisionLayer)
    : undefined;
}

export function saveSubdivisionLayer(layer: SubdivisionLayer | undefined): void {
  if (layer) writeJson(layerKey, layer);
  else clearSubdivisionLayer();
}

export function clearSubdivisionLayer(): void {
  removeKey(layerKey);
}

export function newLotId(): string {
  return `lt_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`;
}
