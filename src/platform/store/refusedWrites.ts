import { listenToRefusals } from './journalRefusals';
import { createSharedValue } from './sharedValue';

/** What the device had no room for at its last change, as noun phrases: "o desenho do CAD". */
const refused = createSharedValue<readonly string[]>([]);

/** While something isn't kept, the program's frame says so on every screen. Answers `isKept`. */
export function noteKept(what: string, isKept: boolean): boolean {
  const known = refused.read();
  if (known.includes(what) === isKept) {
    refused.write(isKept ? known.filter((other) => other !== what) : [...known, what]);
  }
  return isKept;
}

// The small store has it, but would lose it to a flat battery.
listenToRefusals((isRefusing) => noteKept('o trabalho do último minuto', !isRefusing));

export const useRefusedWrites = refused.use;
