import type { LatLon } from '../core/records';
import { readJson, removeKey, writeJson } from '../platform/keyValueStore';
import { getUserScope } from '../platform/userScope';

export interface UnfinishedOutline {
  /** Of the property's survey. */
  key: string;
  observationId: string;
  drawn: readonly LatLon[];
  /** The polygon whose outline is being corrected. */
  reshapedId?: string;
}

const outlineKey = () => `velunor:temporal-outline:v1:${getUserScope() ?? 'local'}`;

/** The polygon under the finger outlasts a slip to the edge of the screen, and a page that the phone put away. */
export function keepOutline(outline: UnfinishedOutline): void {
  if (outline.drawn.length < 3) removeKey(outlineKey());
  else writeJson(outlineKey(), outline);
}

export function takeOutline(key: string): UnfinishedOutline | undefined {
  const outline = readJson(outlineKey()) as UnfinishedOutline | undefined;
  if (outline?.key !== key) return undefined;
  removeKey(outlineKey());
  return outline;
}
