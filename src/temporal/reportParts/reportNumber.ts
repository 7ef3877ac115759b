import { cyrb128Hex } from '../../core/cyrb128Hex';

/** The day in the device's own time zone, as YYMMDD. */
export function dateCodeOf(date: Date): string {
  return [date.getFullYear() % 100, date.getMonth() + 1, date.getDate()]
    .map((part) => String(part).padStart(2, '0'))
    .join('');
}

/** A report's number, computed from all that it prints: a changed report can't pass for the original one. */
export function numberReport(dateCode: string, content: string): string {
  return `VL-${dateCode}-${cyrb128Hex(content).slice(0, 8).toUpperCase()}`;
}
