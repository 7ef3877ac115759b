import { formatDay, toIsoDay } from '../core/dates';
import { missingMark } from '../core/format/formatText';

/** Days as YYYY-MM-DD. */

const dayForms = [
  /^(?<year>\d{4})(?<month>\d\d)(?<day>\d\d)(?!\d)/,
  /^(?<year>\d{4})[-/](?<month>\d\d?)[-/](?<day>\d\d?)(?!\d)/,
  /^(?<day>\d\d?)[-/](?<month>\d\d?)[-/](?<year>\d{4})(?!\d)/,
];

/**
 * Reads a day as services and tables write it: 2024-12-31, 20241231, 31/12/2024, 5/8/2024 or milliseconds, the day also
 * with a time behind it; empty for anything else, and for a day that no calendar has.
 */
export function readIsoDay(text: string): string {
  if (/^\d{12,13}$/.test(text)) return toIsoDay(Number(text));
  const parts = dayForms.map((form) => form.exec(text)?.groups).find(Boolean);
  const { year = '', month = '', day = '' } = parts ?? {};
  const isoDay = [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-');
  return toIsoDay(Date.UTC(Number(year), Number(month) - 1, Number(day))) === isoDay ? isoDay : '';
}

/** The same calendar day; 29 February becomes 1 March. */
export function oneYearBefore(isoDay: string): string {
  const [year, month, day] = [isoDay.slice(0, 4), isoDay.slice(5, 7), isoDay.slice(8, 10)];
  return toIsoDay(Date.UTC(Number(year) - 1, Number(month) - 1, Number(day)));
}

/** Day, month and year, or the mark for a missing text. */
export const formatIsoDay = (isoDay: string | null): string => (isoDay ? formatDay(isoDay) : missingMark);

/** Sorts by the letters' codes: for ISO dates and ids, not for words that somebody reads. */
export const compareTexts = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);
