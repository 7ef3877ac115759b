/** What a full device refused to put into the journal: the small store has it, but may lose it to a flat battery. */

/** By the record's key; null for a removal. */
export type Texts = Map<string, string | null>;

const refused: Texts = new Map();
/** As the listener was last told. */
let isRefusing = false;
let hearRefusing: ((isRefusing: boolean) => void) | undefined;

/** Tells the listener now and at each change whether the device refuses what is written last. */
export function listenToRefusals(listener: (isRefusing: boolean) => void): void {
  hearRefusing = listener;
  if (isRefusing) listener(true);
}

export function noteRefused(texts: Iterable<[key: string, text: string | null]>): void {
  for (const [key, text] of texts) refused.set(key, text);
  tellOfRefusals();
}

/** It is written anew. */
export function dropRefused(key: string): void {
  refused.delete(key);
}

export const listRefused = (): Texts => new Map(refused);

/** Called when a write has ended: until then nobody knows whether it is refused again. */
export function tellOfRefusals(): void {
  if (isRefusing === refused.size > 0) return;
  isRefusing = !isRefusing;
  hearRefusing?.(isRefusing);
}
