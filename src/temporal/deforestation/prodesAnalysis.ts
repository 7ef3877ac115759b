import type { FeatureGeometry, LonLatRing } from '../../core/earth/publicFeature';
import { buildClipIndex, makeDisjoint, piecesToLonLatRings } from '../../core/geometry/pieces';
import { polygonRings } from '../../core/geometry/polygonRings';
import { piecesAreaM2, squareMetresToHectares } from '../../core/geometry/trapezoids';
import { groupBy } from '../../core/lists';
import {
  type ClassAreaRow,
  exceedsProperty,
  listTypeRows,
  percentOf,
  sumSquareMetres,
  type TypeAreaRow,
} from '../reportParts/areaRows';
import { type ClearedYears, type ClearingsByYear, describeYears } from './clearedYears';
import { analyzeEmbargoes, type EmbargoAnalysis } from './embargoes';
import {
  isSuppressionCategory,
  type ProdesCategory,
  prodesCategoryColors,
  prodesCategoryLabels,
} from './prodesAttributes';
import { type ClippedPolygon, clipPolygons, isDated, type ProdesFeature } from './prodesPolygons';

/** What the yearly map has on a property. */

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
    ...describeYears(byYear, propertyAreaHa),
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
  byYear: ClearingsByYear;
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
