/** The first item of a list that may not be empty. */
export function firstOf<Item>(list: readonly Item[]): Item {
  const [first] = list;
  if (first === undefined) throw new Error('The list is empty');
  return first;
}

/** Each item with the one after it: of a line's vertices its sides. */
export const pairsOf = <Item>(list: readonly Item[]) =>
  list.slice(1).map((next, index): [Item, Item] => [list[index]!, next]);
