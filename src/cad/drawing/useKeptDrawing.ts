import { useEffect, useEffectEvent, useState } from 'react';
import { onAppLeaving } from '../../platform/device/appLeaving';
import { getUserScope } from '../../platform/store/userScope';
import type { Surface } from '../../surface/surface';
import { longestUnsavedMs, useTimer } from '../../ui/hooks/useTimer';
import type { Editor } from '../state/useEditor';
import type { CadState } from './cadModel';
import {
  isLargeDrawingKept,
  type KeptDrawing,
  keepDrawing,
  leaveDrawing,
  loadKeptDrawing,
  loadLargeDrawing,
} from './keptDrawing';

const saveDelayMs = 800;

/**
 * Writes the drawing down a moment after each change, and at once when the program leaves the screen or the editor
 * closes, which hands it to `onPersist`. A project takes its outline and nothing else, so it stays after that, too.
 */
export function useKeptDrawing(
  surface: Surface,
  { state: { drawing, draft }, latest }: Editor,
  onPersist: ((state: CadState) => void) | undefined,
): void {
  const read = (): KeptDrawing => {
    const { lat, lon, zoom } = surface.latest();
    const { drawing, draft } = latest();
    return { drawing, draft, center: { lat, lon }, zoom };
  };
  const timer = useTimer(saveDelayMs, longestUnsavedMs);
  const keep = useEffectEvent(() => keepDrawing(read()));
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each change of what is drawn
  useEffect(() => timer.start(() => keep()), [timer, drawing, draft]);
  useEffect(() => onAppLeaving(timer.flush), [timer]);

  const [owner] = useState(getUserScope);
  const handOver = useEffectEvent(() => {
    // Signing out closes the editor: the next user must not find this drawing.
    if (getUserScope() !== owner) return;
    void keepDrawing(read());
    onPersist?.(read());
  });
  useEffect(() => () => handOver(), []);
}

/** What was being drawn when the program ended without being asked, if anything was. */
export type StoredDrawing =
  | { kind: 'read'; kept?: KeptDrawing }
  /** It stays for the next start. */
  | { kind: 'unreadable'; kept?: undefined };

type Reading = { kind: 'reading' };

/** The drawing that the device keeps for the editor, unless the editor was given one. */
export function useStoredDrawing(isWanted: boolean): StoredDrawing | Reading {
  const [stored, setStored] = useState<StoredDrawing | Reading>(() => {
    if (!isWanted) return { kind: 'read' };
    return isLargeDrawingKept() ? { kind: 'reading' } : { kind: 'read', kept: loadKeptDrawing() };
  });
  const isReading = stored.kind === 'reading';
  useEffect(() => {
    if (!isReading) return;
    void loadLargeDrawing().then(
      (kept) => setStored({ kind: 'read', kept }),
      () => leaveDrawing().then(() => setStored({ kind: 'unreadable' })),
    );
  }, [isReading]);
  return stored;
}
