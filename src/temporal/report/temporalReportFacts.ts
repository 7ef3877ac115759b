import { countOf, formatDecimal, formatReportHa, joinWords } from '../../core/format';
import { cyrb128Hex } from '../../core/hashText';
import { prodesYearColor, prodesYearStrokeColor } from '../../core/prodesYears';
import type { FeatureGeometry, LonLatRing } from '../../core/publicFeature';
import { coverTitleSize } from '../deforestation/describeProdesReport';
import { isSeenInPart } from '../imagery/shownYear';
import { formatReportDate } from '../reportParts/reportDate';
import type { Frame, MapOverlayFeature, SatelliteBackdrop } from '../reportParts/reportMapPdf';
import { dateCodeOf, numberReport } from '../reportParts/reportNumber';
import { nameReportProperty, type ReportProperty } from '../reportParts/reportProperty';
import type { TemporalAnalysis } from '../review/areaAnalysis';
import type { OfficialCrosscheck } from '../review/officialCrosscheck';
import type { ReportIssuer } from '../review/reportIssuer';
import {
  campaignStatusLabels,
  type TemporalCampaign,
  type TemporalClass,
  temporalClassLabels,
} from '../review/surveyModel';

/** The input of the report on a review through the years, and the texts and figures that its pages print. */

export interface SceneEvidence {
  /** Blank or missing when no picture is attached. */
  dataUrl?: string;
  /** The place of the picture on earth; unknown for a file that the user attached. */
  box?: Frame;
  acquiredAt?: string;
  provider?: string;
  sensor?: string;
  product?: string;
  attribution?: string;
  sceneId?: string;
  reference?: string;
  spatialResolutionM?: number;
  cloudCoverPct?: number;
  fileName?: string;
  /** Bytes. */
  fileSize?: number;
  sha256?: string;
  integrity?: 'verified' | 'hash_recorded' | 'not_verified' | 'mismatch';
}

export interface ObservationEvidence {
  id?: string;
  year: number;
  label?: string;
  classLabel?: string;
  /** When the interpreter noted it. */
  detectedAt?: string;
  interpretationMethod?: string;
  notes?: string;
  /** The rings of each of its polygons. */
  outlines?: readonly (readonly LonLatRing[])[];
  before?: SceneEvidence;
  after?: SceneEvidence;
}

/** Areas in hectares; NaN when the analysis doesn't have one. */
export interface AreaMetrics {
  grossHa: number;
  uniqueHa: number;
  newHa: number;
  recurrentHa: number;
  byYear?: ({ year: number } & Omit<AreaMetrics, 'byYear'>)[];
}

export interface TemporalReportInput {
  analysis: TemporalAnalysis;
  property: ReportProperty;
  propertyGeometry: FeatureGeometry;
  satellite?: SatelliteBackdrop | null;
  coverSatellite?: SatelliteBackdrop | null;
  emitente?: ReportIssuer | null;
  imagerySource: string;
  basemapSource?: string;
  issuedAt?: string;
  areaMetrics?: AreaMetrics;
  evidence?: readonly ObservationEvidence[];
  officialCrosscheck?: OfficialCrosscheck;
  reportNumber?: string;
  campaign?: Pick<TemporalCampaign, 'name'> & Partial<Pick<TemporalCampaign, 'id' | 'status' | 'reviewer'>>;
  interpretationMethod?: string;
}

const trimmed = (text: string | null | undefined) => text?.trim() ?? '';

// --- Texts ---

export type AttachedScene = SceneEvidence & { dataUrl: string };

export function hasAttachedImage(scene: SceneEvidence | undefined): scene is AttachedScene {
  return trimmed(scene?.dataUrl) !== '';
}

const unknownSource = 'Fonte não informada';

export function sceneSourceLine(scene: SceneEvidence | undefined): string {
  const parts = [scene?.provider, scene?.sensor, scene?.product].map(trimmed).filter(Boolean);
  return parts.join(' · ') || trimmed(scene?.attribution) || unknownSource;
}

const isFiniteNumber = (value: number | undefined): value is number => Number.isFinite(value);

