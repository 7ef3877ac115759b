import { removeAccents } from '../../../core/texts';
import { readIsoDay } from '../../isoDays';
import { isValidSurveyYear, type TemporalClass } from '../record/surveyModel';

/** Reads year and class of an imported polygon from its attributes, its name and the folders that it lies in. */

/** What a polygon gets whose file says nothing of it. */
export interface ImportDefaults {
  year: number;
  classe: TemporalClass;
}

type Attributes = readonly (readonly [name: string, value: unknown])[];

const yearKeys = [
  'ano',
  'year',
  'ano desmat',
  'ano desmatamento',
  'ano do desmatamento',
  'anodetec',
  'ano detec',
  'ano deteccao',
];
/**
 * Dates of the picture that shows the change, which can be one of the next year. That of the picture before it would give
 * a wrong year.
 */
const dateKeys = [
  'dtimgdep',
  'datadetec',
  'data deteccao',
  'data da imagem',
  'image date',
  'view date',
  'data',
  'date',
];
const classKeys = ['classe', 'class', 'class name', 'classname', 'tipo', 'categoria'];
export const nameKeys = ['name', 'nome', 'label', 'descricao', 'description'];

/** The words without accents and capitals, however they are parted: "ANO_DO_DESMATAMENTO" is "ano do desmatamento". */
export const normalizeAttributeName = (text: string) =>
  removeAccents(text)
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();

/** What the attributes with these names say, in their own order; blank ones say nothing. */
export function listValues(attributes: Attributes, names: readonly string[]): string[] {
  return attributes
    .filter(([name]) => names.includes(normalizeAttributeName(name)))
    .map(([, value]) => String(value ?? '').trim())
    .filter(Boolean);
}

const yearsInText = (text = '') => (text.match(/\b(?:19|20)\d{2}\b/g) ?? []).map(Number);

/** The classes of INPE: "d2019" is deforestation mapped in that year, "r2019" is deforestation mapped late. */
const inpeClass = /^[dr](\d{4})$/;

export interface FeatureDescription extends ImportDefaults {
  label: string | undefined;
  /** Whether the file says it; else it is the default. */
  hasOwn: Record<keyof ImportDefaults, boolean>;
}

/**
 * Year, class and label of a feature: from its attributes, else its name, else the folders around it, nearest first. Only
 * then the date of a picture tells the year.
 */
export function describeFeature(
  attributes: Attributes,
  name: string | undefined,
  defaults: ImportDefaults,
  folders: readonly string[] = [],
): FeatureDescription {
  const ownClasses = listValues(attributes, classKeys);
  const years = [
    ...listValues(attributes, yearKeys).map((text) => Number.parseInt(text, 10)),
    ...ownClasses.map((text) => Number(inpeClass.exec(normalizeAttributeName(text))?.[1])),
    yearsInText(name)[0],
    ...folders.map(yearOfFolder),
    ...listValues(attributes, dateKeys).map((text) => Number(readIsoDay(text).slice(0, 4))),
  ];
  const year = years.find(isValidSurveyYear);
  // A feature with a class that isn't known here keeps the default one, whatever words its name contains.
  const classe = (ownClasses.length > 0 ? ownClasses : [name, ...folders]).map(classFromText).find(Boolean);
  return {
    year: year ?? defaults.year,
    classe: classe ?? defaults.classe,
    label: name,
    hasOwn: { year: year !== undefined, classe: classe !== undefined },
  };
}

/** The year in a folder's name. "2008 a 2026" names no single year, and "Perícia 2026.kml" is the name of the file. */
function yearOfFolder(name: string): number | undefined {
  const years = new Set(/\.km[lz]$/i.test(name) ? [] : yearsInText(name));
  return years.size === 1 ? [...years][0] : undefined;
}

/** The first pattern that fits counts. */
const classPatterns: readonly [RegExp, TemporalClass][] = [
  [inpeClass, 'corte_raso'],
  [/\bexploracao seletiva\b/, 'exploracao_seletiva'],
  [/degrad/, 'degradacao'],
  [/\b(?:corte raso|desmatamento)\b/, 'corte_raso'],
];

function classFromText(text = ''): TemporalClass | undefined {
  const words = normalizeAttributeName(text);
  return classPatterns.find(([pattern]) => pattern.test(words))?.[1];
}
