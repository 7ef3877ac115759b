/*
 * Checks the largest uncovered rectangle for a bar with a panel below or beside it, and for the
 * limits of no cover and a full one.
 */
import { expect, test } from 'vitest';
import { findFreeGround } from './freeGround';

const window = { width: 390, height: 844 };

test('the free ground lies between the bars and the panel, and beside it on a turned phone', () => {
  const box = (left: number, top: number, right: number, bottom: number) => ({ left, top, right, bottom });
  expect(findFreeGround(window, [box(10, 10, 380, 110), box(0, 500, 390, 844)])).toEqual(
    box(0, 110, 390, 500),
  );
  const turned = { width: 844, height: 390 };
  expect(findFreeGround(turned, [box(10, 10, 834, 60), box(434, 70, 834, 380)])).toEqual(
    box(0, 60, 434, 390),
  );
  expect(findFreeGround(window, [])).toEqual(box(0, 0, 390, 844));
  // No rectangle with an area is left, so the whole view is the answer.
  expect(findFreeGround(window, [box(0, 0, 390, 844)])).toEqual(box(0, 0, 390, 844));
});
