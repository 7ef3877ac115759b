/*
 * Checks, with the clock held at noon on 10 January 2027, which end `endOfOldFirePeriod` names for
 * answers of different ages.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { endOfOldFirePeriod } from './oldAnswers';

afterEach(() => {
  vi.useRealTimers();
});

test.each([
  ['a moment ago', 0, undefined],
  ['twenty hours ago', 20, '09/01/2027 16:00'],
  ['last week', 24 * 7, '03/01/2027'],
  ['under a clock that ran ahead', -24 * 60, '11/03/2027'],
])('fires counted %s are no answer about the hours since', (_, hours, end) => {
  // Built in local time, like the expected texts: 20 hours before noon is 16:00 the day before.
  const now = new Date(2027, 0, 10, 12);
  vi.useFakeTimers({ toFake: ['Date'], now });
  expect(endOfOldFirePeriod(now.getTime() - hours * 3_600_000)).toBe(end);
});
