import { countOf } from '../../../core/format/format';
import { joinWords } from '../../../core/texts';
import { beginObservation, isOpenForPolygons } from '../record/chooseYear';
import { withFields } from '../record/surveyChanges';
import { vectorDedupKey } from '../record/surveyKey';
import {
  isReviewedObservation,
  reviewedYearsOf,
  type TemporalObservation,
  type TemporalSurvey,
  type TemporalVector,
  temporalClassLabels,
} from '../record/surveyModel';
import type { TemporalVectorImportResult } from './temporalVectorImport';

/** How the polygons of a file become part of a review, and what the user is told of them. */

interface ImportedVectors {
  /** All polygons and observations of the survey. */
  vectors: TemporalVector[];
  observations: TemporalObservation[];
  /** The polygons that it didn't have before. */
  added: TemporalVector[];
  /** Years that were reviewed already and now have new polygons: their result must be confirmed again. */
  reopenedYears: number[];
}

/**
 * Adds the polygons that the survey doesn't have yet, each to an observation of its year, preferably one that isn't
 * marked as "without occurrence". Observations that were reviewed already become drafts again.
 */
export function addImportedVectors(
  survey: TemporalSurvey,
  imported: readonly TemporalVector[],
  activeObservationId: string,
): ImportedVectors {
  const keys = new Set(survey.vectors.map(vectorDedupKey));
  const observations = [...survey.observations];
  const added: TemporalVector[] = [];
  for (const vector of imported) {
    const key = vectorDedupKey(vector);
    if (key === null || keys.has(key)) continue;
    keys.add(key);
    const ofYear = observations.filter((one) => one.year === vector.year);
    const open = ofYear.filter(isOpenForPolygons);
    let observation = open.find(({ id }) => id === activeObservationId) ?? open[0] ?? ofYear[0];
    if (!observation) {
      observation = beginObservation(survey, vector.year);
      observations.push(observation);
    }
    added.push({ ...vector, observationId: observation.id });
  }
  const receivers = new Set(added.map(({ observationId }) => observationId));
  const reopened = observations.filter((one) => receivers.has(one.id) && isReviewedObservation(one));
  return {
    vectors: [...survey.vectors, ...added],
    observations: observations.map((one) =>
      reopened.includes(one) ? withFields(one, { status: 'rascunho' }) : one,
    ),
    added,
    reopenedYears: reviewedYearsOf(reopened),
  };
}

export function describeImport(
  { vectors, skipped, issues, assumed }: TemporalVectorImportResult,
  { added, reopenedYears }: Pick<ImportedVectors, 'added' | 'reopenedYears'>,
): string {
  const [issue] = issues;
  if (vectors.length === 0) return issue?.message ?? 'Nenhum polígono encontrado no arquivo (GeoJSON/KML).';
  if (added.length === 0) return 'Todos os polígonos deste arquivo já estavam no levantamento.';
  const ignored = skipped + vectors.length - added.length;
  const count = `${added.length} polígono(s) importado(s)`;
  const areMany = reopenedYears.length > 1;
  return [
    ...(ignored === 0 ? [`${count}.`] : [`${count}; ${ignored} item(ns) ignorado(s).`]),
    ...(ignored > 0 && issue ? [issue.message] : []),
    ...describePlaces(assumed, added),
    reopenedYears.length === 0
      ? 'Confirme separadamente os anos cujas imagens foram revisadas.'
      : `${joinWords(reopenedYears.map(String))} ${areMany ? 'voltaram' : 'voltou'} a rascunho: confira os polígonos novos e confirme o resultado outra vez.`,
  ].join(' ');
}

/** Tells which years the polygons went to, and which of them had no year or class in their file. */
function describePlaces(
  assumed: TemporalVectorImportResult['assumed'],
  added: readonly TemporalVector[],
): string[] {
  const listOf = (given: readonly string[] = []) => {
    const ids = new Set(given);
    return added.filter(({ id }) => ids.has(id));
  };
  const undated = listOf(assumed?.year);
  const dated = added.filter((vector) => !undated.includes(vector));
  const years = [...new Set(dated.map(({ year }) => year))].sort((a, b) => a - b);
  const unclassed = listOf(assumed?.classe);
  const entered = ({ length }: TemporalVector[]) => countOf(length, 'polígono entrou', 'polígonos entraram');
  // All of them were given the same year, and the same class.
  const [ofYear] = undated;
  const [ofClass] = unclassed;
  return [
    ...(years.length > 0
      ? [`Pelo ano no arquivo: ${entered(dated)} em ${joinWords(years.map(String))}.`]
      : []),
    ...(ofYear ? [`Sem ano no arquivo: ${entered(undated)} em ${ofYear.year}.`] : []),
    ...(ofClass
      ? [
          `Sem classe conhecida no arquivo: ${entered(unclassed)} como “${temporalClassLabels[ofClass.classe]}”.`,
        ]
      : []),
  ];
}
