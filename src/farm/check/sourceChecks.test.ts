/*
 * Holds isNewClearing to a fixed clock, asking each row twice: with no known ids, then with the
 * alert's own id known.
 */
import { expect, test } from 'vitest';
import { isNewClearing } from './sourceChecks';

const now = Date.parse('2027-01-10T12:00:00Z');
const lastWeek = now - 7 * 86_400_000;
/**
 * Heard this long ago, the limit moves back from 30 days before now to 1 February, so a clearing
 * of 1 March still counts.
 */
const lastSummer = Date.parse('2026-02-01');

test.each([
  ['published last week, heard for the first time', '2027-01-03', undefined, true],
  ['published a year ago, heard for the first time', '2026-01-10', undefined, false],
  ['undated, heard for the first time', null, undefined, false],
  ['published last week', '2027-01-03', lastWeek, true],
  ['published long ago, and sent only now', '2026-01-10', lastWeek, false],
  ['published since the service was last heard, long ago', '2026-03-01', lastSummer, true],
  ['undated', null, lastWeek, true],
])('a clearing that is %s', (_, data, deterVistoEm, isNew) => {
  expect(isNewClearing({ id: '7', data }, { deterVistoEm }, now)).toBe(isNew);
  const known = { deterVistoEm, deterAlertIds: ['7'] };
  // A known id only silences an alert once deterVistoEm is set; before that the date alone
  // decides.
  expect(isNewClearing({ id: '7', data }, known, now)).toBe(isNew && deterVistoEm === undefined);
});
