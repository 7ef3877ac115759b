/*
 * Follows a text list through import and the user's answers about axis order and the last point.
 */
import { expect, test } from 'vitest';
import { importText } from './importFile';
import { applyAnswers } from './previewAnswers';

// Without an answer the question stays open. Answering `false` settles it and leaves the
// coordinates alone; `true` swaps them. "Fim" repeats the position of A, and goes only when
// dropped explicitly.
test.each([
  [{}, true, ['A 1010 5020', 'B 1140 5010', 'C 1100 5100', 'Fim 1010 5020']],
  [{ isExchanged: false }, undefined, ['A 1010 5020', 'B 1140 5010', 'C 1100 5100', 'Fim 1010 5020']],
  [{ isExchanged: true }, undefined, ['A 5020 1010', 'B 5010 1140', 'C 5100 1100', 'Fim 5020 1010']],
  [{ isExchanged: true, isLastDropped: true }, undefined, ['A 5020 1010', 'B 5010 1140', 'C 5100 1100']],
])('the answers %j complete a survey', (answers, needsAxisOrder, expected) => {
  const read = importText('A;1010;5020;1\nB;1140;5010;1\nC;1100;5100;1\nFim;1010;5020;1\n', 'pontos.txt');
  const result = applyAnswers(read, answers);
  expect(result.needsAxisOrder).toBe(needsAxisOrder);
  expect(result.points.map(({ name, e, n }) => `${name} ${e} ${n}`)).toEqual(expected);
});
