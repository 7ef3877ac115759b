import {
  buildClipIndex,
  type ClipIndex,
  clipToIndex,
  makeDisjoint,
  piecesToLonLatRings,
} from '../../core/geometry/pieces';
import {
  type Piece,
  piecesAreaM2,
  polygonRings,
  squareMetresToHectares,
} from '../../core/geometry/trapezoids';
import { isPostCutoffYear, prodesYearColor, readProdesYear } from '../../core/prodesYears';
import type { FeatureGeometry } from '../../core/publicFeature';
import { readStatedHectares } from '../../registries/statedArea';
import type { ClassAreaRow, CumulativeRow, MapRing, TypeAreaRow, YearAreaRow } from '../reportParts/areaRows';
import { type Attributes, firstNonEmptyProperty } from '../reportParts/reportProperty';
import {
  isSuppressionCategory,
  normalizeSatelliteName,
  type ProdesCategory,
  prodesCategory,
  prodesCategoryColors,
  prodesCategoryLabels,
  readIsoDay,
  readProdesClass,
} from './prodesAttributes';

/** How much of a property was cleared in which year, and whether before or after the date of the forest code. */

export interface ProdesFeature {
  geometry: FeatureGeometry;
  properties: Attributes;
  /** The area of the whole feature, as its source states it. */
  areaHa?: number;
}

export interface EmbargoRow {
  tad: string;
  embargado: string;
  municipio: string;
  uf: string;
  autoInfracao: string;
  processo: string;
  bioma: string;
  descricao: string;
  areaHaNoImovel: number;
  areaHaTotal: number;
}

export type ProdesTrend = 'alta' | 'queda' | 'estavel' | 'indefinida';

/** Areas are in hectares and count only what lies within the property. */
export interface ProdesAnalysis {
  propertyAreaHa: number;
  declaredAreaHa: number | null;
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
  consolidatedHa: number;
  postCutoffHa: number;
  consolidatedPolygons: number;
  postCutoffPolygons: number;
  firstYear: number | null;
  lastYear: number | null;
  peakYear: number | null;
  peakYearHa: number;
  distinctYears: number;
  years: YearAreaRow[];
  classes: ClassAreaRow[];
  types: TypeAreaRow<ProdesCategory>[];
  cumulative: CumulativeRow[];
  recentFromYear: number | null;
  recentHa: number;
  trend: ProdesTrend;
  embargos: EmbargoRow[];
  /** The area under at least one embargo; the same ground is often embargoed more than once. */
  embargoAreaHa: number;
  satellites: string[];
  lastImageDate: string | null;
  clippedByYear: Map<number, MapRing[]>;
  /** The clearings without a year. */
  clippedUndated: MapRing[];
  clippedEmbargo: MapRing[];
  /** Whole polygons, which the maps clip themselves. */
  mapFeatures: { year: number; rings: MapRing[] }[];
  mapEmbargoFeatures: { rings: MapRing[] }[];
}

/** A clearing of which less lies within the property is ignored: its outline only touches the boundary. */
export const leastClippedM2 = 50;
/** An embargo counts however little of the property it takes. */
const leastEmbargoedM2 = 1;

interface AreaCount {
  areaM2: number;
  count: number;
}

function addTo<Key>(sums: Map<Key, AreaCount>, key: Key, areaM2: number): void {
  const sum = sums.get(key) ?? { areaM2: 0, count: 0 };
  sums.set(key, { areaM2: sum.areaM2 + areaM2, count: sum.count + 1 });
}

/** The sums of one year's clearings. */
interface YearSum extends AreaCount {
  classes: Set<string>;
  clipped: MapRing[];
}

export const percentOf = (part: number, whole: number) => (whole > 0 ? (part / whole) * 100 : 0);

