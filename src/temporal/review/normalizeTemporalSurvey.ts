import { emptyCampaign, emptyTemporalSurvey } from './emptySurvey';
import type { TemporalSurvey } from './surveyModel';
import { listSurveyYears, reviewedYearsOf } from './surveyYears';

/** The first version stored neither a campaign nor observations. */
export type OlderSurvey = Partial<TemporalSurvey> &
  Pick<TemporalSurvey, 'vectors' | 'imagerySource' | 'updatedAt'>;

/** Brings a survey into today's form, with the years of its observations among the reviewed ones. */
export function normalizeTemporalSurvey(survey: OlderSurvey | null | undefined): TemporalSurvey {
  if (!survey) return emptyTemporalSurvey();
  const { campaign = { ...emptyCampaign }, observations = [], reviewedYears = [] } = survey;
  return {
    ...survey,
    schemaVersion: 2,
    campaign,
    observations,
    reviewedYears: listSurveyYears([...reviewedYears, ...reviewedYearsOf(observations)]),
  };
}
