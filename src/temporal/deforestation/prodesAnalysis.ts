import { buildClipIndex, makeDisjoint, piecesToLonLatRings } from '../../core/geometry/pieces';
import { piecesAreaM2, polygonRings, squareMetresToHectares } from '../../core/geometry/trapezoids';
import { groupBy } from '../../core/groupBy';
import { isPostCutoffYear, prodesYearColor } from '../../core/prodesYears';
import type { FeatureGeometry, LonLatRing } from '../../core/publicFeature';
import {
  addUp,
  type ClassAreaRow,
  type CumulativeRow,
  describeSeries,
  exceedsProperty,
  listTypeRows,
  percentOf,
  type SeriesSpan,
  sumSquareMetres,
  type TypeAreaRow,
  type YearAreaRow,
} from '../reportParts/areaRows';
import { analyzeEmbargoes, type EmbargoAnalysis } from './embargoes';
import {
  isSuppressionCategory,
  type ProdesCategory,
  prodesCategoryColors,
  prodesCategoryLabels,
} from './prodesAttributes';
import {
  type ClippedPolygon,
  clipPolygons,
  type DatedPolygon,
  isDated,
  type ProdesFeature,
} from './prodesPolygons';

/** How much of a property was cleared in which year, and whether before or after the date of the forest code. */

export type ProdesTrend = 'alta' | 'queda' | 'estavel' | 'indefinida';

/** How much was cleared in all, and how much of each class and kind there is. */
interface ClearedAreas {
  /** All clearings, also those without a year. */
  totalDeforestedHa: number;
  /** The part of the total that the source gives no year for. */
  undatedHa: number;
  /** The part of the total that is counted twice because polygons of the source overlap. */
  repeatedHa: number;
  totalPolygons: number;
  supressaoPolygons: number;
  queimadaHa: number;
  reservatorioHa: number;
  pctDeforested: number;
  remainingHa: number;
  hasAreaInconsistency: boolean;
  classes: ClassAreaRow[];
  types: TypeAreaRow<ProdesCategory>[];
}

/** What was cleared on either side of the forest code's date, and how the area grew from year to year. */
interface ClearedYears extends SeriesSpan {
  years: YearAreaRow[];
  consolidatedHa: number;
  postCutoffHa: number;
  consolidatedPolygons: number;
  postCutoffPolygons: number;
  cumulative: CumulativeRow[];
  trend: ProdesTrend;
}

/** Areas are in hectares and count only what lies within the property. */
export interface ProdesAnalysis extends ClearedAreas, ClearedYears, EmbargoAnalysis {
  propertyAreaHa: number;
  declaredAreaHa: number | null;
  satellites: string[];
  lastImageDate: string | null;
  clippedByYear: Map<number, LonLatRing[]>;
  /** The clearings without a year. */
  clippedUndated: LonLatRing[];
  /** Whole polygons, which the maps clip themselves. */
  mapFeatures: { year: number; rings: LonLatRing[] }[];
}

/** Null for a property without a usable polygon. */
export function analyzeProdes(
  property: FeatureGeometry,
  prodesFeatures: readonly ProdesFeature[],
  embargoFeatures: readonly ProdesFeature[],
  declaredAreaHa: number | null = null,
): ProdesAnalysis | null {
  const index = buildClipIndex(property);
  if (!index) return null;
  const polygons = clipPolygons(prodesFeatures, index);
  const clearings = polygons.filter(({ category }) => isSuppressionCategory(category));
  const dated = clearings.filter(isDated);
  const byYear = groupBy(dated, ({ year }) => year);
  const propertyAreaHa = squareMetresToHectares(index.areaM2);
  const ringsOf = (some: readonly ClippedPolygon[]) =>
    some.flatMap(({ pieces }) => piecesToLonLatRings(pieces, index.proj));
  return {
    declaredAreaHa,
    propertyAreaHa,
    ...measureClearings(polygons, { clearings, byYear }, propertyAreaHa),
    ...describeYears(listYearRows(byYear, propertyAreaHa), propertyAreaHa),
    ...analyzeEmbargoes(embargoFeatures, index),
    satellites: [...new Set(polygons.flatMap(({ satellite }) => satellite || []))].sort(),
    lastImageDate:
      polygons
        .map(({ imageDate }) => imageDate)
        .sort()
        .at(-1) || null,
    clippedByYear: new Map([...byYear].map(([year, ofYear]) => [year, ringsOf(ofYear)])),
    clippedUndated: ringsOf(clearings.filter((clearing) => !isDated(clearing))),
    mapFeatures: dated.map(({ year, geometry }) => ({ year, rings: polygonRings(geometry) })),
  };
}

