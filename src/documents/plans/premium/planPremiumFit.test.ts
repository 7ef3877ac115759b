import { expect, it } from 'vitest';
import { choosePrintedScale } from './planPremiumFit';

it.each([
  [12, 100],
  [100, 100],
  [1012, 1000],
  [1030, 1050],
  // Up to a tenth larger than what fits goes into the drawing's margin.
  [164, 150],
  [170, 200],
  [6432.1, 6450],
])('prints a drawing that fits at 1:%d at 1:%d', (fitting, printed) => {
  expect(choosePrintedScale(fitting)).toBe(printed);
});
