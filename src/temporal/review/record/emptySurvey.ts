/*
 * Makes, recognises and completes surveys, so that other code can rely on the fields of a
 * campaign, observations and reviewed years being there. A blank survey gets its own copy of the
 * campaign defaults, and the test for emptiness compares status and method with those same
 * defaults. Normalizing falls back on a blank survey when nothing is stored.
 */
import { listSurveyYears, reviewedYearsOf, type TemporalCampaign, type TemporalSurvey } from './surveyModel';

/** A review without content. */

export const emptyCampaign: TemporalCampaign = {
  id: '',
  name: '',
  method: 'fotointerpretacao_visual',
  status: 'rascunho',
};

export function emptyTemporalSurvey(): TemporalSurvey {
  return {
    schemaVersion: 2,
    campaign: { ...emptyCampaign },
    observations: [],
    vectors: [],
    reviewedYears: [],
    imagerySource: '',
    updatedAt: new Date().toISOString(),
  };
}

export function isEmptyTemporalSurvey(survey: TemporalSurvey): boolean {
  const { campaign, vectors, observations, imagerySource, reviewedYears } = survey;
  // The updatedAt time plays no part, since even a blank survey carries the moment it was made.
  const { id, name, reviewer = '', createdAt, status, method } = campaign;
  return (
    vectors.length === 0 &&
    observations.length === 0 &&
    reviewedYears.length === 0 &&
    [id, name, reviewer, imagerySource].every((text) => !text.trim()) &&
    !createdAt &&
    status === emptyCampaign.status &&
    method === emptyCampaign.method
  );
}

/** The first version stored neither a campaign nor observations. */
export type OlderSurvey = Partial<TemporalSurvey> &
  Pick<TemporalSurvey, 'vectors' | 'imagerySource' | 'updatedAt'>;

/** Brings a survey into today's form, with the years of its observations among the reviewed ones. */
export function normalizeTemporalSurvey(survey: OlderSurvey | null | undefined): TemporalSurvey {
  if (!survey) return emptyTemporalSurvey();
  // These defaults fill in only undefined fields; an empty list that was stored stays as it is.
  const { campaign = { ...emptyCampaign }, observations = [], reviewedYears = [] } = survey;
  return {
    ...survey,
    schemaVersion: 2,
    campaign,
    observations,
    reviewedYears: listSurveyYears([...reviewedYears, ...reviewedYearsOf(observations)]),
  };
}
