import { expect, test } from 'vitest';
import type { AppStep } from '../project/records';
import { wizardBackTarget } from './steps';

test.each<[AppStep, AppStep, AppStep]>([
  ['result', 'points-list', 'points-list'],
  ['result', 'result', 'result'],
  ['result', 'export', 'result'],
  ['import', 'points-list', 'import'],
  ['diagnosis', 'result', 'diagnosis'],
])('on %s, a tap on %s leads to %s', (current, target, expected) => {
  expect(wizardBackTarget(current, target)).toBe(expected);
});
