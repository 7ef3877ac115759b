/*
 * Checks that the latest year is read from the clock at each call, not once when the module loads.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { isValidSurveyYear, latestSurveyYear } from './surveyModel';

test('a program that stays open over New Year reviews the new year', () => {
  const nextYear = latestSurveyYear() + 1;
  expect(isValidSurveyYear(nextYear)).toBe(false);
  vi.setSystemTime(new Date(nextYear, 0, 1));
  onTestFinished(() => void vi.useRealTimers());
  expect(isValidSurveyYear(nextYear)).toBe(true);
});