export function sceneMetadataLine(scene: SceneEvidence | undefined): string {
  if (!scene) return 'Metadados não informados';
  const { spatialResolutionM, cloudCoverPct } = scene;
  const identifier = trimmed(scene.sceneId ?? scene.reference);
  return (
    [
      ...(identifier ? [`Cena ${identifier}`] : []),
      ...(isFiniteNumber(spatialResolutionM) ? [`${formatDecimal(spatialResolutionM, 1)} m`] : []),
      ...(isFiniteNumber(cloudCoverPct) ? [`nuvens ${formatDecimal(cloudCoverPct, 1)}%`] : []),
    ].join(' · ') || 'Metadados complementares não informados'
  );
}

export function formatFileSize(bytes: number | undefined): string {
  if (!isFiniteNumber(bytes) || bytes < 0) return '';
  if (bytes < 1024) return `${Math.round(bytes)} B`;
  return bytes < 1024 ** 2
    ? `${formatDecimal(bytes / 1024, 1)} KB`
    : `${formatDecimal(bytes / 1024 ** 2, 2)} MB`;
}

/** Writes a digest in groups of eight characters, which can be compared by eye. */
export function groupDigest(digest: string | undefined): string {
  return (
    trimmed(digest)
      .toLowerCase()
      .match(/.{1,8}/g)
      ?.join(' ') ?? ''
  );
}

export function integrityLine(scene: SceneEvidence | undefined): string {
  switch (scene?.integrity) {
    case 'verified':
      return 'Integridade: verificada na emissão';
    case 'mismatch':
      return 'Integridade: DIVERGENTE';
    case 'not_verified':
      return 'Integridade: não verificada';
    default:
      return scene?.integrity || trimmed(scene?.sha256) ? 'Integridade: hash registrado; não revalidado' : '';
  }
}

// --- The report's number ---

/** The day of an ISO date as YYMMDD, for the report's number. */
export function issueDateCode(text: string): string {
  const day = /^\d\d(\d\d)-(\d\d)-(\d\d)/.exec(text);
  if (day) return day.slice(1).join('');
  const parsed = new Date(text);
  return dateCodeOf(Number.isNaN(parsed.getTime()) ? new Date() : parsed);
}

/** The details that tell one scene from another; a picture without a digest counts by its content. */
function sceneFingerprint(scene: SceneEvidence | undefined) {
  if (!scene) return null;
  const sha256 = trimmed(scene.sha256).toLowerCase();
  const { dataUrl = '' } = scene;
  return {
    acquiredAt: trimmed(scene.acquiredAt),
    provider: trimmed(scene.provider),
    sensor: trimmed(scene.sensor),
    product: trimmed(scene.product),
    sceneId: trimmed(scene.sceneId) || trimmed(scene.reference),
    resolutionM: scene.spatialResolutionM ?? null,
    cloudCoverPct: scene.cloudCoverPct ?? null,
    fileName: trimmed(scene.fileName),
    fileSize: scene.fileSize ?? null,
    sha256,
    integrity: scene.integrity ?? null,
    embeddedImageFingerprint: !sha256 && dataUrl.trim() ? `${dataUrl.length}:${cyrb128Hex(dataUrl)}` : '',
  };
}

/** The other contents that the report prints: they count for its number too. */
type PrintedContent = Pick<
  TemporalReportInput,
  'emitente' | 'property' | 'imagerySource' | 'interpretationMethod' | 'analysis'
>;

/** The same review has the same number; any other date, picture, area or text gives another one. */
export function temporalReportNumber(
  code: string,
  issuedAt: string,
  campaign: TemporalReportInput['campaign'],
  evidence: readonly ObservationEvidence[],
  areaMetrics: AreaMetrics,
  official: OfficialCrosscheck | undefined,
  { emitente, property, imagerySource, interpretationMethod, analysis }: PrintedContent,
): string {
  const dateCode = issueDateCode(issuedAt);
  const fingerprint = {
    code,
    issuedAt: dateCode,
    campaign: campaign
      ? {
          id: trimmed(campaign.id),
          name: trimmed(campaign.name),
          status: trimmed(campaign.status),
          reviewer: trimmed(campaign.reviewer),
        }
      : null,
    evidence: evidence.map((observation) => ({
      id: trimmed(observation.id),
      year: observation.year,
      label: trimmed(observation.label),
      classLabel: trimmed(observation.classLabel),
      detectedAt: trimmed(observation.detectedAt),
      interpretationMethod: trimmed(observation.interpretationMethod),
      before: sceneFingerprint(observation.before),
      after: sceneFingerprint(observation.after),
      notes: trimmed(observation.notes),
      outlines: observation.outlines,
    })),
    areaMetrics,
    official: official ?? null,
    others: [emitente, property, imagerySource, interpretationMethod, analysis.years],
  };
  return numberReport(dateCode, JSON.stringify(fingerprint));
}