interface Clearings {
  clearings: readonly ClippedPolygon[];
  /** Those of them that are dated. */
  byYear: ReadonlyMap<number, readonly DatedPolygon[]>;
}

function measureClearings(
  polygons: readonly ClippedPolygon[],
  { clearings, byYear }: Clearings,
  propertyAreaHa: number,
): ClearedAreas {
  const byClass = groupBy(clearings, ({ className }) => className);
  const clearedM2 = sumGroups(byClass);
  const totalDeforestedHa = squareMetresToHectares(clearedM2);
  const ground = makeDisjoint(clearings.flatMap(({ pieces }) => pieces));
  const hectaresOf = (kind: ProdesCategory) =>
    squareMetresToHectares(sumSquareMetres(polygons.filter(({ category }) => category === kind)));
  return {
    totalDeforestedHa,
    undatedHa: squareMetresToHectares(clearedM2 - sumGroups(byYear)),
    repeatedHa: totalDeforestedHa - squareMetresToHectares(piecesAreaM2(ground)),
    totalPolygons: polygons.length,
    supressaoPolygons: clearings.length,
    queimadaHa: hectaresOf('queimada'),
    reservatorioHa: hectaresOf('reservatorio'),
    pctDeforested: Math.min(100, percentOf(totalDeforestedHa, propertyAreaHa)),
    remainingHa: Math.max(0, propertyAreaHa - totalDeforestedHa),
    hasAreaInconsistency: exceedsProperty(totalDeforestedHa, propertyAreaHa),
    classes: [...byClass]
      .map(([className, ofClass]): ClassAreaRow => {
        const areaHa = squareMetresToHectares(sumSquareMetres(ofClass));
        return {
          className,
          areaHa,
          count: ofClass.length,
          pctOfDeforested: percentOf(areaHa, totalDeforestedHa),
        };
      })
      .sort((a, b) => b.areaHa - a.areaHa),
    types: listTypeRows(polygons, prodesCategoryLabels, prodesCategoryColors),
  };
}

/** Adds up the sums of the groups, so that a total agrees to the last digit with the rows over it. */
const sumGroups = (groups: ReadonlyMap<unknown, readonly ClippedPolygon[]>) =>
  [...groups.values()].reduce((sum, group) => sum + sumSquareMetres(group), 0);

/** In ascending order. */
function listYearRows(
  byYear: ReadonlyMap<number, readonly DatedPolygon[]>,
  propertyAreaHa: number,
): YearAreaRow[] {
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

function describeYears(years: YearAreaRow[], propertyAreaHa: number): ClearedYears {
  const consolidated = years.filter((row) => row.consolidated);
  const postCutoff = years.filter((row) => !row.consolidated);
  const sumOf = (rows: readonly YearAreaRow[], key: 'areaHa' | 'count') =>
    rows.reduce((sum, row) => sum + row[key], 0);
  const cumulative = addUp(years.map(({ areaHa }) => areaHa));
  return {
    years,
    consolidatedHa: sumOf(consolidated, 'areaHa'),
    postCutoffHa: sumOf(postCutoff, 'areaHa'),
    consolidatedPolygons: sumOf(consolidated, 'count'),
    postCutoffPolygons: sumOf(postCutoff, 'count'),
    ...describeSeries(years),
    cumulative: years.map(({ year, areaHa }, i) => {
      const cumulativeHa = cumulative[i]!;
      return { year, areaHa, cumulativeHa, cumulativePct: percentOf(cumulativeHa, propertyAreaHa) };
    }),
    trend: prodesTrend(years),
  };
}

/** A difference of more than a fifth is a trend. */
const trendShare = 0.2;

/** Compares the last three years with deforestation with up to three before them. */
export function prodesTrend(years: readonly Pick<YearAreaRow, 'year' | 'areaHa'>[]): ProdesTrend {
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
