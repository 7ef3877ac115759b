import { formatReportHa } from '../../core/format';
import { isPostCutoffYear, prodesYearColor, prodesYearStrokeColor } from '../../core/prodesYears';
import type { FeatureGeometry } from '../../core/publicFeature';
import type { YearAreaRow } from '../reportParts/areaRows';
import type { MapOverlayFeature, SatelliteBackdrop } from '../reportParts/reportMapPdf';
import { dateCodeOf, numberReport } from '../reportParts/reportNumber';
import { nameReportProperty, type ReportProperty } from '../reportParts/reportProperty';
import type { ProdesReportContext } from './buildProdesReport';
import type { DeterSummary } from './deterAlerts';
import { orderByArea, type ProdesAnalysis, type ProdesTrend } from './prodesAnalysis';
import { oneYearBefore } from './prodesAttributes';
import {
  classifyProdesProperty,
  estimatePrad,
  hasUndated,
  type PradEstimate,
  type ProdesClassification,
} from './prodesVerdict';

/** What the deforestation report derives from its input before it is laid out. */

/** The same content has the same number on the same day; any other content or day has another. */
export function reportNumberFor(
  { analysis, deter, property, collection }: ProdesReportContext,
  today = new Date(),
): string {
  const { clippedByYear, clippedUndated, clippedEmbargo, ...figures } = analysis;
  const content = JSON.stringify([property, collection, figures, deter && { ...deter, clipped: [] }]);
  return numberReport(dateCodeOf(today), content);
}

/** Day, month and year of an ISO date. */
export function formatIsoDay(text: string | null | undefined): string {
  if (!text || text.length < 10) return '—';
  return `${text.slice(8, 10)}/${text.slice(5, 7)}/${text.slice(0, 4)}`;
}

/** The sources that were read completely, as the cover lists them. */
export function listAnswered({
  wereEmbargoesRead,
  deter,
}: Pick<ProdesReportDocument, 'wereEmbargoesRead' | 'deter'>): string[] {
  return [
    'PRODES/INPE',
    ...(wereEmbargoesRead ? ['Embargos IBAMA'] : []),
    ...(deter?.available && deter.isWhole !== false ? ['Alertas DETER'] : []),
  ];
}

/** The last year that the map covers in the region, which may be long after the latest clearing on the property. */
export function describeReach({ prodesLatestYear }: ProdesReportContext['collection']): string {
  return prodesLatestYear ? `registros até ${prodesLatestYear} nesta região` : '';
}

/** The twelve months up to the latest alert, over which areas are summed: they may be years ago. */
export function describeAlertYear(lastDate: string | null): string {
  return lastDate ? `de ${formatIsoDay(oneYearBefore(lastDate))} a ${formatIsoDay(lastDate)}` : ' ';
}

/** Explains the property's area when the registry declares another one; empty when both agree. */
export function describeMeasuredArea({
  propertyAreaHa,
  declaredAreaHa,
}: Pick<ProdesAnalysis, 'propertyAreaHa' | 'declaredAreaHa'>): string {
  if (!declaredAreaHa) return '';
  const measured = formatReportHa(propertyAreaHa);
  const declared = formatReportHa(declaredAreaHa);
  if (measured === declared) return '';
  return ` O perímetro, medido do mesmo modo, tem ${measured} ha; o cadastro declara ${declared} ha. Os percentuais referem-se à área medida.`;
}

const trendLabels: Record<ProdesTrend, string> = {
  alta: 'EM ALTA',
  queda: 'EM QUEDA',
  estavel: 'ESTÁVEL',
  indefinida: 'SÉRIE CURTA',
};

/** The trend of the years with clearings, with the last of them, which may be long ago. */
export const describeTrend = ({ trend, lastYear }: Pick<ProdesAnalysis, 'trend' | 'lastYear'>) =>
  `TENDÊNCIA${trend === 'indefinida' ? '' : ` ATÉ ${lastYear}`}: ${trendLabels[trend]}`;

const embargoRed = '#FF3B3B';
const mostHighlights = 9;

export interface ProdesReportInput {
  context: ProdesReportContext;
  propertyGeometry: FeatureGeometry;
  satellite?: SatelliteBackdrop | null;
  coverSatellite?: SatelliteBackdrop | null;
  reportNumber: string;
  /** Who made the satellite pictures. */
  basemapSource: string;
  /** The day of issue as the report prints it. */
  issuedOn: string;
  /** The program's own web address. */
  appAddress: string;
}

export interface ProdesReportDocument extends ProdesReportInput {
  analysis: ProdesAnalysis;
  deter: DeterSummary | null;
  property: ReportProperty;
  /** Whether the embargoes were read completely: only then may the report say that there is none. */
  wereEmbargoesRead: boolean;
  classification: ProdesClassification;
  prad: PradEstimate;
  title: string;
  place: string;
  highlights: YearAreaRow[];
  layers: Record<'main' | 'before' | 'after' | 'embargoes' | 'deter', MapOverlayFeature[]>;
}