/** Which of the last five calendar years were reviewed: the sum of the recent years covers only these. */
export function describeWindow({
  recentFromYear,
  lastYear,
  years,
}: Pick<TemporalAnalysis, 'recentFromYear' | 'lastYear' | 'years'>): string {
  if (recentFromYear === null || lastYear === null) return ' ';
  const known = years.map(({ year }) => year).filter((year) => year >= recentFromYear);
  return known.length === lastYear - recentFromYear + 1
    ? `de ${recentFromYear} a ${lastYear}`
    : `só de ${joinWords(known.map(String))}: os outros anos não foram revisados`;
}

// --- What the pages show ---

export type TemporalReportFacts = ReturnType<typeof describeTemporalReport>;

/** Everything that the pages print of a review. */
export function describeTemporalReport(input: TemporalReportInput) {
  const { analysis, property, campaign, officialCrosscheck: crosscheck } = input;
  const issueDate = formatReportDate(trimmed(input.issuedAt) || new Date().toISOString());
  const reportMetrics = input.areaMetrics ?? measureAreas(analysis);
  const { grossHa, uniqueHa, newHa, recurrentHa, byYear = [] } = reportMetrics;
  const evidence = describeEvidence(input.evidence ?? []);
  const propertyName = nameReportProperty(property);
  return {
    input,
    analysis,
    property,
    crosscheck,
    issueDate,
    printedNumber:
      input.reportNumber ??
      temporalReportNumber(
        property.code || property.label || 'sem-codigo',
        // The printed day, not that of the instant: in the evening Greenwich already has the next one.
        issueDate.split('/').reverse().join('-'),
        campaign,
        evidence.observations,
        reportMetrics,
        crosscheck,
        input,
      ),
    propertyName,
    propertyNameSize: coverTitleSize(propertyName),
    locationText: [property.municipio, property.uf].filter(Boolean).join(' — '),
    imageryText: trimmed(input.imagerySource),
    basemapText: trimmed(input.basemapSource) || 'Fonte da base cartográfica não informada',
    campaignName: trimmed(campaign?.name) || 'Campanha não informada',
    campaignStatus: campaign?.status ? campaignStatusLabels[campaign.status] : 'não informado',
    campaignReviewer: trimmed(campaign?.reviewer) || 'não informado',
    anyOfficial: Boolean(crosscheck?.prodes || crosscheck?.deter || crosscheck?.ibama),
    reportMetrics,
    hasPositiveArea: grossHa > 0,
    physicalMetricsKnown: [uniqueHa, newHa, recurrentHa].every(Number.isFinite),
    yearMetrics: byYear.toSorted((a, b) => a.year - b.year),
    ...describeIssuer(input),
    ...evidence,
    ...describeFindings(analysis),
    mapOverlays: listOverlays(evidence.observations, analysis),
  };
}

/** Who signs the report. Only with name, registration and ART together is it a laudo. */
function describeIssuer({ emitente, analysis }: TemporalReportInput) {
  const issuerName = trimmed(emitente?.nome);
  const issuerRegistration = trimmed(emitente?.registro);
  const issuerArt = trimmed(emitente?.art);
  const isLaudo = Boolean(issuerName && issuerRegistration && issuerArt);
  return {
    issuerName,
    issuerRegistration,
    issuerArt,
    isLaudo,
    reportTitle: titleReport(isLaudo, analysis.classes),
    reportKind: isLaudo ? 'Laudo técnico' : 'Relatório preliminar',
  };
}

