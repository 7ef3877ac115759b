import { squareMetresPerHectare } from '../../core/format/format';
import { squareMetresToHectares } from '../../core/geometry/trapezoids';
import { groupBy } from '../../core/lists';

/** The rows from which the reports' tables, charts and maps are made, and what follows from a series of them. */

export interface YearArea {
  year: number;
  areaHa: number;
}

export interface YearAreaRow extends YearArea {
  count: number;
  color: string;
  consolidated: boolean;
  pctOfProperty: number;
  classes: string[];
}

export interface ClassAreaRow {
  className: string;
  areaHa: number;
  count: number;
  pctOfDeforested: number;
}

export interface TypeAreaRow<Category extends string = string> {
  category: Category;
  label: string;
  color: string;
  areaHa: number;
  count: number;
  pctOfTotal: number;
}

export interface CumulativeRow extends YearArea {
  cumulativeHa: number;
  cumulativePct: number;
}

export const percentOf = (part: number, whole: number) => (whole > 0 ? (part / whole) * 100 : 0);

/** A sum above the property's own area means that polygons overlap; up to this factor it is rounding. */
export const areaTolerance = 1.001;

export const exceedsProperty = (sumHa: number, propertyAreaHa: number) =>
  propertyAreaHa > 0 && sumHa > propertyAreaHa * areaTolerance;

/** Polygons that were cut to the property. */
interface Measured {
  areaM2: number;
}

export const sumSquareMetres = (polygons: readonly Measured[]) =>
  polygons.reduce((sum, { areaM2 }) => sum + areaM2, 0);

/** A row for each category that occurs, the largest first. */
export function listTypeRows<Category extends string>(
  polygons: readonly (Measured & { category: Category })[],
  labels: Record<Category, string>,
  colors: Record<Category, string>,
): TypeAreaRow<Category>[] {
  const sums = [...groupBy(polygons, ({ category }) => category)].map(([category, ofCategory]) => ({
    category,
    areaM2: sumSquareMetres(ofCategory),
    count: ofCategory.length,
  }));
  const totalM2 = sumSquareMetres(sums);
  return sums
    .map(({ category, areaM2, count }) => ({
      category,
      label: labels[category],
      color: colors[category],
      areaHa: squareMetresToHectares(areaM2),
      count,
      pctOfTotal: percentOf(areaM2, totalM2),
    }))
    .sort((a, b) => b.areaHa - a.areaHa);
}

/** The largest first; of two that are equal to the square metre the earlier one. */
export function orderByArea(years: readonly YearAreaRow[]): YearAreaRow[] {
  const squareMetres = ({ areaHa }: YearAreaRow) => Math.round(areaHa * squareMetresPerHectare);
  return [...years].sort((a, b) => squareMetres(b) - squareMetres(a));
}

/** The recent years are the last one of the series and the four before it. */
const recentYears = 5;

/** The first, the last, the worst and the recent years of a series; null without any year. */
export interface SeriesSpan {
  firstYear: number | null;
  lastYear: number | null;
  peakYear: number | null;
  peakYearHa: number;
  distinctYears: number;
  recentFromYear: number | null;
  recentHa: number;
}

/** The years come in ascending order. */
export function describeSeries(years: readonly YearAreaRow[]): SeriesSpan {
  const [peak] = orderByArea(years);
  const lastYear = years.at(-1)?.year ?? null;
  const recentFromYear = lastYear === null ? null : lastYear - recentYears + 1;
  const recent = years.filter(({ year }) => recentFromYear !== null && year >= recentFromYear);
  return {
    firstYear: years[0]?.year ?? null,
    lastYear,
    peakYear: peak?.year ?? null,
    peakYearHa: peak?.areaHa ?? 0,
    distinctYears: years.length,
    recentFromYear,
    recentHa: recent.reduce((sum, { areaHa }) => sum + areaHa, 0),
  };
}

/** Each year's area, and what it adds up to with those before it. */
export function accumulateYears(years: readonly YearArea[], propertyAreaHa: number): CumulativeRow[] {
  let cumulativeHa = 0;
  return years.map(({ year, areaHa }) => {
    cumulativeHa += areaHa;
    return { year, areaHa, cumulativeHa, cumulativePct: percentOf(cumulativeHa, propertyAreaHa) };
  });
}
