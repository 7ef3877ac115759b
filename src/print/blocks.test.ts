/*
 * Checks that both kits fill a short last row of labels and values up to full width, each in its
 * own look.
 */
import { expect, test } from 'vitest';
import { createReportKit } from '../reports/laudo/laudoKit';
import { createDocumentKit } from '../reports/requerimento/requerimentoKit';
import { planThemes } from './planThemes';

test('a row that is not full is filled up', () => {
  const items = Array.from({ length: 3 }, (_, i) => ({ label: `campo ${i}`, value: ' ' }));
  const { body } = (createReportKit(planThemes.B).infoTable(items) as { table: { body: unknown[][] } }).table;
  // Two pairs make four cells a row, so the third item leaves two cells to fill.
  expect(body.map((row) => row.length)).toEqual([4, 4]);
  expect(body[1]).toMatchObject([{ text: 'CAMPO 2' }, { text: '—' }, { text: '' }, { text: '' }]);
  const letter = createDocumentKit(planThemes.B).infoTable(items).table.body;
  expect(letter[1]).toMatchObject([{}, { text: ' ' }, { border: [false, false, false, false] }, {}]);
});
