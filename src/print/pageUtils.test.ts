/*
 * Checks the content width, the mixing of a colour with white, and the filling of short rows
 * through the tables of two report kits.
 */
import { expect, test } from 'vitest';
import { createReportKit } from '../reports/laudoKit';
import { createDocumentKit } from '../reports/requerimentoKit';
import { computeContentWidth } from './pageUtils';
import { planThemes } from './planThemes';
import { tintWithWhite } from './tintWithWhite';

test('the content is as wide as the margins leave it', () => {
  expect(computeContentWidth()).toBeCloseTo(511.28);
  expect(computeContentWidth(44)).toBeCloseTo(507.28);
  expect(computeContentWidth('landscape')).toBeCloseTo(757.89);
});

// Halfway from 0e (14) to ff (255) is 134.5, expected as 87 (135); a colour name comes back
// unchanged.
test.each([
  ['#0e7490', 0.5, '#87bac8'],
  ['#0E7490', 0, '#0e7490'],
  ['#0e7490', 1, '#ffffff'],
  ['teal', 0.5, 'teal'],
])('%s tinted by %d is %s', (color, share, tint) => {
  expect(tintWithWhite(color, share)).toBe(tint);
});

test('a row that is not full is filled up', () => {
  const items = Array.from({ length: 3 }, (_, i) => ({ label: `campo ${i}`, value: ' ' }));
  const { body } = (createReportKit(planThemes.B).infoTable(items) as { table: { body: unknown[][] } }).table;
  // Two pairs make a row of four cells, so the third item leaves two to fill.
  expect(body.map((row) => row.length)).toEqual([4, 4]);
  expect(body[1]).toMatchObject([{ text: 'CAMPO 2' }, { text: '—' }, { text: '' }, { text: '' }]);
  const letter = createDocumentKit(planThemes.B).infoTable(items).table.body;
  // Here a blank value stays blank, where the other kit's table shows a dash.
  expect(letter[1]).toMatchObject([{}, { text: ' ' }, { border: [false, false, false, false] }, {}]);
});
