import { decodeCadText } from '../../core/drawing/cadText';
import { mayNameSystem } from '../../core/systems/namedSystem';
import { removeAccents } from '../../core/texts';
import { parseLocaleNumber } from '../rawPoints';
import type { CadInsert, CadPart, CadPoint } from './cadRecords';
import { isLongNumber, isPlausibleVertexName } from './plausibleNames';

export interface CadAttribute {
  tag: string;
  value: string;
  /** It lies on a layer that is frozen or off. */
  isHidden?: boolean;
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

export const normalizeTag = (tag: string) => removeAccents(tag).trim().toUpperCase();

/** What a text on a sheet of paper, or an attribute of a title block, tells of the drawing. */
export const readRemark = (text: string): CadPart => (mayNameSystem(text) ? { remarks: [text] } : {});

/** A block with its attributes, and once more with those that its drawing hides. */
export function readMarker(point: CadPoint, attributes: readonly CadAttribute[]): CadPart {
  const shown = attributes.filter(({ isHidden }) => !isHidden);
  const marker = readCadAttributes(point, shown);
  const remarks = readRemark(shown.map(({ tag, value }) => `${tag}: ${decodeCadText(value)}`).join('; '));
  if (shown.length === attributes.length) return { inserts: [marker], ...remarks };
  return { inserts: [marker, { ...readCadAttributes(point, attributes), isHidden: true }], ...remarks };
}

/** A survey marker: its vertex name and height as the block's attributes tell them. */
export function readCadAttributes(point: CadPoint, attributes: readonly CadAttribute[]): CadInsert {
  const filled = attributes
    .map(({ tag, value }) => ({ tag: normalizeTag(tag), value: decodeCadText(value).trim() }))
    .filter(({ value }) => value !== '');
  const elevation = filled.find(({ tag }) => elevationTags.has(tag));
  const height = elevation && parseCadDecimal(elevation.value.replace(/m$/i, ''));
  const { x, y, z } = point;
  const named = { x, y, z: height ?? z, name: findMarkerName(filled) };
  return height === undefined ? named : { ...named, hasWrittenHeight: true };
}

/** Given normalised tags: what is meant as the name, else whatever looks like one and is no height. */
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
