import { parseLocaleNumber } from '../parseLocaleNumber';
import { aboveAnyHeight, largestEasting, type RawPoint, type RawValue } from '../rawPoints';

/** Blanks between thousands and a unit behind: "512 345,678 m" as some spreadsheets show it. */
const hasBlanksOrUnit = /\d[\sm]/;
const plainMetres = (text: string) => text.replace(/(?<=\d)\s(?=\d{3})/g, '').replace(/\s*m$/, '');

type Separator = '.' | ',';

const grouped: Record<Separator, RegExp> = {
  '.': /^\s*[1-9]\d{0,2}(?:\.\d{3})+(?!\d)/,
  ',': /^\s*[1-9]\d{0,2}(?:,\d{3})+(?!\d)/,
};

/** Only a northing has two such marks; and beside a decimal comma a point can only stand between thousands. */
function findSeparator(northing: string): Separator | undefined {
  const [, twice] = /^\s*\d{1,2}([.,])\d{3}\1\d{3}(?!\d)/.exec(northing) ?? [];
  if (twice) return twice as Separator;
  return /^\s*\d+,\d+\s*$/.test(northing) ? '.' : undefined;
}

/** Spreadsheets group thousands: beside "7.456.123" the easting "512.345" is none of 512 m. */
export function ungroupThousands(row: RawPoint): RawPoint {
  const { e, n, h, ellipsoidalH } = row;
  if (typeof n !== 'string') return row;
  const separator = findSeparator(n);
  const isPlain = (value: RawValue) =>
    typeof value !== 'string' || !(hasBlanksOrUnit.test(value) || (separator && value.includes(separator)));
  if ([e, n, h, ellipsoidalH].every(isPlain)) return row;
  /** A number that would reach the limit has decimals: no height is 812345 m. */
  const ungroup = (value: RawValue, limit: number) => {
    if (typeof value !== 'string') return value;
    const text = plainMetres(value);
    if (!separator || !grouped[separator].test(text)) return text;
    const whole = text.replaceAll(separator, '');
    return parseLocaleNumber(whole) < limit ? whole : text;
  };
  return {
    ...row,
    e: ungroup(e, largestEasting),
    n: ungroup(n, Number.POSITIVE_INFINITY),
    h: ungroup(h, aboveAnyHeight),
    ellipsoidalH: ungroup(ellipsoidalH, aboveAnyHeight),
  };
}
