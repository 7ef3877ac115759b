import type { PublicFeature } from '../../core/earth/publicFeature';
import { formatFeatureArea } from '../../core/format/formatHectares';
import { missingMark } from '../../core/format/formatText';
import { type Attributes, findText, formatStatedNumber, nameInLowerCase } from '../attributes';
import { codeAttributeKeys } from '../datasets/datasets';
import { findPublicLayer } from '../publicLayers';

/** What a map or a card calls it: its own name, else where it comes from. */
export function titleOfFeature(feature: PublicFeature): string {
  return nameOfFeature(feature) ?? feature.sourceLabel;
}

/** Attributes that name an area of a file, in the order in which they are believed. */
const nameAttributes = [
  'nome_imovel',
  'nome_imove',
  'nome_area',
  'nome_proje',
  'nome_lote',
  'nome',
  'name',
  'lote',
  'talhao',
  'denominacao',
  'label',
];

/** Its own name, as its registry or file writes it; none when it has none. */
function nameOfFeature({
  sourceId,
  properties,
  sanitizedProperties: shown,
}: Pick<PublicFeature, 'sourceId' | 'properties' | 'sanitizedProperties'>): string | undefined {
  const layer = findPublicLayer(sourceId);
  for (const { attribute, after } of layer?.namedBy ?? []) {
    // A card that a search opened has the labels in place of the names.
    const text = readText(shown, attribute) || readText(shown, layer!.attributeLabels[attribute] ?? '');
    if (text) return after ? `${after} ${text}` : text;
  }
  // A file's own attributes are the user's, whatever they are called.
  const known = nameInLowerCase(layer ? shown : { ...properties, ...shown });
  return nameAttributes.map((name) => readText(known, name)).find(Boolean);
}

const readText = (attributes: Attributes, name: string) => {
  const value = attributes[name];
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
};

/** Enough of a long code to tell it from another one. */
export const formatCodeEnd = (code: string) => `código …${code.slice(-6)}`;

/** Something that may tell a feature from others of its title; none where it isn't known. */
type Mark = (feature: PublicFeature) => string | undefined;

/** The plainest first. */
const marks: readonly Mark[] = [
  ({ sourceId, sourceLabel }) => findPublicLayer(sourceId)?.label ?? sourceLabel,
  ({ areaHa }) => (areaHa === undefined ? undefined : formatFeatureArea(areaHa)),
  ...codeAttributeKeys.map(
    (key): Mark =>
      ({ sanitizedProperties: shown }) => {
        const code = findText(shown, [key]);
        return code && formatCodeEnd(code);
      },
  ),
];

/** The feature's title, with what tells it from others that have the same. */
export function titleBeside(feature: PublicFeature, others: readonly PublicFeature[]): string {
  const title = titleOfFeature(feature);
  const namesakes = others.filter((other) => other !== feature && titleOfFeature(other) === title);
  if (namesakes.length === 0) return title;
  const isTelling = (mark: Mark) => namesakes.every((other) => mark(other) !== mark(feature));
  return [title, marks.find(isTelling)?.(feature)].filter(Boolean).join(' · ');
}

/** The attributes that are shown, each under its label; one that has none keeps the registry's name for it. */
export function listAttributes({
  sourceId,
  sanitizedProperties,
}: PublicFeature): { name: string; label: string; value: string }[] {
  const labels = findPublicLayer(sourceId)?.attributeLabels ?? {};
  return Object.entries(sanitizedProperties).map(([name, value]) => {
    const label = labels[name.toLowerCase()] ?? name;
    return { name, label, value: describeValue(value, label) };
  });
}

/** An attribute as plain text, whatever a registry wrote into it. */
function describeValue(value: unknown, label: string): string {
  if (value == null || value === '') return missingMark;
  if (typeof value === 'number' && /\((ha|km²)\)$/.test(label)) return formatStatedNumber(value);
  if (typeof value === 'number') return formatPlainNumber(value);
  if (typeof value === 'boolean') return value ? 'sim' : 'não';
  if (Array.isArray(value)) return value.map((one) => describeValue(one, label)).join(', ');
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

/** All digits that a program wrote on purpose; those that its sums left behind the fifteenth are none of them. */
function formatPlainNumber(value: number): string {
  const written = Number.isInteger(value) ? value : Number(value.toPrecision(15));
  // A year or a code has no groups of thousands.
  return String(written).replace('.', ',');
}
