import { formatDecimal, squareMetresPerHectare } from '../format/format';
import { parseTypedNumber } from '../typedNumber';

const typedArea = /^\s*(\d[\d.,\s]*?)\s*(ha|hectares?|m²|m2)?\.?\s*$/i;

/** An area that the deed declares, as the user typed it. */
interface DeclaredArea {
  squareMetres: number;
  /** In pt-BR form, with its unit. */
  text: string;
}

/**
 * Deeds give hectares or square metres, and "400.000" can mean 400 or 400 thousand. Where the user's text leaves it
 * open, the reading that is nearest to the measured area counts. Undefined for what is no number.
 */
export function readDeclaredArea(typed: string, measuredM2: number): DeclaredArea | undefined {
  const [, written, typedUnit] = typedArea.exec(typed) ?? [];
  const number = parseTypedNumber(written ?? '');
  if (!written || Number.isNaN(number)) return undefined;
  const readings = [{ number, decimals: countDecimals(written) }];
  if (/^\d{1,3}[.,]\d{3}$/.test(written)) readings.push({ number: Math.round(1000 * number), decimals: 0 });
  const distance = ({ squareMetres }: DeclaredArea) => Math.abs(Math.log(squareMetres / measuredM2));
  return (typedUnit ? [typedUnit] : ['m²', 'ha'])
    .flatMap((unit) =>
      readings.map((reading) => ({
        squareMetres: reading.number * (/^h/i.test(unit) ? squareMetresPerHectare : 1),
        text: `${formatDecimal(reading.number, reading.decimals)} ${unit}`,
      })),
    )
    .reduce((nearest, area) => (distance(area) < distance(nearest) ? area : nearest));
}

/** The digits behind the last mark, unless it stands there twice and groups thousands. */
function countDecimals(written: string): number {
  const [, mark, digits] = /([.,])(\d+)$/.exec(written) ?? [];
  return mark && digits && written.split(mark).length === 2 ? digits.length : 0;
}

/** How every document prints the declared area; what is no number stays as typed. */
export function formatDeclaredArea(typed: string, measuredM2: number): string {
  return readDeclaredArea(typed, measuredM2)?.text ?? typed.trim();
}
