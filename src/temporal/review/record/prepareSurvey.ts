import type { PublicFeature } from '../../../core/earth/publicFeature';
import { identifyProperty, nameReportProperty } from '../../reportParts/reportProperty';
import { normalizeTemporalSurvey } from './emptySurvey';
import {
  latestSurveyYear,
  listSurveyYears,
  newObservation,
  newPrefixedId,
  reviewedYearsOf,
  type TemporalObservation,
  type TemporalSurvey,
  type TemporalVector,
} from './surveyModel';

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

/** The name of the property under review, as its report prints it. */
export const nameOfReviewed = (feature: PublicFeature) => nameReportProperty(identifyProperty(feature));

function linkVector(vector: TemporalVector, observations: readonly TemporalObservation[]): TemporalVector {
  if (observations.some(({ id }) => id === vector.observationId)) return vector;
  const ofYear = observations.find(({ year }) => year === vector.year);
  return ofYear ? { ...vector, observationId: ofYear.id } : vector;
}
