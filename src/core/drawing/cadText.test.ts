/*
 * Pins how cleanMtext drops formatting codes yet keeps words, blanks, escaped signs and stacked
 * characters: "2^ " becomes a plain 2, "1#2" becomes 1/2.
 */
import { expect, test } from 'vitest';
import { cleanMtext } from './cadText';

test.each([
  ['{\\fArial|b1;Lote 12}\\PQuadra A', 'Lote 12 Quadra A'],
  ['\\pxqc;LOTE 12', 'LOTE 12'],
  ['\\pi0,l0,t4;{\\H2.5x;\\C1;Gleba\\~2}', 'Gleba 2'],
  ['360,00 m\\H0.7x;\\S2^ ;, lote 1\\S1#2;', '360,00 m2, lote 11/2'],
  ['{\\LLOTE 01\\l} \\Oárea\\o', 'LOTE 01 área'],
  ['Lote \\{A\\}, D:\\\\Plantas', 'Lote {A}, D:\\Plantas'],
])('cleans the multi-line text %s', (text, words) => {
  expect(cleanMtext(text)).toBe(words);
});
