import { formatDecimal, formatReportHa } from '../../core/format';
import {
  buildClipIndex,
  type ClipIndex,
  clipToIndex,
  makeDisjoint,
  type Piece,
  piecesAreaM2,
  piecesToLonLatRings,
  polygonRings,
  squareMetresToHectares,
} from '../../core/geometry/pieces';
import { isPostCutoffYear, prodesYearColor, readProdesYear } from '../../core/prodesYears';
import type { FeatureGeometry } from '../../core/publicFeature';
import { readStatedHectares } from '../../registries/statedArea';
import type { ClassAreaRow, CumulativeRow, MapRing, TypeAreaRow, YearAreaRow } from '../reportParts/areaRows';
import { type Attributes, firstNonEmptyProperty } from '../reportParts/reportProperty';

/** How much of a property was cleared in which year, and how the forest code treats it. */

export interface ProdesFeature {
  geometry: FeatureGeometry;
  properties: Attributes;
  /** The area of the whole feature, as its source states it. */
  areaHa?: number;
}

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

/** The same calendar day; 29 February becomes 1 March. */
export function oneYearBefore(date: string): string {
  const [year = Number.NaN, month = Number.NaN, day] = date.split('-').map(Number);
  const earlier = new Date(Date.UTC(year - 1, month - 1, day));
  return Number.isNaN(earlier.getTime()) ? date : earlier.toISOString().slice(0, 10);
}

/** Reads a day as services write it (2024-12-31, 31/12/2024, 20241231 or milliseconds) as YYYY-MM-DD; else empty. */
export function readIsoDay(text: string): string {
  if (/^\d{12,13}$/.test(text)) return new Date(Number(text)).toISOString().slice(0, 10);
  return text
    .replace(/^(\d\d)\/(\d\d)\/(\d{4})/, '$3-$2-$1')
    .replace(/^(\d{4})(\d\d)(\d\d)$/, '$1-$2-$3')
    .replace(/^(\d{4}-\d\d-\d\d)?.*$/, '$1');
}

export function readProdesClass(properties: Attributes): string {
  const text = firstNonEmptyProperty(properties, ['Classe', 'main_class', 'class_name', 'classname']);
  return text.toUpperCase() || 'NÃO INFORMADA';
}

/** The first pattern that fits counts: a class of residue may have "desmatamento" in its name as well. */
const categoryPatterns: readonly [RegExp, ProdesCategory][] = [
  [/^D\d{4}$/, 'desmatamento'],
  [/RES[IÍ]DUO/, 'residuo'],
  [/RESERVATOR|HIDROGRAF|CORPO/, 'reservatorio'],
  [/QUEIMAD|CICATRIZ|FOGO/, 'queimada'],
  [/DESMAT/, 'desmatamento'],
  // On a map of deforestation a polygon without a class is deforestation.
  [/^NÃO INFORMADA$/, 'desmatamento'],
];

export function prodesCategory(className: string): ProdesCategory {
  const text = className.toUpperCase();
  return categoryPatterns.find(([pattern]) => pattern.test(text))?.[1] ?? 'outro';
}

const satellitePatterns: readonly [RegExp, (model?: string) => string][] = [
  [/LANDSAT-?(\d)/, (model) => `Landsat ${model}`],
  [/CBERS(?:-?(\d[A-Z]?))?/, (model) => (model ? `CBERS-${model}` : 'CBERS')],
  [/RESOURCESAT(?:-?(\d))?/, (model) => (model ? `Resourcesat-${model}` : 'Resourcesat')],
  [/SENTINEL(?:-?(\d))?/, (model) => (model ? `Sentinel-${model}` : 'Sentinel')],
  [/ALOS(?:-?(\d))?/, (model) => (model ? `ALOS-${model}` : 'ALOS')],
  [/RAPIDEYE/, () => 'RapidEye'],
];

/** The satellite's name in one spelling, however the source writes it; empty for none. */
export function normalizeSatelliteName(text: string): string {
  const trimmed = text.trim();
  if (!trimmed || trimmed === '—' || trimmed === '-') return '';
  const compact = trimmed.toUpperCase().replace(/[\s_]/g, '');
  for (const [pattern, name] of satellitePatterns) {
    const match = pattern.exec(compact);
    if (match) return name(match[1]);
  }
  return trimmed.charAt(0).toUpperCase() + trimmed.slice(1).toLowerCase();
}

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

