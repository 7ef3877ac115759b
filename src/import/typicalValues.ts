/** What most points of a list are like: a wrong one among them changes nothing. */

/** The value that half of the others reach: one wrong number doesn't move it, as it would the mean. */
export const middleOf = (values: readonly number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;

export const areMost = <Item>(items: readonly Item[], test: (item: Item) => boolean) =>
  items.filter(test).length > items.length / 2;

/** The item that most of them are; of equally many the earlier one. */
export function findCommonest<Item>(items: readonly Item[]): Item | undefined {
  const counts = new Map<Item, number>();
  for (const item of items) counts.set(item, (counts.get(item) ?? 0) + 1);
  return [...counts].reduce<[Item?, number?]>(
    (best, each) => (each[1] > (best[1] ?? 0) ? each : best),
    [],
  )[0];
}
