/** Thousands in groups of three, with a decimal mark of the other kind or with the group mark repeated. */
const groupedNumber = /^[+-]?\d{1,3}(?:(?:\.\d{3})+,\d+|(?:,\d{3})+\.\d+|(?:\.\d{3}){2,}|(?:,\d{3}){2,})$/;

export function parseGroupedNumber(text: string): number | undefined {
  if (!groupedNumber.test(text)) return undefined;
  const hasBothMarks = text.includes('.') && text.includes(',');
  const decimalAt = hasBothMarks ? Math.max(text.lastIndexOf('.'), text.lastIndexOf(',')) : text.length;
  return Number(`${text.slice(0, decimalAt).replace(/[.,]/g, '')}.${text.slice(decimalAt + 1)}`);
}

/**
 * The number at the start of a typed text; NaN when there is none. One mark is the decimal mark, comma or
 * point; thousands may be grouped by marks or blanks, and a text that groups them wrongly is no number.
 */
export function parseTypedNumber(text: string): number {
  const joined = text
    .trim()
    .replace(/^[+-]?\d{1,3}(?:\s\d{3})+(?!\d)/, (groups) => groups.replace(/\s/g, ''));
  const written = /^[+-]?[\d.,]*\d/.exec(joined)?.[0] ?? '';
  const grouped = parseGroupedNumber(written);
  if (grouped !== undefined) return grouped;
  if (/[.,].*[.,]/.test(written)) return Number.NaN;
  return Number.parseFloat(joined.replace(',', '.'));
}