export function describeProdesReport(input: ProdesReportInput): ProdesReportDocument {
  const { analysis, deter, property, collection } = input.context;
  const wereEmbargoesRead = collection.embargoChunks >= 0;
  // Later years are drawn over earlier ones.
  const mapFeatures = analysis.mapFeatures.toSorted((a, b) => a.year - b.year);
  const byYear = (strokeWidth: number, fillOpacity: number, isShown: (year: number) => boolean) =>
    mapFeatures
      .filter(({ year }) => isShown(year))
      .map(
        ({ year, rings }): MapOverlayFeature => ({
          rings,
          fill: prodesYearColor(year),
          fillOpacity,
          stroke: prodesYearStrokeColor(year),
          strokeWidth,
        }),
      );
  const embargoes = analysis.mapEmbargoFeatures.map(
    ({ rings }): MapOverlayFeature => ({
      rings,
      fill: embargoRed,
      fillOpacity: 0.15,
      stroke: embargoRed,
      strokeWidth: 1.8,
      dashed: true,
    }),
  );
  const deterColor = (category: string) =>
    deter?.types.find((type) => type.category === category)?.color ?? '#EA580C';
  return {
    ...input,
    analysis,
    deter,
    property,
    wereEmbargoesRead,
    classification: classifyReport(analysis, collection, deter),
    prad: estimatePrad(analysis, 3),
    title: nameReportProperty(property),
    place: [property.municipio, property.uf].filter(Boolean).join(' — '),
    highlights: orderByArea(analysis.years)
      .slice(0, mostHighlights)
      .sort((a, b) => a.year - b.year),
    layers: {
      main: [...byYear(0.7, 0.74, () => true), ...embargoes],
      before: byYear(0.6, 0.78, (year) => !isPostCutoffYear(year)),
      after: byYear(0.6, 0.78, isPostCutoffYear),
      embargoes,
      deter: (deter?.mapFeatures ?? []).map(({ category, rings }) => ({
        rings,
        fill: deterColor(category),
        fillOpacity: 0.6,
        stroke: deterColor(category),
        strokeWidth: 0.8,
      })),
    },
  };
}

/** The hectares cleared according to alerts, which come months before the yearly map. */
export const measureAlertedClearing = (deter: DeterSummary | null): number =>
  deter ? deter.desmatamentoHa + deter.mineracaoHa : 0;

/** A sentence that goes with any statement that nothing was cleared lately; empty without such alerts. */
export function describeAlertedClearing(deter: DeterSummary | null): string {
  const alertedHa = measureAlertedClearing(deter);
  return alertedHa > 0
    ? `Há, porém, alertas DETER de supressão no imóvel (${formatReportHa(alertedHa)} ha), que precisam ser verificados.`
    : '';
}

/**
 * Whether the map has nothing at all in the region. There are clearings nearly everywhere, so it may be missing there.
 */
export const isRegionBlank = ({ prodesChunks }: ProdesReportContext['collection']) => prodesChunks === 0;
export const regionBlankText =
  'A base PRODES consultada não tem nenhum registro nesta região: confirme na fonte oficial se ela já foi mapeada.';

/** The property's classification, with a warning when a source couldn't be read or alerts tell of newer clearings. */
function classifyReport(
  analysis: ProdesAnalysis,
  collection: ProdesReportContext['collection'],
  deter: DeterSummary | null,
): ProdesClassification {
  const classification = classifyProdesProperty(analysis);
  const { level, summary } = classification;
  if (level === 'critico') return classification;
  const isAlerted = measureAlertedClearing(deter) > 0 && classification.tone === 'ok';
  const reservations = [
    isRegionBlank(collection) && regionBlankText,
    isAlerted && describeAlertedClearing(deter),
    collection.embargoChunks < 0 &&
      'A base de embargos do IBAMA não pôde ser consultada por inteiro nesta emissão.',
  ].filter(Boolean);
  if (reservations.length === 0) return classification;
  return {
    ...classification,
    ...(isAlerted && { level: 'atencao', title: 'Alertas DETER a verificar' }),
    tone: 'warn',
    summary: [summary, ...reservations].join(' '),
  };
}

/** The label over the chapter on replanting when the yearly map requires none: whether something else may. */
export function judgeLiability({
  analysis,
  deter,
  wereEmbargoesRead,
  context,
}: Pick<ProdesReportDocument, 'analysis' | 'deter' | 'wereEmbargoesRead' | 'context'>): {
  tone: 'warn' | 'neutro' | 'ok';
  label: string;
} {
  if (hasUndated(analysis)) return { tone: 'warn', label: 'SUPRESSÃO SEM ANO INFORMADO' };
  if (analysis.embargos.length > 0) return { tone: 'warn', label: 'EMBARGO A REGULARIZAR' };
  if (measureAlertedClearing(deter) > 0) return { tone: 'warn', label: 'ALERTAS DETER A VERIFICAR' };
  if (isRegionBlank(context.collection)) return { tone: 'neutro', label: 'REGIÃO SEM REGISTROS NA BASE' };
  // Any alert counts here, since degradation and logging may be a liability as well.
  return wereEmbargoesRead && deter?.available && deter.isWhole !== false && deter.totalAlerts === 0
    ? { tone: 'ok', label: 'SEM PASSIVO IDENTIFICADO' }
    : { tone: 'neutro', label: 'SEM PASSIVO NO PRODES' };
}
