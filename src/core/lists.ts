/** The elements by what each belongs to, in the order in which they come. */
export function groupBy<Element, Key>(
  list: readonly Element[],
  keyOf: (element: Element) => Key,
): Map<Key, Element[]> {
  const groups = new Map<Key, Element[]>();
  for (const element of list) {
    const key = keyOf(element);
    const group = groups.get(key);
    if (group) group.push(element);
    else groups.set(key, [element]);
  }
  return groups;
}

/** The same groups, the largest first. */
export const groupByCommonest = <Element, Key>(list: readonly Element[], keyOf: (element: Element) => Key) =>
  [...groupBy(list, keyOf)].sort(([, a], [, b]) => b.length - a.length);

/** Each record once: services list a thing again for each of its parts, and neighbouring services share some. */
export function dropRepeated<Item>(items: readonly Item[]): Item[] {
  return [...new Map(items.map((item) => [JSON.stringify(item), item])).values()];
}

/** The list in pieces of so many elements; the last piece has what is left. */
export function splitEvery<Element>(list: readonly Element[], size: number): Element[][] {
  const pieces: Element[][] = [];
  for (let start = 0; start < list.length; start += size) pieces.push(list.slice(start, start + size));
  return pieces;
}

/**
 * The texts with a number on each that comes again, such as "Lote (2)". A number that would repeat another text is
 * passed over.
 */
export function numberRepeats(
  texts: readonly string[],
  addNumber: (text: string, occurrence: number) => string,
): string[] {
  const taken = new Set(texts);
  // Long lists of points rarely have any.
  if (taken.size === texts.length) return [...texts];
  const occurrences = new Map<string, number>();
  return texts.map((text) => {
    let occurrence = (occurrences.get(text) ?? 0) + 1;
    let numbered = text;
    if (occurrence > 1) {
      numbered = addNumber(text, occurrence);
      while (taken.has(numbered)) numbered = addNumber(text, ++occurrence);
      taken.add(numbered);
    }
    occurrences.set(text, occurrence);
    return numbered;
  });
}
