import { useEffect, useState } from 'react';
import {
  isLargeDrawingKept,
  type KeptDrawing,
  leaveDrawing,
  loadKeptDrawing,
  loadLargeDrawing,
} from './keptDrawing';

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
