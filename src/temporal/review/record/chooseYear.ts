import { withFields, withObservations } from './surveyChanges';
import {
  listObservationsByYear,
  newObservation,
  type TemporalObservation,
  type TemporalSurvey,
} from './surveyModel';

/** How the years of a review and its observations fit together. */

interface ChosenYear {
  survey: TemporalSurvey;
  /** The observation that is active from now on. */
  observationId: string;
}

/**
 * Goes to the observation of another year, or adds one. If the active observation is still blank it simply changes its
 * year, unless pictures are being attached to it.
 */
export function chooseYear(
  survey: TemporalSurvey,
  { id: activeId, isAwaitingPictures = false }: { id: string; isAwaitingPictures?: boolean },
  year: number,
): ChosenYear {
  const active = survey.observations.find(({ id }) => id === activeId);
  if (active?.year === year) return { survey, observationId: activeId };
  const blank = active && !isAwaitingPictures && isBlankObservation(active, survey) ? active : undefined;
  const ofYear = survey.observations.filter((observation) => observation.year === year);
  const there = ofYear.find(isOpenForPolygons) ?? ofYear[0];
  if (there) {
    return { survey: blank ? withoutObservation(survey, blank.id) : survey, observationId: there.id };
  }
  if (blank) {
    const moved = survey.observations.map((one) => (one === blank ? withFields(one, { year }) : one));
    return { survey: withObservations(survey, moved), observationId: blank.id };
  }
  const next = beginObservation(survey, year);
  return { survey: withObservations(survey, [...survey.observations, next]), observationId: next.id };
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

/** The survey without an observation and its polygons. */
export function withoutObservation(survey: TemporalSurvey, id: string): TemporalSurvey {
  const own = survey.vectors.filter(({ observationId }) => observationId === id);
  return withObservations(
    survey,
    survey.observations.filter((observation) => observation.id !== id),
    {
      vectors: survey.vectors.filter(({ observationId }) => observationId !== id),
      removed: [...(survey.removed ?? []), id, ...own.map((vector) => vector.id)],
    },
  );
}

export const isOpenForPolygons = ({ status }: TemporalObservation) => status !== 'revisado_sem_ocorrencia';
