/*
 * Checks the page-break test at its limits, first with its default ratio and then through the
 * controls that the report kits hand out. Each call gets a bare block and a stub for the engine's
 * queries, so no PDF is laid out.
 */
import { expect, test } from 'vitest';
import { createPageOrphanControl } from '../reports/gnssReport/gnssReportPages';
import { createReportKit } from '../reports/laudo/laudoKit';
import { createDocumentKit } from '../reports/requerimento/requerimentoKit';
import { createOrphanControl } from './pageFurniture';
import { planThemes } from './planThemes';

/**
 * The empty list makes a headline without a position break; with a position, the ratio decides and
 * the list isn't asked for.
 */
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
  // Probes 0.001 on either side of the limit: for 0.86, a headline at 0.859 stays and one at 0.861
  // starts a new page.
  const breaksAt = (share: number) => control({ headlineLevel: 1, ...at(share) }, nothingFollows);
  expect([breaksAt(ratio - 0.001), breaksAt(ratio + 0.001)]).toEqual([false, true]);
});
