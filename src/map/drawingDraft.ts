import { isRecord } from '../core/isRecord';
import { readJson, removeKey, writeJson } from '../platform/keyValueStore';
import { getUserScope } from '../project/store';
import type { AreaVertex } from './drawnArea';

/**
 * The drawn area is kept on the device until it becomes a project or is cleared: a call, a full memory or "Voltar"
 * costs no boundary that was traced for an hour.
 */
const draftKey = () => `velunor:map:drawing:v1:${getUserScope() ?? 'local'}`;

export function loadDrawingDraft(): AreaVertex[] {
  const stored = readJson(draftKey());
  if (!Array.isArray(stored)) return [];
  return stored.filter(isRecord).flatMap(({ lat, lon, name }) => {
    if (!Number.isFinite(lat) || !Number.isFinite(lon)) return [];
    const place = { lat: lat as number, lon: lon as number };
    return typeof name === 'string' ? { ...place, name } : place;
  });
}

export function saveDrawingDraft(vertices: readonly AreaVertex[]): void {
  if (vertices.length > 0) writeJson(draftKey(), vertices);
  else removeKey(draftKey());
}