const percentOf = (part: number, whole: number) => (whole > 0 ? (part / whole) * 100 : 0);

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

/** The recent years are the last one with clearings and the four before it. */
const recentYears = 5;

function describeYears(years: YearAreaRow[], propertyAreaHa: number) {
  const sumYears = (rows: readonly YearAreaRow[], key: 'areaHa' | 'count') =>
    rows.reduce((sum, row) => sum + row[key], 0);
  const consolidated = years.filter((row) => row.consolidated);
  const postCutoff = years.filter((row) => !row.consolidated);
  const [peak] = orderByArea(years);
  const lastYear = years.at(-1)?.year ?? null;
  const recentFromYear = lastYear === null ? null : lastYear - recentYears + 1;
  let cumulativeHa = 0;
  return {
    years,
    consolidatedHa: sumYears(consolidated, 'areaHa'),
    postCutoffHa: sumYears(postCutoff, 'areaHa'),
    consolidatedPolygons: sumYears(consolidated, 'count'),
    postCutoffPolygons: sumYears(postCutoff, 'count'),
    firstYear: years[0]?.year ?? null,
    lastYear,
    peakYear: peak?.year ?? null,
    peakYearHa: peak?.areaHa ?? 0,
    distinctYears: years.length,
    cumulative: years.map(({ year, areaHa }) => {
      cumulativeHa += areaHa;
      return { year, areaHa, cumulativeHa, cumulativePct: percentOf(cumulativeHa, propertyAreaHa) };
    }),
    recentFromYear,
    recentHa: sumYears(
      years.filter(({ year }) => recentFromYear !== null && year >= recentFromYear),
      'areaHa',
    ),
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

export interface ProdesClassification {
  level: 'critico' | 'atencao' | 'consolidado' | 'limpo';
  title: string;
  tone: 'danger' | 'warn' | 'ok';
  summary: string;
  actions: string[];
}

/** A smaller area is printed as 0,00 ha. */
export const leastPrintedHa = 0.005;

export const hasUndated = ({ undatedHa }: ProdesAnalysis) => undatedHa >= leastPrintedHa;

/** Whether some area was mapped late, as "resíduo": it may have been cleared before the forest code's date. */
export const hasLateMapped = ({ years }: ProdesAnalysis) =>
  years.some(
    ({ consolidated, classes }) =>
      !consolidated && classes.some((className) => prodesCategory(className) === 'residuo'),
  );

const attentionActions = [
  'Confirmar a situação da Reserva Legal e da APP no SICAR do estado.',
  'Verificar existência de ASV (Autorização de Supressão de Vegetação) para o período.',
  'Dimensionar o PRAD para a área posterior ao marco legal.',
];

export function classifyProdesProperty(analysis: ProdesAnalysis): ProdesClassification {
  const { embargos, postCutoffHa, propertyAreaHa, supressaoPolygons, totalDeforestedHa } = analysis;
  if (embargos.length > 0) {
    return {
      level: 'critico',
      title: 'Passivo crítico — embargo incidente',
      tone: 'danger',
      summary: `Há ${embargos.length} área(s) embargada(s) pelo IBAMA incidente(s) sobre o imóvel (${formatReportHa(analysis.embargoAreaHa)} ha). Embargo impede o uso da área e costuma bloquear crédito rural.`,
      actions: [
        'Verificar cada Termo de Embargo (TAD) na consulta oficial do IBAMA.',
        'Regularizar a autuação antes de qualquer operação ou financiamento na área.',
        'Elaborar PRAD para a área embargada, quando exigido pelo órgão.',
      ],
    };
  }
  if (postCutoffHa > 0) {
    return {
      level: 'atencao',
      title: 'Passivo ambiental posterior a 2008',
      tone: 'warn',
      summary: `${formatReportHa(postCutoffHa)} ha de supressão posterior a 22/07/2008 (${formatDecimal(percentOf(postCutoffHa, propertyAreaHa), 1)}% do imóvel) — sujeitos a análise de regularização (ASV/PRA/PRAD).`,
      actions: attentionActions,
    };
  }
  if (hasUndated(analysis)) {
    // Without a year nobody can say whether it was cleared before or after the date.
    return {
      level: 'atencao',
      title: 'Supressão sem ano informado',
      tone: 'warn',
      summary: `${formatReportHa(analysis.undatedHa)} ha de supressão sem ano informado na base — a situação frente ao marco de 22/07/2008 precisa ser verificada.`,
      actions: attentionActions.slice(0, 2),
    };
  }
  // Counts clearings only: a burnt area or a reservoir is none.
  if (supressaoPolygons > 0) {
    return {
      level: 'consolidado',
      title: 'Somente área consolidada',
      tone: 'ok',
      summary: `Todo o desmatamento identificado (${formatReportHa(totalDeforestedHa)} ha) é anterior a 22/07/2008 e tende a ser tratado como uso rural consolidado (art. 61-A).`,
      actions: [
        'Manter o CAR ativo e a Reserva Legal averbada/aprovada no SICAR.',
        'Guardar este relatório como memória do enquadramento por ano.',
      ],
    };
  }
  return {
    level: 'limpo',
    title: 'Sem desmatamento PRODES',
    tone: 'ok',
    summary:
      'Não foi identificado polígono de desmatamento PRODES incidente sobre o imóvel na base consultada.',
    actions: ['Ausência de registro nesta base não substitui certidão — confirmar nos órgãos oficiais.'],
  };
}

/** One sentence on what was cleared before and after the forest code's date, and another on areas without a year. */
export function prodesSummarySentence(analysis: ProdesAnalysis): string {
  const { supressaoPolygons, postCutoffHa, consolidatedHa, totalDeforestedHa, undatedHa } = analysis;
  if (supressaoPolygons === 0) {
    return 'Não foi identificado polígono de desmatamento PRODES incidente sobre o imóvel.';
  }
  const isDated = !hasUndated(analysis);
  const undated = isDated
    ? ''
    : ` Outros ${formatReportHa(undatedHa)} ha de supressão não têm ano informado na base e não foram enquadrados.`;
  if (!isDated && postCutoffHa <= 0 && consolidatedHa <= 0) {
    return `${formatReportHa(undatedHa)} ha de supressão não têm ano informado na base e não podem ser enquadrados frente ao marco de 22/07/2008.`;
  }
  const all = isDated ? 'Todo o desmatamento identificado' : 'Todo o desmatamento com ano informado';
  if (postCutoffHa <= 0) {
    return `${all} (${formatReportHa(isDated ? totalDeforestedHa : consolidatedHa)} ha) é anterior a 22/07/2008 e tende a ser tratado como área rural consolidada (arts. 3º, IV, e 61-A da Lei 12.651/2012).${undated}`;
  }
  if (consolidatedHa <= 0) {
    return `${all} (${formatReportHa(postCutoffHa)} ha) é posterior a 22/07/2008 e demanda análise de regularização ambiental.${undated}`;
  }
  return `${formatReportHa(consolidatedHa)} ha anteriores a 22/07/2008 (área consolidada) e ${formatReportHa(postCutoffHa)} ha posteriores, sujeitos a análise de regularização ambiental.${undated}`;
}

export interface PradEstimate {
  areaToRecoverHa: number;
  seedlings: number;
  spacingLabel: string;
  yearsInvolved: number[];
}

export function seedlingsPerHectare(spacingM: number): number {
  return spacingM > 0 ? Math.round(10_000 / spacingM ** 2) : 0;
}

/** The area cleared after the date and the seedlings that replanting it would take. */
export function estimatePrad({ postCutoffHa, years }: ProdesAnalysis, spacingM = 3): PradEstimate {
  const perHectare = seedlingsPerHectare(spacingM);
  return {
    areaToRecoverHa: postCutoffHa,
    seedlings: Math.round(postCutoffHa * perHectare),
    spacingLabel: `${spacingM} m × ${spacingM} m (${perHectare} mudas/ha)`,
    yearsInvolved: years
      .filter(({ consolidated, areaHa }) => !consolidated && areaHa > 0)
      .map(({ year }) => year)
      .reverse(),
  };
}

const declaredAreaKeys = ['num_area', 'Área (ha)', 'area_ha', 'AREA_HA', 'area', 'Área do imóvel (ha)'];

export function readDeclaredAreaHa(properties: Attributes | null | undefined): number | null {
  const areas = declaredAreaKeys.map((key) => readStatedHectares(properties?.[key]));
  return areas.find((area) => area !== undefined) ?? null;
}
