import { countOf, formatDecimal, joinWords } from '../../core/format';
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

/** What the report on a review through the years is given, and what it derives from that before it is laid out. */

export interface SceneEvidence {
  /** Blank for a picture that is not attached. */
  dataUrl?: string;
  /** Where on earth it lies; unknown of a file that somebody attached. */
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
  /** Of its polygons, as rings each. */
  outlines?: readonly (readonly LonLatRing[])[];
  before?: SceneEvidence;
  after?: SceneEvidence;
}

/** Hectares; NaN for what an analysis did not provide. */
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

export function hasAttachedImage(scene: SceneEvidence | undefined): boolean {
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

/** In groups that can be compared by eye. */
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

/** The day that the text begins with, as a report number holds it. */
export function issueDateCode(text: string): string {
  const day = /^\d\d(\d\d)-(\d\d)-(\d\d)/.exec(text);
  if (day) return day.slice(1).join('');
  const parsed = new Date(text);
  return dateCodeOf(Number.isNaN(parsed.getTime()) ? new Date() : parsed);
}

/** What tells a scene from another: its digest, or without one its picture. */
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

/** The same review has the same number; any other date, picture, area or result has another. */
export function temporalReportNumber(
  code: string,
  issuedAt: string,
  campaign: TemporalReportInput['campaign'],
  evidence: readonly ObservationEvidence[],
  areaMetrics: AreaMetrics,
  official: OfficialCrosscheck | undefined,
  others: unknown,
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
    others,
  };
  return numberReport(dateCode, JSON.stringify(fingerprint));
}

/** Which of the last five calendar years were looked at at all: of the others the sum says nothing. */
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

export function describeTemporalReport(input: TemporalReportInput) {
  const { analysis, property, campaign, emitente, officialCrosscheck: crosscheck } = input;
  const issueDate = formatReportDate(trimmed(input.issuedAt) || new Date().toISOString());
  const reportMetrics = input.areaMetrics ?? measureAreas(analysis);
  const { grossHa, uniqueHa, newHa, recurrentHa, byYear = [] } = reportMetrics;
  const observations = (input.evidence ?? []).toSorted(
    (a, b) => a.year - b.year || ((a.id ?? '') < (b.id ?? '') ? -1 : (a.id ?? '') > (b.id ?? '') ? 1 : 0),
  );
  const scenes = observations.flatMap(({ before, after }) => [before, after]);
  const sources = scenes.flatMap((scene) => (scene ? [sceneSourceLine(scene)] : []));
  const seenInPart = observations.flatMap(({ year, before, after }) => {
    const [from, to] = [before?.acquiredAt, after?.acquiredAt];
    return from && to && isSeenInPart(year, from, to) ? String(year) : [];
  });
  const outlined = observations.flatMap(({ year, outlines = [] }) =>
    outlines.map((rings) => ({ year, rings })),
  );
  const propertyName = nameReportProperty(property);
  const [issuerName, issuerRegistration, issuerArt] = [emitente?.nome, emitente?.registro, emitente?.art].map(
    trimmed,
  ) as [string, string, string];
  const isLaudo = Boolean(issuerName && issuerRegistration && issuerArt);
  const positiveYears = new Set(analysis.years.flatMap(({ year, areaHa }) => (areaHa > 0 ? [year] : [])));
  return {
    input,
    analysis,
    property,
    crosscheck,
    imageryText: trimmed(input.imagerySource),
    basemapText: trimmed(input.basemapSource) || 'Fonte da base cartográfica não informada',
    issueDate,
    reportMetrics,
    physicalMetricsKnown: [uniqueHa, newHa, recurrentHa].every(Number.isFinite),
    yearMetrics: byYear.toSorted((a, b) => a.year - b.year),
    observations,
    attachedScenes: scenes.filter(hasAttachedImage).length,
    evidenceSources: [...new Set(sources.filter((source) => source !== unknownSource))],
    anyOfficial: Boolean(crosscheck?.prodes || crosscheck?.deter || crosscheck?.ibama),
    printedNumber:
      input.reportNumber ??
      temporalReportNumber(
        property.code || property.label || 'sem-codigo',
        // The day that is printed: late in the evening another one has begun in Greenwich.
        issueDate.split('/').reverse().join('-'),
        campaign,
        observations,
        reportMetrics,
        crosscheck,
        [emitente, property, input.imagerySource, input.interpretationMethod, analysis.years],
      ),
    campaignName: trimmed(campaign?.name) || 'Campanha não informada',
    campaignStatus: campaign?.status ? campaignStatusLabels[campaign.status] : 'não informado',
    campaignReviewer: trimmed(campaign?.reviewer) || 'não informado',
    issuerName,
    issuerRegistration,
    issuerArt,
    isLaudo,
    reportTitle: titleReport(isLaudo, analysis.classes),
    reportKind: isLaudo ? 'Laudo técnico' : 'Relatório preliminar',
    propertyName,
    propertyNameSize: coverTitleSize(propertyName),
    locationText: [property.municipio, property.uf].filter(Boolean).join(' — '),
    hasPositiveArea: grossHa > 0,
    classSummary: joinWords(
      analysis.classes.map(({ label, areaHa }) => `${label.toLowerCase()} (${formatDecimal(areaHa, 2)} ha)`),
    ),
    /** The answer to "when, and how much?". */
    yearSummary: analysis.years
      .filter(({ areaHa }) => areaHa > 0)
      .toSorted((a, b) => a.year - b.year)
      .map(({ year, areaHa }) => `${year}\u00a0(${formatDecimal(areaHa, 2)}\u00a0ha)`)
      .join(', '),
    /** Follows every sentence on how much was found. */
    outsideNote:
      analysis.discardedOutside > 0
        ? ` ${countOf(analysis.discardedOutside, 'polígono fora do imóvel não foi contado', 'polígonos fora do imóvel não foram contados')}.`
        : '',
    /** Follows what is said of the reviewed years. */
    partNote: seenInPart.length > 0 ? ` As imagens de ${joinWords(seenInPart)} mostram só parte do ano.` : '',
    reviewedWithoutPositive:
      analysis.reviewedYears.filter((year) => !positiveYears.has(year)).join(' · ') || 'Nenhum',
    // As they were drawn: the analysis has them in pieces, whose sides would lie across them.
    mapOverlays: (outlined.length > 0 ? outlined : analysis.mapFeatures)
      .toSorted((a, b) => a.year - b.year)
      .map(
        ({ year, rings }): MapOverlayFeature => ({
          rings,
          fill: prodesYearColor(year),
          fillOpacity: 0.74,
          stroke: prodesYearStrokeColor(year),
          strokeWidth: 0.7,
        }),
      ),
  };
}

const usualSubject: readonly TemporalClass[] = ['exploracao_seletiva', 'degradacao'];
/** A clearing isn't announced as selective logging. */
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
