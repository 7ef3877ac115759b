import { useEffect, useState } from 'react';
import {
  isLargeDrawingKept,
  type KeptDrawing,
  leaveDrawing,
  loadKeptDrawing,
  loadLargeDrawing,
} from './keptDrawing';

export type StoredDrawing =
  | { kind: 'reading' }
  /** What was being drawn when the program ended without being asked, if anything was. */
  | { kind: 'read'; kept?: KeptDrawing }
  /** It stays for the next start. */
  | { kind: 'unreadable' };

/** The drawing that the device keeps for the editor, unless the editor was given one. */
export function useStoredDrawing(isWanted: boolean): StoredDrawing {
  const [stored, setStored] = useState<StoredDrawing>(() => {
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
