import { expect, test } from 'vitest';
import { buildLinePath } from './featurePaths';

test('writes places to a tenth of a pixel', () => {
  const places = [
    { x: 0, y: -0.04 },
    { x: -0.26, y: 10.05 },
    { x: -12.34, y: 1e6 },
  ];
  expect(buildLinePath(places)).toBe('M0 0L-0.3 10.1L-12.3 1000000');
});
