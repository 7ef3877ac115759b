import { expect, test } from 'vitest';
import { takeOutline } from './drawnVector';
import { squareRing, testVector } from './survey.testkit';

test('a corrected outline keeps the holes within it, and counts no other as ground', () => {
  const [west, east] = [squareRing(-47.999, -2, 0.001), squareRing(-47.992, -2, 0.001)];
  const polygon = testVector({ rings: [squareRing(-48, -2.001, 0.01), west, east] });
  const narrower = squareRing(-48, -2.001, 0.005, 0.01);
  const { rings, areaHa } = takeOutline(polygon, testVector({ rings: [narrower] }));
  expect(rings).toEqual([narrower, west]);
  // A square of a thousandth of a degree has some 1.23 ha: 50 of them, less the hole.
  expect(areaHa).toBeCloseTo(49 * 1.23, 0);
});
