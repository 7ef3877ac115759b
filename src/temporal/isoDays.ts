import { toIsoDay } from '../core/formatDate';

/** Days as YYYY-MM-DD. */

/** Reads a day as services write it: 2024-12-31, 31/12/2024, 20241231 or milliseconds; empty for anything else. */
export function readIsoDay(text: string): string {
  if (/^\d{12,13}$/.test(text)) return toIsoDay(Number(text));
  return text
    .replace(/^(\d\d)\/(\d\d)\/(\d{4})/, '$3-$2-$1')
    .replace(/^(\d{4})(\d\d)(\d\d)$/, '$1-$2-$3')
    .replace(/^(\d{4}-\d\d-\d\d)?.*$/, '$1');
}

/** The same calendar day; 29 February becomes 1 March. */
export function oneYearBefore(isoDay: string): string {
  const [year, month, day] = [isoDay.slice(0, 4), isoDay.slice(5, 7), isoDay.slice(8, 10)];
  return toIsoDay(Date.UTC(Number(year) - 1, Number(month) - 1, Number(day)));
}
