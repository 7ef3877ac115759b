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
