import { squareMetresToHectares } from '../../core/geometry/trapezoids';
import { isPostCutoffYear, prodesYearColor } from '../../core/prodesYears';
import {
  accumulateYears,
  type CumulativeRow,
  describeSeries,
  percentOf,
  type SeriesSpan,
  sumSquareMetres,
  type YearArea,
  type YearAreaRow,
} from '../reportParts/areaRows';
import type { DatedPolygon } from './prodesPolygons';

/** What was cleared year by year: before or after the date of the forest code, and with which trend. */

export type ProdesTrend = 'alta' | 'queda' | 'estavel' | 'indefinida';

/** What was cleared on either side of the forest code's date, and how the area grew from year to year. */
export interface ClearedYears extends SeriesSpan {
  years: YearAreaRow[];
  consolidatedHa: number;
  postCutoffHa: number;
  consolidatedPolygons: number;
  postCutoffPolygons: number;
  cumulative: CumulativeRow[];
  trend: ProdesTrend;
}

/** What was cleared in each year, cut to the property. */
export type ClearingsByYear = ReadonlyMap<number, readonly DatedPolygon[]>;

export function describeYears(byYear: ClearingsByYear, propertyAreaHa: number): ClearedYears {
  const years = listYearRows(byYear, propertyAreaHa);
  const consolidated = years.filter((row) => row.consolidated);
  const postCutoff = years.filter((row) => !row.consolidated);
  const sumOf = (rows: readonly YearAreaRow[], key: 'areaHa' | 'count') =>
    rows.reduce((sum, row) => sum + row[key], 0);
  return {
    years,
    consolidatedHa: sumOf(consolidated, 'areaHa'),
    postCutoffHa: sumOf(postCutoff, 'areaHa'),
    consolidatedPolygons: sumOf(consolidated, 'count'),
    postCutoffPolygons: sumOf(postCutoff, 'count'),
    ...describeSeries(years),
    cumulative: accumulateYears(years, propertyAreaHa),
    trend: prodesTrend(years),
  };
}

/** In ascending order. */
function listYearRows(byYear: ClearingsByYear, propertyAreaHa: number): YearAreaRow[] {
  return [...byYear]
    .sort(([a], [b]) => a - b)
    .map(([year, ofYear]) => {
      const areaHa = squareMetresToHectares(sumSquareMetres(ofYear));
      return {
        year,
        areaHa,
        count: ofYear.length,
        color: prodesYearColor(year),
        consolidated: !isPostCutoffYear(year),
        pctOfProperty: percentOf(areaHa, propertyAreaHa),
        classes: [...new Set(ofYear.map(({ className }) => className))].sort(),
      };
    });
}

/** A difference of more than a fifth is a trend. */
const trendShare = 0.2;

/** Compares the last three years with deforestation with up to three before them. */
export function prodesTrend(years: readonly YearArea[]): ProdesTrend {
  if (years.length < 4) return 'indefinida';
  const areas = [...years].sort((a, b) => a.year - b.year).map(({ areaHa }) => areaHa);
  const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;
  const recent = mean(areas.slice(-3));
  const earlier = mean(areas.slice(-6, -3));
  if (earlier <= 0) return recent > 0 ? 'alta' : 'estavel';
  const change = (recent - earlier) / earlier;
  if (change > trendShare) return 'alta';
  return change < -trendShare ? 'queda' : 'estavel';
}

const trendLabels: Record<ProdesTrend, string> = {
  alta: 'EM ALTA',
  queda: 'EM QUEDA',
  estavel: 'ESTÁVEL',
  indefinida: 'SÉRIE CURTA',
};

/** The trend of the years with clearings, with the last of them, which may be long ago. */
export const describeTrend = ({ trend, lastYear }: Pick<ClearedYears, 'trend' | 'lastYear'>) =>
  `TENDÊNCIA${trend === 'indefinida' ? '' : ` ATÉ ${lastYear}`}: ${trendLabels[trend]}`;
