import { formatDay } from '../../core/dates';
import { formatFileDay } from '../../core/format/fileNames';
import { cyrb128Hex } from '../../core/hashText';
import { readIsoDay } from '../isoDays';

/** The day of a date or of an instant as YYYY-MM-DD, in the device's own time zone; undefined for any other text. */
export function localDayOf(text: string): string | undefined {
  if (text && readIsoDay(text) === text) return text;
  // `Date` makes a date out of almost any text with a number: only real instants are given to it.
  if (!/^\d{4}-\d{2}-\d{2}T/.test(text)) return undefined;
  const instant = new Date(text);
  return Number.isNaN(instant.getTime()) ? undefined : formatFileDay(instant);
}

/** Writes a day or an instant as DD/MM/YYYY, in the device's own time zone. Any other text stays as it is. */
export function formatReportDate(text: string | undefined): string {
  const given = text?.trim();
  if (!given) return 'não informada';
  const day = localDayOf(given);
  return day === undefined ? given : formatDay(day);
}

/** The day in the device's own time zone, as YYMMDD. */
export const dateCodeOf = (date: Date): string => formatFileDay(date).slice(2).replaceAll('-', '');

/** A report's number, computed from all that it prints: a changed report can't pass for the original one. */
export function numberReport(dateCode: string, content: string): string {
  return `VL-${dateCode}-${cyrb128Hex(content).slice(0, 8).toUpperCase()}`;
}
