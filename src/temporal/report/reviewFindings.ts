/*
 * Puts the figures of a review into Portuguese sentences for its report. `describeFindings`
 * prepares the phrases on classes, years and discarded polygons; `summarizeFindings` and
 * `concludeReport` then build the cover text and the conclusion from them, each choosing its
 * wording by whether area was found and whether years were reviewed. Optional notes are
 * `undefined` when there is nothing to say and drop out when the sentences are joined.
 * `describeWindow` stands apart and words only the span of recent years.
 */
import { countOf } from '../../core/format/format';
import { formatReportHa } from '../../core/format/formatHectares';
import { joinWords } from '../../core/texts';
import type { ReviewFigures } from '../review/areas/areaAnalysis';
import type { AreaMetrics, TemporalReportInput } from './temporalReportInput';

/** What a review found, in the words of its report. */

export interface ReviewFindings {
  /**
   * Selects the branch in both texts below. It comes from the gross area, not from the number of
   * polygons.
   */
  hasPositiveArea: boolean;
  /** How much of which class. */
  classSummary: string;
  /** How much in which year. */
  yearSummary: string;
  /** Follows any statement on how much was found: how many polygons lie outside the property. */
  outsideNote: string | undefined;
  /** The years in which nothing was found. */
  reviewedWithoutPositive: string;
}

export function describeFindings(
  { classes, years, discardedOutside, reviewedYears }: ReviewFigures,
  { grossHa }: AreaMetrics,
): ReviewFindings {
  // Years without area are dropped and the rest sorted upwards: 2019 with 1.5 ha, 2012 with 0 and
  // 2015 with 3 become 2015, 2019. `toSorted` works on a copy, so the caller's figures keep their
  // order.
  const positive = years.filter(({ areaHa }) => areaHa > 0).toSorted((a, b) => a.year - b.year);
  // Used to subtract these years from the reviewed ones: with 2015, 2016 and 2019 reviewed and
  // area in 2015 and 2019, "2016" remains. A reviewed year whose area is 0 remains too.
  const positiveYears = new Set(positive.map(({ year }) => year));
  // The non-breaking spaces in `yearSummary` keep a year, its area and the unit on one line.
  // "Nenhum" covers two cases: every reviewed year has area, or no year was reviewed.
  return {
    hasPositiveArea: grossHa > 0,
    classSummary: joinWords(
      classes.map(({ label, areaHa }) => `${label.toLowerCase()} (${formatReportHa(areaHa)} ha)`),
    ),
    yearSummary: positive
      .map(({ year, areaHa }) => `${year}\u00a0(${formatReportHa(areaHa)}\u00a0ha)`)
      .join(', '),
    outsideNote:
      discardedOutside > 0
        ? `${countOf(discardedOutside, 'polígono fora do imóvel não foi contado', 'polígonos fora do imóvel não foram contados')}.`
        : undefined,
    reviewedWithoutPositive: reviewedYears.filter((year) => !positiveYears.has(year)).join(' · ') || 'Nenhum',
  };
}

/** Which of the last five calendar years were reviewed: the sum of the recent years covers only these. */
export function describeWindow({
  recentFromYear,
  lastYear,
  years,
}: Pick<ReviewFigures, 'recentFromYear' | 'lastYear' | 'years'>): string | undefined {
  if (recentFromYear === null || lastYear === null) return undefined;
  // Only the lower end is filtered. The comparison of counts below therefore needs each year once
  // and none after `lastYear`. From 2020 to 2024 it expects 2024 - 2020 + 1 = 5 years; with just
  // 2020, 2022 and 2024 there are 3, so those are named instead of the span.
  const known = years.map(({ year }) => year).filter((year) => year >= recentFromYear);
  return known.length === lastYear - recentFromYear + 1
    ? `de ${recentFromYear} a ${lastYear}`
    : `só de ${joinWords(known.map(String))}: os outros anos não foram revisados`;
}

/**
 * The part of the report facts that both text writers read. Keeping it narrow lets them take the
 * full facts or a small object alike.
 */
interface ReviewedSeries {
  input: Pick<TemporalReportInput, 'analysis'>;
  findings: ReviewFindings;
  evidence: { partNote: string | undefined };
}

/**
 * Drops `undefined` and empty texts before joining, so a missing note leaves no double space. Each
 * sentence brings its own full stop, and the order of the arguments is the order of reading.
 */
