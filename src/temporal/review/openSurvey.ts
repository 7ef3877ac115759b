import type { PublicFeature } from '../../core/publicFeature';
import { identifyProperty, nameReportProperty } from '../reportParts/reportProperty';
import { newObservation, newPrefixedId } from './newObservation';
import { normalizeTemporalSurvey } from './normalizeTemporalSurvey';
import { withObservations } from './surveyChanges';
import {
  listObservationsByYear,
  type TemporalObservation,
  type TemporalSurvey,
  type TemporalVector,
} from './surveyModel';
import { latestSurveyYear, listSurveyYears, reviewedYearsOf } from './surveyYears';

/** How a review is opened, and how its years and observations fit together. */

/** The name of the property under review, as its report prints it. */
export const nameOfReviewed = (feature: PublicFeature) => nameReportProperty(identifyProperty(feature));

/** The note of a year that an older version had marked as reviewed: a reminder, which the report doesn't print. */
export const migratedNote = 'Registro legado migrado; revise as cenas e confirme novamente o resultado.';

/**
 * The survey as it is opened on a property. Each year with a review or a polygon gets an observation, and each polygon
 * is linked to one of its year. Reviews of older versions have to be confirmed again.
 */
export function prepareSurvey(stored: TemporalSurvey | null, feature: PublicFeature): TemporalSurvey {
  const base = normalizeTemporalSurvey(stored);
  const years = listSurveyYears([...base.reviewedYears, ...base.vectors.map(({ year }) => year)]);
  const isNew = base.observations.length === 0 && years.length === 0;
  const missing = (isNew ? [latestSurveyYear()] : years).filter(
    (year) => !base.observations.some((observation) => observation.year === year),
  );
  const notes = isNew ? {} : { notes: migratedNote };
  const observations = [...base.observations, ...missing.map((year) => newObservation(year, notes))];
  const { campaign } = base;
  const now = new Date().toISOString();
  return {
    ...base,
    campaign: {
      ...campaign,
      id: campaign.id || newPrefixedId('camp'),
      name: campaign.name.trim() ? campaign.name : `Série temporal — ${nameOfReviewed(feature)}`,
      method: campaign.method.trim()
        ? campaign.method
        : 'Comparação visual multitemporal com vetorização manual.',
      createdAt: campaign.createdAt ?? now,
    },
    observations,
    vectors: base.vectors.map((vector) => linkVector(vector, observations)),
    reviewedYears: reviewedYearsOf(observations),
    // Opening a survey is no change, or it would count as later than a copy that was edited elsewhere.
    updatedAt: stored?.updatedAt ?? now,
  };
}

function linkVector(vector: TemporalVector, observations: readonly TemporalObservation[]): TemporalVector {
  if (observations.some(({ id }) => id === vector.observationId)) return vector;
  const ofYear = observations.find(({ year }) => year === vector.year);
  return ofYear ? { ...vector, observationId: ofYear.id } : vector;
}

export function firstObservation({ observations }: TemporalSurvey): TemporalObservation | undefined {
  return listObservationsByYear(observations)[0];
}

/** A new observation, which isn't in the survey yet, with the survey's reviewer. */
export function beginObservation(
  { campaign: { reviewer } }: TemporalSurvey,
  year: number,
): TemporalObservation {
  return newObservation(year, reviewer === undefined ? {} : { reviewer });
}

/** Whether an observation has no polygon, no picture and no text yet. */
function isBlankObservation(observation: TemporalObservation, { vectors }: TemporalSurvey): boolean {
  const { id, status, scenes, notes, confidence } = observation;
  return (
    status === 'rascunho' &&
    scenes.length === 0 &&
    !notes?.trim() &&
    !confidence &&
    !vectors.some(({ observationId }) => observationId === id)
  );
}

/**
 * Goes to the observation of another year, or adds one. If the active observation is still blank it simply changes its
 * year, unless pictures are being attached to it.
 */
export function chooseYear(
  survey: TemporalSurvey,
  { id: activeId, isAwaitingPictures = false }: { id: string; isAwaitingPictures?: boolean },
  year: number,
): { survey: TemporalSurvey; observationId: string } {
  const active = survey.observations.find(({ id }) => id === activeId);
  if (active?.year === year) return { survey, observationId: activeId };
  const blank = active && !isAwaitingPictures && isBlankObservation(active, survey) ? active : undefined;
  const ofYear = survey.observations.filter((observation) => observation.year === year);
  const there = ofYear.find(isOpenForPolygons) ?? ofYear[0];
  if (there) {
    return { survey: blank ? withoutObservation(survey, blank.id) : survey, observationId: there.id };
  }
  if (blank) {
    const moved = survey.observations.map((one) => (one === blank ? { ...one, year } : one));
    return { survey: withObservations(survey, moved), observationId: blank.id };
  }
  const next = beginObservation(survey, year);
  return { survey: withObservations(survey, [...survey.observations, next]), observationId: next.id };
}

/** The survey without an observation and its polygons. */
export function withoutObservation(survey: TemporalSurvey, id: string): TemporalSurvey {
  const own = survey.vectors.filter(({ observationId }) => observationId === id);
  return withObservations(
    survey,
    survey.observations.filter((observation) => observation.id !== id),
    {
      vectors: survey.vectors.filter((vector) => !own.includes(vector)),
      removed: [...(survey.removed ?? []), id, ...own.map((vector) => vector.id)],
    },
  );
}

export const isOpenForPolygons = ({ status }: TemporalObservation) => status !== 'revisado_sem_ocorrencia';
