import { groupBy } from '../../core/lists';
import { joinWords, trimOrEmpty } from '../../core/texts';
import { isSeenInPart } from '../imagery/releases/shownYear';
import { compareTexts } from '../isoDays';
import { formatReportDate, localDayOf } from '../reportParts/reportDate';
import { nameReportProperty } from '../reportParts/reportProperty';
import type { ReviewFigures } from '../review/areas/areaAnalysis';
import { type TemporalClass, temporalClassLabels } from '../review/record/surveyModel';
import { makesLaudo } from '../review/reportIssuer';
import { describeFindings, type ReviewFindings } from './reviewFindings';
import { hasAttachedImage, sceneSourceLine, unknownSource } from './sceneTexts';
import type { AreaMetrics, ObservationEvidence, TemporalReportInput } from './temporalReportInput';
import { temporalReportNumber } from './temporalReportNumber';

/** What several pages of the report on a review print, worked out once from its input. */
export interface TemporalReportFacts {
  input: TemporalReportInput;
  printedNumber: string;
  /** DD/MM/YYYY */
  issueDate: string;
  propertyName: string;
  /** The series of pictures that the user declared; may be empty. */
  imageryText: string;
  /** The maker of the map's background. */
  basemapText: string;
  reportMetrics: AreaMetrics;
  authorship: ReportAuthorship;
  evidence: ReportEvidence;
  findings: ReviewFindings;
}

/** Who signs the report, and what it may therefore be called. */
interface ReportAuthorship {
  issuerName: string;
  issuerRegistration: string;
  issuerArt: string;
  isLaudo: boolean;
  reportTitle: string;
  reportKind: string;
}

interface ReportEvidence {
  /** The earliest year first. */
  observations: readonly ObservationEvidence[];
  /** How many pictures there are of all observations. */
  attachedScenes: number;
  evidenceSources: readonly string[];
  /** Follows any statement on the reviewed years: which of them the pictures show only in part. */
  partNote: string | undefined;
}

export function describeTemporalReport(input: TemporalReportInput): TemporalReportFacts {
  const { analysis, property } = input;
  const issuedAt = trimOrEmpty(input.issuedAt) || new Date().toISOString();
  const reportMetrics = input.areaMetrics ?? measureAreas(analysis);
  const evidence = describeEvidence(input.evidence ?? []);
  return {
    input,
    printedNumber:
      input.reportNumber ??
      temporalReportNumber({
        input,
        // The printed day, not that of the instant: in the evening Greenwich already has the next one.
        issuedOn: localDayOf(issuedAt) ?? issuedAt,
        observations: evidence.observations,
        areaMetrics: reportMetrics,
      }),
    issueDate: formatReportDate(issuedAt),
    propertyName: nameReportProperty(property),
    imageryText: trimOrEmpty(input.imagerySource),
    basemapText: trimOrEmpty(input.basemapSource) || 'Fonte da base cartográfica não informada',
    reportMetrics,
    authorship: describeAuthorship(input),
    evidence,
    findings: describeFindings(analysis, reportMetrics),
  };
}

function describeAuthorship({ emitente, analysis }: TemporalReportInput): ReportAuthorship {
  const isLaudo = makesLaudo(emitente);
  return {
    issuerName: trimOrEmpty(emitente?.nome),
    issuerRegistration: trimOrEmpty(emitente?.registro),
    issuerArt: trimOrEmpty(emitente?.art),
    isLaudo,
    reportTitle: titleReport(isLaudo, analysis.classes),
    reportKind: isLaudo ? 'Laudo técnico' : 'Relatório preliminar',
  };
}

const usualSubject: readonly TemporalClass[] = ['exploracao_seletiva', 'degradacao'];

/** The report's title. It names selective logging and degradation, unless other classes were found. */
export function titleReport(isLaudo: boolean, classes: ReviewFigures['classes']): string {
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

function describeEvidence(evidence: readonly ObservationEvidence[]): ReportEvidence {
  const observations = evidence.toSorted((a, b) => a.year - b.year || compareTexts(a.id ?? '', b.id ?? ''));
  const scenes = observations.flatMap(({ before, after }) => [before, after]);
  const sources = scenes.flatMap((scene) => (scene ? [sceneSourceLine(scene)] : []));
  return {
    observations,
    attachedScenes: scenes.filter(hasAttachedImage).length,
    evidenceSources: [...new Set(sources.filter((source) => source !== unknownSource))],
    partNote: nameYearsSeenInPart(observations),
  };
}

/** A year may have several observations, each with its own pair of pictures. */
function nameYearsSeenInPart(observations: readonly ObservationEvidence[]): string | undefined {
  const dated = observations.flatMap(({ year, before, after }) => {
    const [from, to] = [before?.acquiredAt, after?.acquiredAt];
    return from && to ? { year, pair: [from, to] as const } : [];
  });
  const years = [...groupBy(dated, ({ year }) => year)].flatMap(([year, ofYear]) =>
    isSeenInPart(year, ...ofYear.map(({ pair }) => pair)) ? String(year) : [],
  );
  return years.length > 0 ? `As imagens de ${joinWords(years)} mostram só parte do ano.` : undefined;
}

const measureAreas = (analysis: ReviewFigures): AreaMetrics => ({
  grossHa: analysis.grossObservationAreaHa,
  uniqueHa: analysis.uniqueAffectedHa,
  newHa: analysis.newAffectedHa,
  recurrentHa: analysis.recurrentAffectedHa,
  byYear: analysis.temporalYears.map(({ year, grossAreaHa, uniqueAreaHa, newAreaHa, recurrentAreaHa }) => ({
    year,
    grossHa: grossAreaHa,
    uniqueHa: uniqueAreaHa,
    newHa: newAreaHa,
    recurrentHa: recurrentAreaHa,
  })),
});
