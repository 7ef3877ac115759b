/*
 * Cuts alerts to a property and sums up what lies within it. `summarizeDeter` clips each alert,
 * drops those with too little area inside, and derives rows, dates, sums and map shapes from the
 * rest. The category is already set on each alert when it arrives and is the key to labels,
 * colours and sums. The rows are sorted once, newest first, and both the dates and the printed
 * list rely on that order.
 */
import type { FeatureGeometry, LonLatRing } from '../../core/earth/publicFeature';
import { buildClipIndex, clipToIndex, piecesToLonLatRings } from '../../core/geometry/pieces';
import { polygonRings } from '../../core/geometry/polygonRings';
import { squareMetresToHectares } from '../../core/geometry/trapezoids';
import { groupBy } from '../../core/lists';
import { compareTexts, oneYearBefore } from '../isoDays';
import { listTypeRows, type TypeAreaRow } from '../reportParts/areaRows';
import { leastClippedM2 } from './prodesPolygons';

/** INPE's alerts of clearing and degradation on a property, which come months before the yearly map. */

export type DeterCategory =
  'desmatamento' | 'degradacao' | 'queimada' | 'mineracao' | 'corte_seletivo' | 'outro';

export const deterCategoryLabels: Record<DeterCategory, string> = {
  desmatamento: 'Desmatamento (corte raso)',
  degradacao: 'Degradação florestal',
  queimada: 'Cicatriz de queimada',
  mineracao: 'Mineração',
  corte_seletivo: 'Corte seletivo',
  outro: 'Outros alertas',
};

export const deterCategoryColors: Record<DeterCategory, string> = {
  desmatamento: '#DC2626',
  degradacao: '#D97706',
  queimada: '#B45309',
  mineracao: '#7C3AED',
  corte_seletivo: '#CA8A04',
  outro: '#64748B',
};

/**
 * An alert before clipping: its geometry may reach beyond the property.
 */
export interface DeterFeature {
  geometry: FeatureGeometry;
  classname: string;
  category: DeterCategory;
  /** YYYY-MM-DD; may be empty. */
  viewDate: string;
  municipality: string;
  uf: string;
  satellite: string;
}

export interface DeterAlertRow {
  date: string;
  className: string;
  category: DeterCategory;
  label: string;
  color: string;
  areaHa: number;
  municipality: string;
}

/** The alerts on a property. Areas are in hectares and count only what lies within it. */
export interface DeterSummary {
  /** Every alert was read. If not, there may be others. */
  available: boolean;
  totalAlerts: number;
  totalAreaHa: number;
  /**
   * Both dates are null when no alert has a day, even if there are alerts.
   */
  firstDate: string | null;
  lastDate: string | null;
  types: TypeAreaRow<DeterCategory>[];
  /**
   * Selective cutting and other alerts have no field of their own here, so these four need not add
   * up to `totalAreaHa`.
   */
  desmatamentoHa: number;
  degradacaoHa: number;
  queimadaHa: number;
  mineracaoHa: number;
  /** The area of the twelve months up to the latest alert. */
  recentAreaHa: number;
  /** The latest alerts, as many as the report lists. */
  alerts: DeterAlertRow[];
  /**
   * One entry per category with the pieces inside the property, whereas `mapFeatures` has one
   * entry per alert with its own outline.
   */
  clipped: { category: DeterCategory; rings: LonLatRing[] }[];
  mapFeatures: { category: DeterCategory; rings: LonLatRing[] }[];
}

/** The report lists as many alerts, the latest ones. */
export const deterAlertListLimit = 14;

/**
 * The first match wins, so the order matters: MINERACAO_DESMATAMENTO fits both the first and the
 * last pattern and counts as mining.
 */
const deterPatterns: readonly [RegExp, DeterCategory][] = [
  [/MINERA/, 'mineracao'],
  [/CICATRIZ|QUEIMAD/, 'queimada'],
  [/^CS_|CORTE_SEL|SELETIV/, 'corte_seletivo'],
  [/DEGRAD/, 'degradacao'],
  [/DESMAT/, 'desmatamento'],
];

