import { useEffect } from 'react';
import { isRecord, isVertexSource } from '../../core/checks';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { isFiniteNumber } from '../../core/numbers';
import type { RingVertex } from '../../core/survey/ringVertex';
import { readRecords, removeKey, writeJson } from '../../platform/store/keyValueStore';
import { getUserScope } from '../../platform/store/userScope';
import { claimOwnRecord, ownRecordKey } from '../../platform/store/windowRecords';
import { useSavingTimer } from '../../ui/hooks/useSavingTimer';
import { longestUnsavedMs } from '../../ui/hooks/useTimer';
import type { AreaDrawing } from './drawnArea';

/**
 * The drawn area is stored on the device until it becomes a project or is cleared, so that no call, discarded page or
 * "Voltar" costs an hour of tracing. Each window has its own.
 */
export const userDraftKey = () => `velunor:map:drawing:v1:${getUserScope() ?? 'local'}`;
const draftKey = () => ownRecordKey(userDraftKey());

/** Settles once this window knows which drawing is its own. */
export const claimDrawingDraft = () => claimOwnRecord(userDraftKey());

export function loadDrawingDraft(): RingVertex[] {
  return readRecords(draftKey()).filter(isRecord).flatMap(readVertex);
}

/** The property whose outline the stored drawing corrects. */
export function loadTakenFrom(): PublicFeature | undefined {
  const last = readRecords(draftKey()).at(-1);
  if (!isRecord(last) || !isRecord(last.takenFrom) || !isRecord(last.takenFrom.geometry)) return undefined;
  return last.takenFrom as unknown as PublicFeature;
}

function readVertex(stored: Record<string, unknown>): RingVertex | [] {
  const { lat, lon, name, source, h, zone, measurement } = stored;
  if (!isFiniteNumber(lat) || !isFiniteNumber(lon)) return [];
  return {
    lat,
    lon,
    ...(typeof name === 'string' && { name }),
    ...(isVertexSource(source) && { source }),
    ...(isFiniteNumber(h) && { h }),
    ...(typeof zone === 'string' && { zone }),
    ...(isRecord(measurement) && { measurement: measurement as unknown as RingVertex['measurement'] }),
  };
}

export function isSameDrawing(a: readonly RingVertex[], b: readonly RingVertex[]): boolean {
  const write = (vertices: readonly RingVertex[]) =>
    JSON.stringify(vertices.map((vertex) => readVertex({ ...vertex })));
  return write(a) === write(b);
}

/** Returns whether the device had room for it. */
export function saveDrawingDraft(vertices: readonly RingVertex[], takenFrom?: PublicFeature): boolean {
  if (vertices.length === 0) return removeKey(draftKey());
  // The property stands behind the corners, whose reader skips it. If both don't fit, the corners alone are stored.
  const isWhole = takenFrom !== undefined && writeJson(draftKey(), [...vertices, { takenFrom }]);
  return isWhole || writeJson(draftKey(), vertices);
}

/** Deletes the stored drawing once it is a project, unless another one has been begun since. */
export function forgetDrawingDraft(vertices: readonly RingVertex[]): void {
  if (isSameDrawing(loadDrawingDraft(), vertices)) saveDrawingDraft([]);
}

const savePauseMs = 300;

/** Saves the drawing a moment after each change, and at once when the map or the program is left. */
export function useDrawingDraft(
  { vertices, takenFrom }: Pick<AreaDrawing, 'vertices' | 'takenFrom'>,
  onSaved: (isKept: boolean) => void,
): void {
  const saving = useSavingTimer(savePauseMs, longestUnsavedMs);
  useEffect(
    () => saving.start(() => onSaved(saveDrawingDraft(vertices, takenFrom))),
    [saving, vertices, takenFrom, onSaved],
  );
}
