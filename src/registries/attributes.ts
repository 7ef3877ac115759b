import { parseTypedNumber } from '../core/typedNumber';

/** What a registry or a file says of a feature, under the names that it uses itself. */
export type Attributes = Record<string, unknown>;

/** The first of these attributes that has a text, on one line: registries keep the line breaks that somebody typed. */
export function findText(attributes: Attributes, names: readonly string[]): string | undefined {
  const read = (name: string) =>
    String(attributes[name] ?? '')
      .replace(/\s+/g, ' ')
      .trim();
  return names.map(read).find(Boolean);
}

/** None for what isn't text, or blank. */
export const trimmedTextOrNone = (value: unknown): string | undefined =>
  (typeof value === 'string' && value.trim()) || undefined;

/** Shapefiles write the names of their attributes in capitals as often as not. */
export function nameInLowerCase(attributes: Attributes): Attributes {
  return Object.fromEntries(Object.entries(attributes).map(([name, value]) => [name.toLowerCase(), value]));
}

const statedNumber = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 4 });

/** A registry's number with the decimals that it has, four at most. */
export const formatStatedNumber = (value: number): string => statedNumber.format(value);

/** Hectares as a source declares them, above 0. Brazilian tables write them with a comma: 12,5 ha are not 12. */
export function readStatedHectares(value: unknown): number | undefined {
  const area = parseTypedNumber(String(value ?? ''));
  return Number.isFinite(area) && area > 0 ? area : undefined;
}
