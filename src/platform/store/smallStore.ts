/**
 * The small store itself, for what keeps it whole: everything else reads and writes by `keyValueStore`, which also notes
 * in the journal what is written.
 */

/** Of no worth after a restart, or made anew from the network. */
const fleeting = /^velunor:(dossie|ndvi|errlog|tool-usage|tool-session):/;
export const isFleeting = (key: string) => fleeting.test(key);

export function readNote(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function writeNote(key: string, text: string | null): boolean {
  try {
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
    return true;
  } catch {
    // Without a stamp the same writes are taken over once more at the next start.
    return false;
  }
}

/** On a full device what can be asked for again gives way to the user's work, but never in vain. */
export function writeInPlaceOfAnswers(key: string, text: string): boolean {
  if (isFleeting(key)) return false;
  const all = Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index)!);
  const answers = all.filter(isFleeting).map((other) => [other, readNote(other)] as const);
  for (const [other] of answers) writeNote(other, null);
  const isWritten = answers.length > 0 && writeNote(key, text);
  if (!isWritten) for (const [other, answer] of answers) writeNote(other, answer);
  return isWritten;
}

/** Whether a store refused something for want of room. Browsers name it differently. */
export function isFullStore(error: unknown): boolean {
  const { name, code } = (error ?? {}) as Partial<DOMException>;
  return name === 'QuotaExceededError' || name === 'NS_ERROR_DOM_QUOTA_REACHED' || code === 22;
}
