import { useSyncExternalStore } from 'react';

/** What the device had no room for at its last change, as noun phrases: "o desenho do CAD". */
let refused: readonly string[] = [];
const listeners = new Set<() => void>();

/** While something isn't kept, the program's frame says so on every screen. Answers `isKept`. */
export function noteKept(what: string, isKept: boolean): boolean {
  if (refused.includes(what) === isKept) {
    refused = isKept ? refused.filter((other) => other !== what) : [...refused, what];
    for (const listener of listeners) listener();
  }
  return isKept;
}

function follow(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export const useRefusedWrites = () => useSyncExternalStore(follow, () => refused);