export function deterCategory(className: string): DeterCategory {
  // The patterns are in capitals and heed case.
  const text = className.toUpperCase();
  return deterPatterns.find(([pattern]) => pattern.test(text))?.[1] ?? 'outro';
}

/**
 * With `available` true the zeros mean that there are no alerts; with false, only that none are
 * known.
 */
export function emptyDeterSummary(available: boolean): DeterSummary {
  return {
    available,
    totalAlerts: 0,
    totalAreaHa: 0,
    firstDate: null,
    lastDate: null,
    types: [],
    desmatamentoHa: 0,
    degradacaoHa: 0,
    queimadaHa: 0,
    mineracaoHa: 0,
    recentAreaHa: 0,
    alerts: [],
    clipped: [],
    mapFeatures: [],
  };
}

export function summarizeDeter(
  property: FeatureGeometry,
  alerts: readonly DeterFeature[],
  available: boolean,
): DeterSummary {
  // Built once and shared by all alerts; its projection later turns the clipped pieces back into
  // longitude and latitude.
  const index = buildClipIndex(property);
  if (!index) return emptyDeterSummary(available);
  // The clipped area and pieces join the alert's own fields. An alert that only lies in the
  // bounding box, or barely touches the property, falls below the least area and is counted
  // nowhere.
  const clipped = alerts
    .map((alert) => ({ ...alert, ...clipToIndex(alert.geometry, index) }))
    .filter(({ areaM2 }) => areaM2 >= leastClippedM2);
  // Swapping a and b puts the newest first. An empty date sorts below any other and ends up last.
  const rows = clipped.map(describeAlert).sort((a, b) => compareTexts(b.date, a.date));
  // Undated alerts are left out here only: they still count in the totals and can be listed, but
  // never give the first or last date.
  const dates = rows.map(({ date }) => date).filter(Boolean);
  const lastDate = dates[0] ?? null;
  // For 2025-12-15 this is 2024-12-15. That day itself still counts as recent, and ISO dates can
  // be compared as plain text.
  const yearBefore = lastDate && oneYearBefore(lastDate);
  const types = listTypeRows(clipped, deterCategoryLabels, deterCategoryColors);
  const hectaresOf = (category: DeterCategory) => types.find((row) => row.category === category)?.areaHa ?? 0;
  const sumHectares = (some: readonly { areaHa: number }[]) =>
    some.reduce((sum, { areaHa }) => sum + areaHa, 0);
  return {
    available,
    totalAlerts: rows.length,
    totalAreaHa: sumHectares(rows),
    firstDate: dates.at(-1) ?? null,
    lastDate,
    types,
    desmatamentoHa: hectaresOf('desmatamento'),
    degradacaoHa: hectaresOf('degradacao'),
    queimadaHa: hectaresOf('queimada'),
    mineracaoHa: hectaresOf('mineracao'),
    recentAreaHa: yearBefore ? sumHectares(rows.filter(({ date }) => date >= yearBefore)) : 0,
    alerts: rows.slice(0, deterAlertListLimit),
    clipped: [...groupBy(clipped, ({ category }) => category)].map(([category, ofCategory]) => ({
      category,
      rings: piecesToLonLatRings(
        ofCategory.flatMap(({ pieces }) => pieces),
        index.proj,
      ),
    })),
    mapFeatures: clipped.map(({ category, geometry }) => ({ category, rings: polygonRings(geometry) })),
  };
}

/**
 * Expects `areaM2` to be the clipped area, so a row shows the hectares within the property and not
 * the alert's full size.
 */
function describeAlert({
  viewDate,
  classname,
  category,
  areaM2,
  municipality,
}: DeterFeature & { areaM2: number }): DeterAlertRow {
  return {
    date: viewDate,
    className: classname,
    category,
    label: deterCategoryLabels[category],
    color: deterCategoryColors[category],
    areaHa: squareMetresToHectares(areaM2),
    municipality,
  };
}
