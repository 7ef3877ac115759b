/** Stands in for the browser's `localStorage` in tests outside a browser, with its limit on what it holds. */
export class MemoryStorage implements Storage {
  [name: string]: unknown;
  readonly #texts = new Map<string, string>();
  readonly #limit: { characters: number };

  constructor(limit = { characters: 5_242_880 }) {
    this.#limit = limit;
  }

  get length(): number {
    return this.#texts.size;
  }

  key(index: number): string | null {
    return [...this.#texts.keys()][index] ?? null;
  }

  getItem(key: string): string | null {
    return this.#texts.get(key) ?? null;
  }

  setItem(key: string, text: string): void {
    const before = this.#texts.get(key);
    // A new key counts its own length too: 'ab' with 'xyz' grows by 3 - (-2) = 5. Replacing 'xyz'
    // by 'x' gives 1 - 3 = -2.
    const growth = text.length - (before === undefined ? -key.length : before.length);
    // What shrinks or keeps its length passes even above the limit. The throw comes before the map
    // changes, so the former text stays.
    if (growth > 0 && this.usedCharacters() + growth > this.#limit.characters) {
      throw new DOMException('The quota has been exceeded.', 'QuotaExceededError');
    }
    // An existing key keeps its place in the map, so overwriting doesn't shift the indexes of
    // `key`.
    this.#texts.set(key, text);
  }

  removeItem(key: string): void {
    this.#texts.delete(key);
  }

  clear(): void {
    this.#texts.clear();
  }

  usedCharacters(): number {
    let used = 0;
    for (const [key, text] of this.#texts) used += key.length + text.length;
    return used;
  }
}
