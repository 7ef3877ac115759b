import type { LatLon, PropertyInfo } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';

export type DivisionMode = 'equal' | 'percent' | 'custom' | 'fixed' | 'areafront';
/** Whose alqueire is meant. */
export type AlqueireRegion = 'paulista' | 'mineiro' | 'baiano';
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
  isInParts?: true;
}

/** How a tract is to be divided. */
export interface DivisionSettings {
  mode: DivisionMode;
  parts: number;
  rows: number;
  /** Of the cuts, in degrees from grid north; along a road they stand square to it. */
  az: number;
  /** Share of the first of two lots. */
  split: number;
  /** Of `inputs` and `areaTarget`. */
  unit: AreaUnit;
  regionId: AlqueireRegion;
  /** What was typed for each lot. With fixed areas, lots of 0 share what the others leave. */
  inputs: number[];
  frontEnabled: boolean;
  frontEdgeIdx: number;
  areaTarget: number;
  /** Metres. */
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
  /** The project that the tract belongs to. */
  projectId?: string;
  /** What was typed for the title block of its plan. */
  planInfo?: Partial<PropertyInfo>;
}

/** The side of the tract that faces the road. */
export interface FrontLine {
  a: RingVertex;
  b: LatLon;
}
