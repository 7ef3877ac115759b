import { removeAccents } from '../../core/texts';
import type { Attributes } from '../../registries/attributes';
import { firstNonEmptyProperty } from '../reportParts/reportProperty';

/** What the attributes of a clearing say of its class and of the satellite that saw it. */

export type ProdesCategory = 'desmatamento' | 'residuo' | 'queimada' | 'reservatorio' | 'outro';

export const prodesCategoryLabels: Record<ProdesCategory, string> = {
  desmatamento: 'Desmatamento (corte raso)',
  residuo: 'Resíduo (desmatamento tardio)',
  queimada: 'Cicatriz de queimada',
  reservatorio: 'Reservatório / corpo d’água',
  outro: 'Outras classes',
};

export const prodesCategoryColors: Record<ProdesCategory, string> = {
  desmatamento: '#DC2626',
  residuo: '#EA580C',
  queimada: '#B45309',
  reservatorio: '#2563EB',
  outro: '#64748B',
};

/** Only these count as deforestation. */
export function isSuppressionCategory(category: ProdesCategory): boolean {
  return category === 'desmatamento' || category === 'residuo';
}

const unknownClass = 'NÃO INFORMADA';

export function readProdesClass(properties: Attributes): string {
  const text = firstNonEmptyProperty(properties, ['Classe', 'main_class', 'class_name', 'classname']);
  return text.toUpperCase() || unknownClass;
}

/**
 * The first pattern that fits counts: a class of residue may have "desmatamento" in its name as well. INPE calls what was
 * cleared in 2019 "d2019", and what was only mapped then "r2019".
 */
const categoryPatterns: readonly [RegExp, ProdesCategory][] = [
  [/^D\d{4}$/, 'desmatamento'],
  [/^R\d{4}$|RESIDU/, 'residuo'],
  [/RESERVATOR|HIDROGRAF|CORPO/, 'reservatorio'],
  [/QUEIMAD|CICATRIZ|FOGO/, 'queimada'],
  [/DESMAT/, 'desmatamento'],
];

export function prodesCategory(className: string): ProdesCategory {
  // On a map of deforestation a polygon without a class is deforestation.
  if (className === unknownClass) return 'desmatamento';
  const text = removeAccents(className).toUpperCase();
  return categoryPatterns.find(([pattern]) => pattern.test(text))?.[1] ?? 'outro';
}

const satellitePatterns: readonly [RegExp, (model?: string) => string][] = [
  [/LANDSAT[ -]?0?(\d)/, (model) => `Landsat ${model}`],
  // "CBERS 4A" is another satellite than "CBERS 4 AWFI", which names the camera as well.
  [/CBERS(?:[ -]?0?(\d(?:[A-Z]\b)?))?/, (model) => (model ? `CBERS-${model}` : 'CBERS')],
  [/RESOURCESAT(?:[ -]?(\d))?/, (model) => (model ? `Resourcesat-${model}` : 'Resourcesat')],
  [/SENTINEL(?:[ -]?(\d))?/, (model) => (model ? `Sentinel-${model}` : 'Sentinel')],
  [/ALOS(?:[ -]?(\d))?/, (model) => (model ? `ALOS-${model}` : 'ALOS')],
  [/RAPIDEYE/, () => 'RapidEye'],
];

/** The satellite's name in one spelling, however the source writes it; empty for none. */
export function normalizeSatelliteName(text: string): string {
  const trimmed = text.trim();
  if (!trimmed || trimmed === '—' || trimmed === '-') return '';
  const words = trimmed.toUpperCase().replace(/[\s_]+/g, ' ');
  for (const [pattern, name] of satellitePatterns) {
    const match = pattern.exec(words);
    if (match) return name(match[1]);
  }
  return trimmed.charAt(0).toUpperCase() + trimmed.slice(1).toLowerCase();
}
