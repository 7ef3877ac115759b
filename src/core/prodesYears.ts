import { computeColorLuma, darkenColor, rgbToHex } from './hexColor';

/** The years of INPE's yearly deforestation map and their colours. */

/** From 1988 on. Neighbouring years differ in brightness, so that they can be told apart on a map. */
const yearColors = [
  ['#475569', '#94a3b8', '#2563eb', '#38bdf8', '#4f46e5', '#22d3ee', '#7c3aed', '#93c5fd'],
  ['#0891b2', '#c4b5fd', '#1d4ed8', '#67e8f9', '#059669', '#5eead4', '#16a34a', '#86efac'],
  ['#0d9488', '#6ee7b7', '#65a30d', '#4ade80', '#4d7c0f', '#a3e635', '#ca8a04', '#fde047'],
  ['#d97706', '#fcd34d', '#b45309', '#fbbf24', '#ea580c', '#fdba74', '#a16207', '#fb923c'],
  ['#b91c1c', '#fca5a5', '#be123c', '#fb7185', '#dc2626', '#f9a8d4', '#a21caf', '#f472b6'],
  ['#db2777', '#e879f9', '#86198f', '#d8b4fe', '#7e22ce', '#f0abfc', '#6b21a8', '#e9d5ff'],
].flat();
const firstColoredYear = 1988;
const missingYearColor = '#94a3b8';

export function prodesYearColor(year: number | null | undefined): string {
  if (year == null || !Number.isFinite(year)) return missingYearColor;
  const rounded = Math.round(year);
  return yearColors[rounded - firstColoredYear] ?? spreadColor(rounded);
}

/** A turn of the golden angle for each year keeps neighbours apart. */
function spreadColor(year: number): string {
  const hue = (((year * 137.508) % 360) + 360) % 360;
  const [saturation, lightness] = [0.68, 0.46];
  const reach = saturation * Math.min(lightness, 1 - lightness);
  const channel = (offset: number) => {
    const k = (offset + hue / 30) % 12;
    return 255 * (lightness - reach * Math.max(-1, Math.min(k - 3, 9 - k, 1)));
  };
  return rgbToHex([channel(0), channel(8), channel(4)]);
}

/** The year's colour, darkened where it is too light for an outline. */
export function prodesYearStrokeColor(year: number | null | undefined): string {
  const color = prodesYearColor(year);
  return computeColorLuma(color) > 0.6 ? darkenColor(color, 0.3) : color;
}

const yearKeys = ['Ano do desmatamento', 'year', 'ano', 'Ano', 'ANO', 'year_'];
const dateKeys = ['Data da imagem', 'image_date', 'view_date'];
const isPlausible = (year: number) => year > 1900 && year < 2200;

/** The year of a deforestation polygon, from whichever attribute its source has. */
export function readProdesYear(properties: Record<string, unknown> | null | undefined): number | null {
  if (!properties) return null;
  for (const key of yearKeys) {
    const value = properties[key];
    if (value == null) continue;
    const year = typeof value === 'number' ? value : Number.parseInt(String(value).trim(), 10);
    if (isPlausible(year)) return year;
  }
  const date = dateKeys.map((key) => properties[key]).find((value) => value != null);
  const year = Number(/\d{4}/.exec(String(date ?? ''))?.[0]);
  return isPlausible(year) ? year : null;
}

/** The forest code judges what was cleared up to 22 July 2008 by other rules; the map's year 2008 ends before. */
const lastConsolidatedYear = 2008;

export function isPostCutoffYear(year: number): boolean {
  return year > lastConsolidatedYear;
}

interface ProdesYearLegendEntry {
  year: number;
  color: string;
  consolidated: boolean;
}

/** Newest first. */
export function buildProdesYearLegend(years: Iterable<number>): ProdesYearLegendEntry[] {
  return [...new Set(years)]
    .sort((a, b) => b - a)
    .map((year) => ({ year, color: prodesYearColor(year), consolidated: !isPostCutoffYear(year) }));
}
