/**
 * A random number from 0 to below 1 that is always the same for the same whole numbers. These say what it is about; the
 * last one is different in each place that asks, so that the width of a thing says nothing about its height.
 */
export function chance(...numbers: number[]) {
  let hash = 0x9e3779b9;
  for (const number of numbers) {
    hash = Math.imul(hash ^ (number | 0), 0x85ebca6b);
    hash = Math.imul(hash ^ (hash >>> 13), 0xc2b2ae35);
    hash ^= hash >>> 16;
  }
  return (hash >>> 0) / 2 ** 32;
}

/** One item of a list that may not be empty, the same for the same numbers. */
export function choose<Item>(list: readonly Item[], ...numbers: number[]): Item {
  const item = list[Math.floor(chance(...numbers) * list.length)];
  if (item === undefined) throw new Error('There is nothing to choose from');
  return item;
}

export function hexText(length: number, ...numbers: number[]) {
  let text = '';
  for (let i = 0; i < length; i++) text += Math.floor(chance(...numbers, i) * 16).toString(16);
  return text;
}

export function digits(length: number, ...numbers: number[]) {
  let text = String(1 + Math.floor(chance(...numbers, -1) * 9));
  for (let i = 1; i < length; i++) text += Math.floor(chance(...numbers, i) * 10);
  return text;
}
