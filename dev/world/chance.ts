/** Chance that always falls the same way: a number from 0 to below 1 for every list of whole numbers. */
export function chance(...numbers: number[]) {
  let hash = 0x9e3779b9;
  for (const number of numbers) {
    hash = Math.imul(hash ^ (number | 0), 0x85ebca6b);
    hash = Math.imul(hash ^ (hash >>> 13), 0xc2b2ae35);
    hash ^= hash >>> 16;
  }
  return (hash >>> 0) / 2 ** 32;
}

export const choose = <Item>(list: readonly Item[], ...numbers: number[]) =>
  list[Math.floor(chance(...numbers) * list.length)];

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
