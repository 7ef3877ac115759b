import { cyrb128Hex } from '../../core/cyrb128Hex';
import { formatFileDay } from '../../core/fileNames';

/** The day in the device's own time zone, as YYMMDD. */
export const dateCodeOf = (date: Date): string => formatFileDay(date).slice(2).replaceAll('-', '');

/** A report's number, computed from all that it prints: a changed report can't pass for the original one. */
export function numberReport(dateCode: string, content: string): string {
  return `VL-${dateCode}-${cyrb128Hex(content).slice(0, 8).toUpperCase()}`;
}