/** Rows by category, the largest first. */
export function listTypeRows<Category extends string>(
  sums: ReadonlyMap<Category, AreaCount>,
  labels: Record<Category, string>,
  colors: Record<Category, string>,
): TypeAreaRow<Category>[] {
  const totalM2 = [...sums.values()].reduce((sum, { areaM2 }) => sum + areaM2, 0);
  return [...sums]
    .map(([category, { areaM2, count }]) => ({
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
  const squareMetres = ({ areaHa }: YearAreaRow) => Math.round(areaHa * 10_000);
  return [...years].sort((a, b) => squareMetres(b) - squareMetres(a));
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
  const sums = sumPolygons(prodesFeatures, index);
  const embargoes = readEmbargoes(embargoFeatures, (geometry) => clipToIndex(geometry, index));
  return {
    declaredAreaHa,
    ...describeSums(sums, squareMetresToHectares(index.areaM2)),
    embargos: embargoes.rows,
    embargoAreaHa: squareMetresToHectares(piecesAreaM2(makeDisjoint(embargoes.pieces))),
    clippedEmbargo: piecesToLonLatRings(embargoes.pieces, index.proj),
    mapEmbargoFeatures: embargoes.mapFeatures,
    satellites: [...sums.satellites].sort(),
    lastImageDate: sums.lastImageDate,
    clippedByYear: new Map([...sums.byYear].map(([year, { clipped }]) => [year, clipped])),
    clippedUndated: sums.clippedUndated,
    mapFeatures: sums.mapFeatures,
  };
}

/** Adds up what lies within the property by category, class and year. */
function sumPolygons(features: readonly ProdesFeature[], index: ClipIndex) {
  const sums = {
    byCategory: new Map<ProdesCategory, AreaCount>(),
    byClass: new Map<string, AreaCount>(),
    byYear: new Map<number, YearSum>(),
    clippedUndated: [] as MapRing[],
    cleared: [] as Piece[],
    mapFeatures: [] as ProdesAnalysis['mapFeatures'],
    satellites: new Set<string>(),
    lastImageDate: null as string | null,
  };
  for (const { geometry, properties } of features) {
    const { areaM2, pieces } = clipToIndex(geometry, index);
    if (areaM2 < leastClippedM2) continue;
    const read = (...keys: string[]) => firstNonEmptyProperty(properties, keys);
    const satellite = normalizeSatelliteName(read('Satélite', 'satellite', 'sensor'));
    if (satellite) sums.satellites.add(satellite);
    const imageDate = readIsoDay(read('Data da imagem', 'image_date', 'view_date'));
    if (imageDate > (sums.lastImageDate ?? '')) sums.lastImageDate = imageDate;

    const className = readProdesClass(properties);
    const category = prodesCategory(className);
    addTo(sums.byCategory, category, areaM2);
    if (!isSuppressionCategory(category)) continue;
    addTo(sums.byClass, className, areaM2);
    sums.cleared.push(...pieces);
    const rings = piecesToLonLatRings(pieces, index.proj);
    const year = readProdesYear(properties);
    if (year === null) {
      sums.clippedUndated.push(...rings);
      continue;
    }
    const ofYear = sums.byYear.get(year) ?? { areaM2: 0, count: 0, classes: new Set(), clipped: [] };
    sums.byYear.set(year, ofYear);
    ofYear.areaM2 += areaM2;
    ofYear.count += 1;
    ofYear.classes.add(className);
    ofYear.clipped.push(...rings);
    sums.mapFeatures.push({ year, rings: polygonRings(geometry) });
  }
  return sums;
}

type PolygonSums = ReturnType<typeof sumPolygons>;

const sumOf = (sums: Iterable<AreaCount>, key: keyof AreaCount) =>
  [...sums].reduce((sum, entry) => sum + entry[key], 0);

/** A sum above the property's own area means that polygons overlap; up to this factor it is rounding. */
export const areaTolerance = 1.001;

function describeSums({ byCategory, byClass, byYear, cleared }: PolygonSums, propertyAreaHa: number) {
  const hectaresOf = (category: ProdesCategory) =>
    squareMetresToHectares(byCategory.get(category)?.areaM2 ?? 0);
  const totalDeforestedHa = squareMetresToHectares(sumOf(byClass.values(), 'areaM2'));
  const years = [...byYear]
    .sort(([a], [b]) => a - b)
    .map(([year, { areaM2, count, classes }]): YearAreaRow => {
      const areaHa = squareMetresToHectares(areaM2);
      return {
        year,
        areaHa,
        count,
        color: prodesYearColor(year),
        consolidated: !isPostCutoffYear(year),
        pctOfProperty: percentOf(areaHa, propertyAreaHa),
        classes: [...classes].sort(),
      };
    });
  return {
    propertyAreaHa,
    totalDeforestedHa,
    undatedHa: squareMetresToHectares(sumOf(byClass.values(), 'areaM2') - sumOf(byYear.values(), 'areaM2')),
    repeatedHa: totalDeforestedHa - squareMetresToHectares(piecesAreaM2(makeDisjoint(cleared))),
    totalPolygons: sumOf(byCategory.values(), 'count'),
    supressaoPolygons: sumOf(byClass.values(), 'count'),
    queimadaHa: hectaresOf('queimada'),
    reservatorioHa: hectaresOf('reservatorio'),
    pctDeforested: Math.min(100, percentOf(totalDeforestedHa, propertyAreaHa)),
    remainingHa: Math.max(0, propertyAreaHa - totalDeforestedHa),
    hasAreaInconsistency: propertyAreaHa > 0 && totalDeforestedHa > propertyAreaHa * areaTolerance,
    classes: [...byClass]
      .map(([className, { areaM2, count }]) => ({
        className,
        areaHa: squareMetresToHectares(areaM2),
        count,
        pctOfDeforested: percentOf(squareMetresToHectares(areaM2), totalDeforestedHa),
      }))
      .sort((a, b) => b.areaHa - a.areaHa),
    types: listTypeRows(byCategory, prodesCategoryLabels, prodesCategoryColors),
    ...describeYears(years, propertyAreaHa),
  };
}

const sumYears = (rows: readonly YearAreaRow[], key: 'areaHa' | 'count') =>
  rows.reduce((sum, row) => sum + row[key], 0);

/** The recent years are the last one of the series and the four before it. */
const recentYears = 5;

/** The first, the last, the worst and the recent years of a series in ascending order. */
export function describeSeries(years: readonly YearAreaRow[]) {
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
    recentHa: sumYears(recent, 'areaHa'),
  };
}

function describeYears(years: YearAreaRow[], propertyAreaHa: number) {
  const consolidated = years.filter((row) => row.consolidated);
  const postCutoff = years.filter((row) => !row.consolidated);
  const { recentFromYear, recentHa, ...span } = describeSeries(years);
  let cumulativeHa = 0;
  // The report's number is made of all figures in this order: in another one the same report gets another number.
  return {
    years,
    consolidatedHa: sumYears(consolidated, 'areaHa'),
    postCutoffHa: sumYears(postCutoff, 'areaHa'),
    consolidatedPolygons: sumYears(consolidated, 'count'),
    postCutoffPolygons: sumYears(postCutoff, 'count'),
    ...span,
    cumulative: years.map(({ year, areaHa }) => {
      cumulativeHa += areaHa;
      return { year, areaHa, cumulativeHa, cumulativePct: percentOf(cumulativeHa, propertyAreaHa) };
    }),
    recentFromYear,
    recentHa,
    trend: prodesTrend(years),
  };
}

const embargoKeys = {
  tad: ['Termo de Embargo (TAD)', 'num_tad'],
  embargado: ['Embargado', 'nome_embargado'],
  municipio: ['Município', 'municipio'],
  uf: ['UF', 'uf'],
  autoInfracao: ['Auto de Infração', 'num_auto_infracao'],
  processo: ['Processo', 'num_processo'],
  bioma: ['Bioma', 'des_tipo_bioma'],
  descricao: ['Descrição', 'des_tad'],
} as const;

function readEmbargoes(
  features: readonly ProdesFeature[],
  clip: (geometry: FeatureGeometry) => { areaM2: number; pieces: Piece[] },
) {
  const rows: EmbargoRow[] = [];
  const allPieces: Piece[] = [];
  const mapFeatures: ProdesAnalysis['mapEmbargoFeatures'] = [];
  for (const { geometry, properties, areaHa } of features) {
    const { areaM2, pieces } = clip(geometry);
    if (areaM2 < leastEmbargoedM2) continue;
    allPieces.push(...pieces);
    mapFeatures.push({ rings: polygonRings(geometry) });
    const texts = Object.fromEntries(
      Object.entries(embargoKeys).map(([field, keys]) => [field, firstNonEmptyProperty(properties, keys)]),
    ) as Record<keyof typeof embargoKeys, string>;
    const stated = readStatedHectares(properties['Área embargada (ha)'] ?? properties.qtd_area_embargada);
    const areaHaTotal = areaHa ?? stated ?? 0;
    rows.push({ ...texts, areaHaNoImovel: squareMetresToHectares(areaM2), areaHaTotal });
  }
  rows.sort((a, b) => b.areaHaNoImovel - a.areaHaNoImovel);
  return { rows, pieces: allPieces, mapFeatures };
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
