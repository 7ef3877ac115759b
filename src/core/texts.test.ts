/*
 * Checks which characters `cleanText` replaces or composes, and that `cleanTexts` carries this
 * through nested records.
 */
import { expect, test } from 'vitest';
import { cleanText, cleanTexts } from './texts';

test.each([
  ['José da Conceição'.normalize('NFD'), 'José da Conceição'],
  ['José\tda Conceição', 'José da Conceição'],
  ['M-01\0\0', 'M-01  '],
  ['primeira linha\r\nsegunda', 'primeira linha\r\nsegunda'],
  ['日本 ß ı 👨‍👩‍👧', '日本 ß ı 👨‍👩‍👧'],
])('keeps %j as %j', (text, kept) => {
  expect(cleanText(text)).toBe(kept);
});

test('reaches every text of a record and leaves the rest as it is', () => {
  const bytes = new Uint8Array(2);
  const record = { name: 'A\tB', points: [{ name: 'ã'.normalize('NFD'), e: 1, h: undefined }], bytes };
  expect(cleanTexts(record)).toEqual({ name: 'A B', points: [{ name: 'ã', e: 1, h: undefined }], bytes });
  // `toEqual` would accept a copy; `toBe` demands the very same array, since only plain records
  // and lists are walked through.
  expect(cleanTexts(record).bytes).toBe(bytes);
});