const joinSentences = (...sentences: (string | undefined)[]) => sentences.filter(Boolean).join(' ');

/** What was found, in two or three sentences for the cover. */
export function summarizeFindings({ input, findings, evidence: { partNote } }: ReviewedSeries): string {
  const { totalVectors, yearsWithIntervention, reviewedYears } = input.analysis;
  const { hasPositiveArea, classSummary, yearSummary, outsideNote } = findings;
  const reviewed = reviewedYears.length;
  if (hasPositiveArea) {
    const vectors = countOf(
      totalVectors,
      'polígono vetorizado ou importado',
      'polígonos vetorizados ou importados',
    );
    const years = countOf(yearsWithIntervention, 'ano informado', 'anos informados');
    // The verb belongs to the counted phrase because it has to agree with the number. Zero needs a
    // sentence of its own, "Nenhum ano teve".
    const reviews = reviewed === 0 ? 'Nenhum ano teve' : countOf(reviewed, 'ano teve', 'anos tiveram');
    return joinSentences(
      `${vectors} pelo usuário em ${years}.`,
      `${reviews} revisão confirmada separadamente.`,
      `Classes interpretativas: ${classSummary}.`,
      `Por ano: ${yearSummary}.`,
      outsideNote,
      partNote,
    );
  }
  const found =
    reviewed === 0
      ? 'Nenhum ano teve revisão confirmada.'
      : `${countOf(reviewed, 'ano')} com revisão confirmada, sem polígonos positivos registrados.`;
  // The note on polygons outside the property is kept here too, since it explains why drawn
  // polygons may have led to no area.
  return joinSentences(found, outsideNote, partNote, 'A ausência não constitui certidão negativa.');
}

/** The conclusion on the last page, with what it is no proof of. */
export function concludeReport({ input, findings, evidence: { partNote } }: ReviewedSeries): string {
  const { totalVectors, yearsWithIntervention, reviewedYears } = input.analysis;
  const { hasPositiveArea, classSummary, yearSummary, outsideNote } = findings;
  if (hasPositiveArea) {
    // The participle stands apart from the counted noun, so its agreement is settled here: 1 gives
    // "classificado", other counts "classificados".
    const classified = totalVectors === 1 ? 'classificado' : 'classificados';
    return joinSentences(
      `O conjunto contém ${countOf(totalVectors, 'polígono válido', 'polígonos válidos')} em ${countOf(yearsWithIntervention, 'ano')}, ${classified} interpretativamente como ${classSummary}.`,
      `Por ano: ${yearSummary}.`,
      outsideNote,
      partNote,
      'Esses resultados descrevem as observações informadas e não constituem diagnóstico ambiental ou conclusão jurídica.',
    );
  }
  if (reviewedYears.length > 0) {
    // The number is printed only in the plural: one year reads "no ano com revisão confirmada",
    // three read "nos 3 anos com revisão confirmada".
    const years = reviewedYears.length === 1 ? 'no ano' : `nos ${reviewedYears.length} anos`;
    return joinSentences(
      `Não foram registrados polígonos positivos ${years} com revisão confirmada.`,
      outsideNote,
      partNote,
      'Esse resultado descreve apenas o conjunto informado e não comprova ausência de alteração, dano ou obrigação ambiental.',
    );
  }
  // Reached only with no positive area and no reviewed year, so the zeros are put down to a lack
  // of survey and not to a result.
  return 'Não foram fornecidos pares históricos nem polígonos manuais auditáveis. As métricas temporais permanecem zeradas por falta de levantamento, não por comprovação de ausência de alteração, dano ou obrigação ambiental.';
}

/** What no review can prove, whatever it found. */
export const reportLimits = [
  'A classificação depende da resolução, sazonalidade, cobertura de nuvens e qualidade das cenas efetivamente anexadas.',
  'O ano da observação não comprova a data exata da ocorrência, sua causa, autoria, duração ou regularidade.',
  'Ausência de polígono ou de interseção em consulta oficial não equivale a certidão negativa.',
  'Fotointerpretação não substitui vistoria, inventário florestal, autorização, licenciamento, perícia ou manifestação do órgão competente.',
  'O marco de 22/07/2008 não é aplicado automaticamente à exploração seletiva ou degradação neste documento.',
];
