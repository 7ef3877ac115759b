/*
 * Holds the table of steps against the folder of screens, then checks where a tap in the header, a
 * filled-in project and a saved step lead.
 */
import { readdirSync } from 'node:fs';
import { expect, test } from 'vitest';
import { type AppStep, steps, stepToReopen, stepWithinReach, wizardTarget } from './steps';

test('every step has its screen', () => {
  // Screens are loaded by a path made from the step's name, so a row without its file would fail
  // only once a user goes there.
  const files = readdirSync(new URL('./screens', import.meta.url)).filter((name) => !name.includes('.test.'));
  expect(files.sort()).toEqual(
    Object.keys(steps)
      .map((step) => `${step}.tsx`)
      .sort(),
  );
});

test.each<[AppStep, AppStep, AppStep]>([
  ['result', 'points-list', 'points-list'],
  ['result', 'result', 'result'],
  ['result', 'export', 'result'],
  ['import', 'points-list', 'import'],
  ['diagnosis', 'result', 'diagnosis'],
])('on %s, a tap on %s leads to %s', (current, target, expected) => {
  // With no third argument the current step is also the furthest. "diagnosis" isn't in the wizard,
  // so its position is -1 and no target is within reach.
  expect(wizardTarget(current, target)).toBe(expected);
});

test('the header leads forward again as far as the user has been', () => {
  expect(wizardTarget('points-list', 'result', 'result')).toBe('result');
  expect(wizardTarget('points-list', 'export', 'result')).toBe('points-list');
});

test('a project that is filled in leads on to its result, also after a reload', () => {
  expect(stepWithinReach(2, true)).toBe('points-list');
  expect(stepWithinReach(3, false)).toBe('property-info');
  expect(stepWithinReach(3, true)).toBe('result');
});

test.each<[string, number, AppStep]>([
  ['result', 3, 'result'],
  ['result', 2, 'points-list'],
  ['export', 2, 'points-list'],
  ['confrontantes', 2, 'points-list'],
  ['photo-report', 2, 'photo-report'],
  ['gnss-quality', 0, 'gnss-quality'],
  ['a step of a newer version', 4, 'result'],
  ['a step of a newer version', 2, 'points-list'],
  ['login', 4, 'result'],
])('a project left on %s with %i vertices reopens on %s', (saved, vertexCount, expected) => {
  // A name that isn't a project step, be it unknown or "login", becomes "result" first; with fewer
  // than three vertices that in turn becomes "points-list".
  expect(stepToReopen(saved, vertexCount)).toBe(expected);
});
