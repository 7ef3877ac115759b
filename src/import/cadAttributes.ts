import type { CadInsert, CadPoint } from './cadRecords';
import { parseLocaleNumber } from './parseLocaleNumber';

export interface CadAttribute {
  tag: string;
  value: string;
}

const vertexNameTags = new Set([
  'PONTO',
  'PT',
  'VERTICE',
  'VERT',
  'NOME',
  'NUMERO',
  'NUM',
  'COD',
  'P',
  'M',
  'V',
]);

const elevationTags = new Set(['COTA', 'ELEV', 'ELEVACAO', 'ALT', 'ALTITUDE', 'Z', 'H']);

/** A survey marker: its vertex name and height as the block's attributes tell them. */
export function readCadAttributes(point: CadPoint, attributes: readonly CadAttribute[]): CadInsert {
  const filled = attributes
    .map(({ tag, value }) => ({ tag: tag.trim().toUpperCase(), value: decodeCadText(value).trim() }))
    .filter(({ value }) => value !== '');
  const names = filled.filter(({ value }) => isPlausibleVertexName(value));
  const name = names.find(({ tag }) => vertexNameTags.has(tag)) ?? names[0];
  const elevation = filled.find(({ tag }) => elevationTags.has(tag));
  const z = (elevation && parseCadDecimal(elevation.value)) ?? point.z;
  return { x: point.x, y: point.y, z, name: name?.value };
}

/** A number with decimal comma or point; none when the text is no number. */
export function parseCadDecimal(text: string): number | undefined {
  const number = parseLocaleNumber(text);
  return Number.isNaN(number) ? undefined : number;
}

const cadSigns: Record<string, string> = { '%': '%', d: '°', p: '±', c: '⌀' };

/** A text as it is drawn: "%%uLOTE 1%%u" is underlined, and "\\U+00C1" is one letter. */
export function decodeCadText(text: string): string {
  return text
    .replace(/\\U\+([0-9a-f]{4})/gi, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16)))
    .replace(/%%(\d{3}|[%a-z])/gi, (_, code: string) =>
      /\d/.test(code) ? String.fromCharCode(Number(code)) : (cadSigns[code.toLowerCase()] ?? ''),
    );
}

/** The words of a multi-line text on one line, without formatting codes. */
export function cleanMtext(text: string): string {
  return decodeCadText(text)
    .replace(/\\[P~]/g, ' ')
    .replace(/\\[a-z][^;{}\\]*;/gi, '')
    .replace(/[{}]/g, '')
    .trim();
}

/** Tells names such as "M-01", "V7" or "123" from heights, distances, angles and remarks. */
export function isPlausibleVertexName(text: string): boolean {
  if (text === '' || text.length > 24) return false;
  if (/[=²º°'"]/.test(text)) return false;
  if (/^-?\d+[.,]\d/.test(text) || /^\d{4,}$/.test(text)) return false;
  if (/\d\s*(?:m2?|ha|km)$/i.test(text)) return false;
  return /\d/.test(text) || /^[a-z]{1,3}$/i.test(text);
}
