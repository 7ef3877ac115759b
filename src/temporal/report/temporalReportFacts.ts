import { countOf, formatReportHa, joinWords } from '../../core/format';
import { prodesYearColor, prodesYearStrokeColor } from '../../core/prodesYears';
import { compareTexts } from '../compareTexts';
import { coverTitleSize } from '../deforestation/describeProdesReport';
import { isSeenInPart } from '../imagery/shownYear';
import { formatReportDate } from '../reportParts/reportDate';
import type { MapOverlayFeature } from '../reportParts/reportMapPdf';
import { nameReportProperty } from '../reportParts/reportProperty';
import type { TemporalAnalysis } from '../review/areaAnalysis';
import { makesLaudo } from '../review/reportIssuer';
import { campaignStatusLabels, type TemporalClass, temporalClassLabels } from '../review/surveyModel';
import { hasAttachedImage, sceneSourceLine, unknownSource } from './sceneTexts';
import {
  type AreaMetrics,
  type ObservationEvidence,
  type TemporalReportInput,
  trimmed,
} from './temporalReportInput';
import { temporalReportNumber } from './temporalReportNumber';

/** The texts and figures that the pages of the report on a review print. */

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

/** Who signs the report, and what it may therefore be called. */
function describeIssuer({ emitente, analysis }: TemporalReportInput) {
  const isLaudo = makesLaudo(emitente);
  return {
    issuerName: trimmed(emitente?.nome),
    issuerRegistration: trimmed(emitente?.registro),
    issuerArt: trimmed(emitente?.art),
    isLaudo,
    reportTitle: titleReport(isLaudo, analysis.classes),
    reportKind: isLaudo ? 'Laudo técnico' : 'Relatório preliminar',
  };
}

/** The observations in order, and what is said of all their pictures together. */
function describeEvidence(evidence: readonly ObservationEvidence[]) {
  const observations = evidence.toSorted((a, b) => a.year - b.year || compareTexts(a.id ?? '', b.id ?? ''));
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

/** The areas of an analysis. One that was made by an earlier version may lack any of them. */
type AnalysedAreas = Partial<
  Pick<
    TemporalAnalysis,
    | 'grossObservationAreaHa'
    | 'totalAffectedHa'
    | 'uniqueAffectedHa'
    | 'newAffectedHa'
    | 'recurrentAffectedHa'
    | 'temporalYears'
  >
>;

function measureAreas(analysis: AnalysedAreas): AreaMetrics {
  const { grossObservationAreaHa, totalAffectedHa, temporalYears } = analysis;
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
