import { useCallback, useEffect, useLayoutEffect } from 'react';
import { isRecord } from '../core/isRecord';
import { readJson, removeKey, writeJson } from '../platform/keyValueStore';
import { getUserScope } from '../project/store';
import { useTimer } from '../ui/hooks/useTimer';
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

const savePauseMs = 300;

/**
 * Saves the drawing a moment after each change, and at once when the map or the program is left. Answers how to
 * forget it, once it is a project.
 */
export function useDrawingDraft(vertices: readonly AreaVertex[]): () => void {
  const saving = useTimer(savePauseMs);
  useEffect(() => saving.start(() => saveDrawingDraft(vertices)), [saving, vertices]);
  // Before the timer is taken down with the screen.
  useLayoutEffect(() => {
    window.addEventListener('pagehide', saving.flush);
    return () => {
      window.removeEventListener('pagehide', saving.flush);
      saving.flush();
    };
  }, [saving]);
  return useCallback(() => {
    saving.cancel();
    saveDrawingDraft([]);
  }, [saving]);
}
