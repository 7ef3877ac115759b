/** Each record once: services list a thing again for each of its parts, and neighbouring services share some. */
export function dropRepeated<Item>(items: readonly Item[]): Item[] {
  return [...new Map(items.map((item) => [JSON.stringify(item), item])).values()];
}
