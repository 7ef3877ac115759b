import type { LonLatBox } from '../../src/core/records';

import type { Position } from './plane.ts';

/** What a service is asked. */
export interface Ask {
  /** Below the service's own address, beginning with "/". */
  path: string;
  query: URLSearchParams;
  method: string;
  body: string;
  headers: { authorization?: string };
  /** Address of the whole stand-in world, for services that answer with addresses. */
  world: string;
  /** Of the service's data, counted from 1: the second one has news. */
  edition: number;
}

export interface Answer {
  status?: number;
  type?: string;
  body?: string | Uint8Array;
}

/** West, south, east and north, parted by commas. What is missing is NaN, and such a box meets no other. */
export function readBox(text: string | null | undefined): LonLatBox {
  const [west, south, east, north] = (text ?? '').split(',');
  return [Number(west), Number(south), Number(east), Number(north)];
}

/** None when the service has nothing at that address. */
type PossibleAnswer = Answer | undefined;
export type Service = (ask: Ask) => PossibleAnswer | Promise<PossibleAnswer>;

/** What a registry writes about a place, under the names of its own fields. */
export type Attributes = Record<string, string | number | undefined>;

export interface Geometry {
  type: 'Point' | 'LineString' | 'Polygon';
  coordinates: Position | Position[] | Position[][];
}

export interface Feature {
  type: 'Feature';
  geometry: Geometry | null;
  properties: Attributes;
}

/** An answer in GeoJSON; some services also tell how many features there would have been. */
export const writeFeatures = (features: Feature[], count?: { numberMatched: number }): Answer => ({
  body: JSON.stringify({ type: 'FeatureCollection', features, ...count }),
});
