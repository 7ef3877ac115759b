/** The list in pieces of so many elements; the last piece has what is left. */
export function splitEvery<Element>(list: readonly Element[], size: number): Element[][] {
  const pieces: Element[][] = [];
  for (let start = 0; start < list.length; start += size) pieces.push(list.slice(start, start + size));
  return pieces;
}
