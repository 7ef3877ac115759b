import { expect, test } from 'vitest';
import { createPageOrphanControl } from '../reports/gnssReportPages';
import { createReportKit } from '../reports/laudoKit';
import { createDocumentKit } from '../reports/requerimentoKit';
import { computeContentWidth, createOrphanControl } from './pageUtils';
import { planThemes } from './planThemes';
import { tintWithWhite } from './tintWithWhite';

test('the content is as wide as the margins leave it', () => {
  expect(computeContentWidth()).toBeCloseTo(511.28);
  expect(computeContentWidth(44)).toBeCloseTo(507.28);
  expect(computeContentWidth('landscape')).toBeCloseTo(757.89);
});

const nothingFollows = { getFollowingNodesOnPage: () => [] };
const at = (verticalRatio: number) => ({ startPosition: { verticalRatio } as never });

test.each([
  ['forced, at the top of a page', { id: 'end', ...at(0.01) }, false],
  ['forced, further down', { id: 'end', ...at(0.03) }, true],
  ['forced, nowhere yet', { id: 'end' }, false],
  ['headline above the limit', { headlineLevel: 1, ...at(0.859) }, false],
  ['headline at the limit', { headlineLevel: 1, ...at(0.86) }, true],
  ['headline that nothing follows', { headlineLevel: 1 }, true],
  ['smaller headline', { headlineLevel: 2, ...at(0.99) }, false],
  ['text', at(0.99), false],
])('page break before a block: %s', (_name, block, breaks) => {
  expect(createOrphanControl({ forceNewPageIds: ['end'] })(block, nothingFollows)).toBe(breaks);
});

test.each([
  [createPageOrphanControl(), 0.8517],
  [createPageOrphanControl({ orientation: 'landscape' }), 0.7779],
  [createDocumentKit(planThemes.B).orphanControl(), 0.88],
  [createReportKit(planThemes.B).pageBreakBefore(), 0.86],
])('each kit’s headlines keep their own distance from the foot', (control, ratio) => {
  const breaksAt = (share: number) => control({ headlineLevel: 1, ...at(share) }, nothingFollows);
  expect([breaksAt(ratio - 0.001), breaksAt(ratio + 0.001)]).toEqual([false, true]);
});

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
  expect(body.map((row) => row.length)).toEqual([4, 4]);
  expect(body[1]).toMatchObject([{ text: 'CAMPO 2' }, { text: '—' }, { text: '' }, { text: '' }]);
  const letter = createDocumentKit(planThemes.B).infoTable(items).table.body;
  expect(letter[1]).toMatchObject([{}, { text: ' ' }, { border: [false, false, false, false] }, {}]);
});
