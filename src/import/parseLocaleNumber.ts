import type { RawValue } from './rawPoints';

/** How most collectors write numbers, tried first: lists have tens of thousands of them. */
const plainNumber = /^-?\d+(?:\.\d+)?$/;

/** A number in Brazilian or international notation; NaN when it cannot be read. */
export function parseLocaleNumber(value: RawValue | null): number {
  if (typeof value === 'number') return value;
  if (value && plainNumber.test(value)) return Number(value);
  let text = value?.trim();
  if (!text || text === '-' || text === '—') return Number.NaN;
  // Word processors and statistics programs write the real minus.
  if (text.startsWith('−')) text = `-${text.slice(1)}`;
  const comma = text.lastIndexOf(',');
  const point = text.lastIndexOf('.');
  if (comma > point) text = (point < 0 ? text : text.replaceAll('.', '')).replace(',', '.');
  else if (comma >= 0) text = text.replaceAll(',', '');
  // `Number` also reads words and other bases, which are no measurements.
  if (/[^\d.e+-]/i.test(text)) return Number.NaN;
  const number = Number(text);
  return Number.isFinite(number) ? number : Number.NaN;
}
