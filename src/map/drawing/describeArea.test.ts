/*
 * Checks the sentence for an outline by the sources of its corners; their positions are all alike,
 * since only the sources and `isCrossed` are read.
 */
import { expect, test } from 'vitest';
import type { VertexSource } from '../../core/vertexSources';
import { describeArea } from './describeArea';

const describe = (sources: readonly VertexSource[], isCrossed = false) =>
  describeArea(
    sources.map((source) => ({ lat: 0, lon: 0, source })),
    { isCrossed },
  );

test('only an outline that the surveyor brought goes without a caution', () => {
  expect(describe(['measured', 'measured'])).toBe('Levantamento em campo');
  expect(describe(['traced', 'traced'])).toMatch(/^Estimativa por satélite — use como croqui/);
  expect(describe(['measured', 'traced'])).toMatch(/^Misto: levantamento, satélite — use como croqui/);
  // Crossing is decided before the sources, so even measured corners get the warning.
  expect(describe(['measured', 'measured'], true)).toMatch(/não é válida/);
});
