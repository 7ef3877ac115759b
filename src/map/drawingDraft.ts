import { useCallback, useEffect, useLayoutEffect } from 'react';
import { isRecord } from '../core/isRecord';
import { readJson, readText, removeKey, writeText } from '../platform/keyValueStore';
import { getUserScope } from '../project/store';
import { useTimer } from '../ui/hooks/useTimer';
import type { AreaVertex } from './drawnArea';

/**
 * The drawn area is kept on the device until it becomes a project or is cleared: a call, a full memory or "Voltar"
 * costs no boundary that was traced for an hour. A window comes back to its own drawing, another start to the last one.
 */
const draftKey = () => `velunor:map:drawing:v1:${getUserScope() ?? 'local'}`;

const nothing = '[]';

/** What this window drew last, null before it drew anything. */
function readOwnText(): string | null {
  try {
    return sessionStorage.getItem(draftKey());
  } catch {
    return null;
  }
}

function writeOwnText(text: string): void {
  try {
    sessionStorage.setItem(draftKey(), text);
  } catch {
    // The last drawing of all windows serves then.
  }
}

export function loadDrawingDraft(): AreaVertex[] {
  const own = readOwnText();
  const stored = own === null ? readJson(draftKey()) : JSON.parse(own);
  if (!Array.isArray(stored)) return [];
  return stored.filter(isRecord).flatMap(({ lat, lon, name }) => {
    if (!Number.isFinite(lat) || !Number.isFinite(lon)) return [];
    const place = { lat: lat as number, lon: lon as number };
    return typeof name === 'string' ? { ...place, name } : place;
  });
}

/** Answers whether the device had room for it. */
export function saveDrawingDraft(vertices: readonly AreaVertex[]): boolean {
  const text = vertices.length > 0 ? JSON.stringify(vertices) : nothing;
  const own = readOwnText();
  let isKept = true;
  if (text !== nothing) isKept = writeText(draftKey(), text);
  // Another window's drawing stays.
  else if (own === null || own === readText(draftKey())) removeKey(draftKey());
  writeOwnText(text);
  return isKept;
}

interface FirstDrawing {
  vertices: readonly AreaVertex[];
  /** They take the place of the others when the user agrees. */
  waiting?: readonly AreaVertex[];
}

/** What the map begins with when another screen sends vertices: they must not end an unfinished drawing unasked. */
export function chooseFirstDrawing(
  draft: readonly AreaVertex[],
  sent: readonly AreaVertex[] = [],
): FirstDrawing {
  if (sent.length === 0) return { vertices: draft };
  const isLoss = draft.length >= 3 && JSON.stringify(draft) !== JSON.stringify(sent);
  return isLoss ? { vertices: draft, waiting: sent } : { vertices: sent };
}

const savePauseMs = 300;

/**
 * Saves the drawing a moment after each change, and at once when the map or the program is left. Answers how to
 * forget it, once it is a project.
 */
export function useDrawingDraft(
  vertices: readonly AreaVertex[],
  onSaved: (isKept: boolean) => void,
): () => void {
  const saving = useTimer(savePauseMs);
  useEffect(() => saving.start(() => onSaved(saveDrawingDraft(vertices))), [saving, vertices, onSaved]);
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
