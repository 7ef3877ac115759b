/*
 * Checks wrapping and content widths with the real text measures: wrapped lines are measured again
 * by the same function that `wrapToWidth` relies on.
 */
import { expect, test } from 'vitest';
import { measureText } from './measureText';
import { computeContentWidth, mmToPoints, wrapToWidth } from './paper';

const font = { size: 9 };

test('lines end at blanks, and a word that is wider than the page goes on in the next line', () => {
  expect(wrapToWidth('do vértice DMW7-M-0102 ao vértice DMW7-M-0103', 45, font)).toEqual([
    'do vértice DMW7-M-0102 ao',
    'vértice DMW7-M-0103',
  ]);
  // As long as a whole page that somebody pasted without its blanks.
  const word = 'abcdefghij'.repeat(2000);
  const lines = wrapToWidth(word, 170, font);
  expect(lines.join('')).toBe(word);
  const widths = lines.map((line) => measureText(line, font));
  expect(Math.max(...widths)).toBeLessThanOrEqual(mmToPoints(170));
  // The last line holds the remainder and may be short, so it is left out; the others may lack
  // less than 9 points.
  expect(Math.min(...widths.slice(0, -1))).toBeGreaterThan(mmToPoints(170) - font.size);
});

test('the content is as wide as the margins leave it', () => {
  expect(computeContentWidth()).toBeCloseTo(511.28);
  // A lone number is the margin of both sides: 595.28 - 2 × 44 = 507.28.
  expect(computeContentWidth(44)).toBeCloseTo(507.28);
  expect(computeContentWidth('landscape')).toBeCloseTo(757.89);
});
