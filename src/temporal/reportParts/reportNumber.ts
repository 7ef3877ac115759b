import { cyrb128Hex } from '../../core/hashText';

/** The day where the device is, as YYMMDD. */
export function dateCodeOf(date: Date): string {
  return [date.getFullYear() % 100, date.getMonth() + 1, date.getDate()]
    .map((part) => String(part).padStart(2, '0'))
    .join('');
}

/** Two reports with one number would let one be handed in for the other: it follows from all that is printed. */
export function numberReport(dateCode: string, content: string): string {
  return `VL-${dateCode}-${cyrb128Hex(content).slice(0, 8).toUpperCase()}`;
}
