import { decodeCadText } from '../core/cadText';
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
  const elevation = filled.find(({ tag }) => elevationTags.has(tag));
  const height = elevation && parseCadDecimal(elevation.value);
  const { x, y, z } = point;
  const named = { x, y, z: height ?? z, name: findMarkerName(filled) };
  return height === undefined ? named : { ...named, hasWrittenHeight: true };
}

/** Given tags in upper case: what is meant as the name, else whatever looks like one and is no height. */
export function findMarkerName(attributes: readonly CadAttribute[]): string | undefined {
  const isName = ({ tag, value }: CadAttribute) =>
    vertexNameTags.has(tag) && (isPlausibleVertexName(value) || isLongNumber(value));
  const mayBeName = ({ tag, value }: CadAttribute) => !elevationTags.has(tag) && isPlausibleVertexName(value);
  return (attributes.find(isName) ?? attributes.find(mayBeName))?.value;
}

/** A number with decimal comma or point; none when the text is no number. */
export function parseCadDecimal(text: string): number | undefined {
  const number = parseLocaleNumber(text);
  return Number.isNaN(number) ? undefined : number;
}

/** "1001" is a point's number under PONTO, and by itself more likely a measure. */
const isLongNumber = (text: string) => /^\d{4,}$/.test(text);

/** Tells names such as "M-01", "V7" or "123" from heights, distances, angles and remarks. */
export function isPlausibleVertexName(text: string): boolean {
  if (text === '' || text.length > 24) return false;
  if (/[=²º°'"]/.test(text)) return false;
  if (/^-?\d+[.,]\d/.test(text) || isLongNumber(text)) return false;
  if (/\d\s*(?:m2?|ha|km)$/i.test(text)) return false;
  return /\d/.test(text) || /^[a-z]{1,3}$/i.test(text);
}