/** The observations in order, and what is said of all their pictures together. */
function describeEvidence(evidence: readonly ObservationEvidence[]) {
  const observations = evidence.toSorted(
    (a, b) => a.year - b.year || ((a.id ?? '') < (b.id ?? '') ? -1 : (a.id ?? '') > (b.id ?? '') ? 1 : 0),
  );
  const scenes = observations.flatMap(({ before, after }) => [before, after]);
  const sources = scenes.flatMap((scene) => (scene ? [sceneSourceLine(scene)] : []));
  const seenInPart = observations.flatMap(({ year, before, after }) => {
    const [from, to] = [before?.acquiredAt, after?.acquiredAt];
    return from && to && isSeenInPart(year, from, to) ? String(year) : [];
  });
  return {
    observations,
    attachedScenes: scenes.filter(hasAttachedImage).length,
    evidenceSources: [...new Set(sources.filter((source) => source !== unknownSource))],
    /** A sentence that follows any statement on the reviewed years. */
    partNote: seenInPart.length > 0 ? ` As imagens de ${joinWords(seenInPart)} mostram só parte do ano.` : '',
  };
}

/** The findings in words: how much of which class, and in which years. */
function describeFindings({ classes, years, discardedOutside, reviewedYears }: TemporalAnalysis) {
  const positive = years.filter(({ areaHa }) => areaHa > 0).toSorted((a, b) => a.year - b.year);
  const positiveYears = new Set(positive.map(({ year }) => year));
  return {
    classSummary: joinWords(
      classes.map(({ label, areaHa }) => `${label.toLowerCase()} (${formatReportHa(areaHa)} ha)`),
    ),
    yearSummary: positive
      .map(({ year, areaHa }) => `${year}\u00a0(${formatReportHa(areaHa)}\u00a0ha)`)
      .join(', '),
    /** A sentence that follows any statement on how much was found. */
    outsideNote:
      discardedOutside > 0
        ? ` ${countOf(discardedOutside, 'polígono fora do imóvel não foi contado', 'polígonos fora do imóvel não foram contados')}.`
        : '',
    reviewedWithoutPositive: reviewedYears.filter((year) => !positiveYears.has(year)).join(' · ') || 'Nenhum',
  };
}

/**
 * The polygons for the map, as they were drawn. Those of the analysis are cut into pieces, whose edges would show: they
 * are only used without the drawn ones.
 */
function listOverlays(
  observations: readonly ObservationEvidence[],
  { mapFeatures }: TemporalAnalysis,
): MapOverlayFeature[] {
  const drawn = observations.flatMap(({ year, outlines = [] }) => outlines.map((rings) => ({ year, rings })));
  return (drawn.length > 0 ? drawn : mapFeatures)
    .toSorted((a, b) => a.year - b.year)
    .map(({ year, rings }) => ({
      rings,
      fill: prodesYearColor(year),
      fillOpacity: 0.74,
      stroke: prodesYearStrokeColor(year),
      strokeWidth: 0.7,
    }));
}

const usualSubject: readonly TemporalClass[] = ['exploracao_seletiva', 'degradacao'];

/** The report's title. It names selective logging and degradation, unless other classes were found. */
export function titleReport(isLaudo: boolean, classes: TemporalAnalysis['classes']): string {
  const subject = classes.every(({ classe }) => usualSubject.includes(classe))
    ? 'Exploração Seletiva e Degradação'
    : joinWords(
        classes.map(({ classe }) =>
          temporalClassLabels[classe].replace(/ ./g, (initial) => initial.toUpperCase()),
        ),
      );
  return isLaudo
    ? `Laudo Técnico de Fotointerpretação Temporal - ${subject}`
    : `Relatório Preliminar de Fotointerpretação Temporal - ${subject}; sem responsabilidade técnica informada`;
}

/** The areas of the analysis. One that was made by an earlier version may lack some of them. */
function measureAreas(analysis: TemporalAnalysis): AreaMetrics {
  const { grossObservationAreaHa, totalAffectedHa, temporalYears } = analysis as Partial<TemporalAnalysis>;
  return {
    grossHa: grossObservationAreaHa ?? totalAffectedHa ?? 0,
    uniqueHa: analysis.uniqueAffectedHa ?? Number.NaN,
    newHa: analysis.newAffectedHa ?? Number.NaN,
    recurrentHa: analysis.recurrentAffectedHa ?? Number.NaN,
    ...(temporalYears && {
      byYear: temporalYears.map(({ year, grossAreaHa, uniqueAreaHa, newAreaHa, recurrentAreaHa }) => ({
        year,
        grossHa: grossAreaHa,
        uniqueHa: uniqueAreaHa,
        newHa: newAreaHa,
        recurrentHa: recurrentAreaHa,
      })),
    }),
  };
}
