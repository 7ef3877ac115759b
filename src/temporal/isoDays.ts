import { formatDay, toIsoDay } from '../core/formatDate';
import { missingMark } from '../core/formatText';

/** Days as YYYY-MM-DD. */

/**
 * Reads a day as services write it: 2024-12-31, 2024/12/31, 20241231, 31/12/2024 or milliseconds, the day also with a
 * time behind it; empty for anything else.
 */
export function readIsoDay(text: string): string {
  if (/^\d{12,13}$/.test(text)) return toIsoDay(Number(text));
  const yearFirst = /^(\d{4})[-/]?(\d\d)[-/]?(\d\d)(?!\d)/.exec(text);
  if (yearFirst) return yearFirst.slice(1).join('-');
  const dayFirst = /^(\d\d)\/(\d\d)\/(\d{4})/.exec(text);
  return dayFirst ? dayFirst.slice(1).reverse().join('-') : '';
}

/** The same calendar day; 29 February becomes 1 March. */
export function oneYearBefore(isoDay: string): string {
  const [year, month, day] = [isoDay.slice(0, 4), isoDay.slice(5, 7), isoDay.slice(8, 10)];
  return toIsoDay(Date.UTC(Number(year) - 1, Number(month) - 1, Number(day)));
}

/** Day, month and year, or the mark for a missing text. */
export const formatIsoDay = (isoDay: string | null): string => (isoDay ? formatDay(isoDay) : missingMark);
