import type { PublicFeature } from '../../core/publicFeature';
import { isEmptyTemporalSurvey } from '../../temporal/review/record/emptySurvey';
import { chooseLaterSurvey } from '../../temporal/review/record/joinSurveys';
import { temporalSurveyKey } from '../../temporal/review/record/surveyKey';
import { canProjectCarry, readTemporalSurvey } from '../../temporal/review/store/storedSurvey';
import { loadTemporalSurvey } from '../../temporal/review/store/surveyStore';
import type { KeptSurveys } from '../../temporal/review/surveySession';

export interface PropertyReview {
  /** The perimeter's key, under which a review is stored; also given when there is none yet. */
  key: string;
  survey?: unknown;
}

/** The property's review, for the project that is made of the property. */
export async function findReview(
  { geometry, surveyKey }: PublicFeature,
  { surveys }: Pick<KeptSurveys, 'surveys'>,
): Promise<PropertyReview | undefined> {
  const key = surveyKey ?? temporalSurveyKey(geometry);
  if (!key) return undefined;
  const survey = chooseLaterSurvey(readTemporalSurvey(surveys[key]), await loadTemporalSurvey(key));
  const isCarried = survey && !isEmptyTemporalSurvey(survey) && canProjectCarry(survey);
  return { key, survey: isCarried ? survey : undefined };
}
