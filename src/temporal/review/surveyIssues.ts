/*
 * Checks whether a survey is complete enough for a report, and cuts it down to what the report
 * uses. Both paths normalize the given survey first and then work on its reviewed observations.
 * Validation gathers all issues instead of stopping at the first: first those of the campaign,
 * then those of the polygons, then those of each reviewed observation with its scenes. The
 * reduction does not validate, so a caller that needs a complete survey has to ask for that
 * separately.
 */
import { showsYear } from '../imagery/shownYear';
import {
  editedRoles,
  isReviewedObservation,
  normalizeTemporalSurvey,
  reviewedYearsOf,
  sceneOfRole,
  scenesWithRole,
  type TemporalObservation,
  type TemporalScene,
  type TemporalSurvey,
  type TemporalVector,
} from './surveyModel';

/** What a review must have before a report can be made of it, and which part of it the report uses. */

const issueMessages = {
  'campaign-name-required': 'Informe um nome para a campanha temporal antes de emitir o relatório.',
  'reviewed-observation-required': 'Revise ao menos uma observação temporal antes de emitir o relatório.',
  'vector-observation-required': 'Todo vetor deve estar vinculado a uma observação temporal.',
  'vector-observation-not-found': 'O vetor aponta para uma observação que não existe.',
  'vector-year-mismatch': 'O ano do vetor deve ser igual ao ano da observação vinculada.',
  'observation-vector-required':
    'Uma observação revisada com ocorrência exige ao menos um vetor do mesmo ano.',
  'observation-vector-forbidden':
    'Uma observação revisada sem ocorrência não pode possuir vetores vinculados.',
  'evidence-role-duplicated': 'Use somente uma cena anterior e uma cena posterior por observação.',
  'evidence-before-required': 'Anexe e date a cena anterior da observação revisada.',
  'evidence-after-required': 'Anexe e date a cena posterior da observação revisada.',
  'evidence-date-invalid': 'As datas das cenas devem usar uma data de calendário válida.',
  'evidence-chronology-invalid':
    'A cena anterior deve preceder a posterior e o intervalo deve abranger o ano observado.',
} as const;

/**
 * Taken from the message table, so a code without a sentence for the user does not compile.
 */
type TemporalIssueCode = keyof typeof issueMessages;

/**
 * The ids tell what the issue is about: neither for the survey as a whole, both when a polygon's
 * year differs from its observation's.
 */
export interface TemporalIssue {
  code: TemporalIssueCode;
  message: string;
  observationId?: string;
  vectorId?: string;
}

export interface TemporalValidation {
  ok: boolean;
  issues: TemporalIssue[];
}

/**
 * The order of the issues is fixed by the order of these checks, and the tests compare it.
 */
export function validateTemporalSurvey(given: TemporalSurvey): TemporalValidation {
  const { campaign, observations, vectors } = normalizeTemporalSurvey(given);
  const reviewed = observations.filter(isReviewedObservation);
  const issues: TemporalIssue[] = [];
  const report = (code: TemporalIssueCode, about: Pick<TemporalIssue, 'observationId' | 'vectorId'> = {}) =>
    issues.push({ code, message: issueMessages[code], ...about });
  if (!campaign.name.trim()) report('campaign-name-required');
  if (reviewed.length === 0) report('reviewed-observation-required');
  for (const { id: vectorId, observationId, year } of vectors) {
    // Searched among all observations, drafts included: a polygon linked to a draft is no issue
    // here.
    const observation = observations.find(({ id }) => id === observationId);
    if (!observationId) report('vector-observation-required', { vectorId });
    else if (!observation) report('vector-observation-not-found', { vectorId });
    else if (observation.year !== year) report('vector-year-mismatch', { vectorId, observationId });
  }
  for (const observation of reviewed) {
    const linked = vectors.filter(({ observationId }) => observationId === observation.id);
    for (const code of findObservationIssues(observation, linked)) {
      report(code, { observationId: observation.id });
    }
  }
  return { ok: issues.length === 0, issues };
}

/**
 * Expects a reviewed observation: any status other than the one with an occurrence is treated as
 * reviewed without one. The linked polygons may be of any year.
 */
export function findObservationIssues(
  observation: TemporalObservation,
  linked: readonly TemporalVector[],
): TemporalIssueCode[] {
  const { status, year } = observation;
  const codes: TemporalIssueCode[] = [];
  const hasOccurrence = status === 'revisado_com_ocorrencia';
  // A linked polygon of another year does not count. An observation of 2015 whose only polygon is
  // of 2016 gets this code besides the polygon's own year mismatch.
  if (hasOccurrence && !linked.some((vector) => vector.year === year))
    codes.push('observation-vector-required');
  if (!hasOccurrence && linked.length > 0) codes.push('observation-vector-forbidden');
  if (editedRoles.some((role) => scenesWithRole(observation, role).length > 1)) {
    codes.push('evidence-role-duplicated');
  }
  // Relies on the edited roles being listed with the earlier scene first; another order would swap
  // the two sides in all checks below.
  const [before, after] = editedRoles.map((role) => sceneOfRole(observation, role));
  const isMissing = (scene: TemporalScene | undefined) => !scene?.attachmentId || !scene.acquisitionDate;
  if (isMissing(before)) codes.push('evidence-before-required');
  if (isMissing(after)) codes.push('evidence-after-required');
  // Three results: undefined for no date, which is already reported as required evidence, null for
  // a date that cannot be right, otherwise the time.
  const timeOf = (scene: TemporalScene | undefined) => {
    if (!scene?.acquisitionDate) return undefined;
    return isInFuture(scene.acquisitionDate) ? null : sceneAcquisitionTime(scene);
  };
  const [from, to] = [timeOf(before), timeOf(after)];
  // One impossible date is enough for this code, and the chronology is then left out. With just
  // one date given there is no interval to judge either.
  if (from === null || to === null) codes.push('evidence-date-invalid');
  else if (from !== undefined && to !== undefined && !showsYear(from, to, year)) {
    codes.push('evidence-chronology-invalid');
  }
  return codes;
}

/** The beginning of the scene's day in milliseconds, UTC; null for a date that doesn't exist. */
export function sceneAcquisitionTime({ acquisitionDate }: TemporalScene): number | null {
  const parts = /^(\d{4})-(\d{2})-(\d{2})$/.exec(acquisitionDate ?? '');
  if (!parts) return null;
  const time = Date.parse(`${acquisitionDate}T00:00:00Z`);
  // Date.parse may roll a day that doesn't exist into the next month, 2023-02-30 into 2 March, or
  // give NaN. Writing the time out again and comparing the day catches both.
  const isSame = !Number.isNaN(time) && new Date(time).toISOString().slice(0, 10) === acquisitionDate;
  return isSame ? time : null;
}

/** Whether a day lies in the future: then either the date of the picture or the device's clock is wrong. */
export const isInFuture = (day: string) => Date.parse(day) > Date.now();

/** The survey as the report uses it: only reviewed observations, and only the polygons of confirmed occurrences. */
export function reviewedSurveyForReport(given: TemporalSurvey): TemporalSurvey {
  const survey = normalizeTemporalSurvey(given);
  const observations = survey.observations.filter(isReviewedObservation);
  // Maps each confirmed observation to its year, so that one lookup checks both the link and the
  // year. A polygon of 2016 linked to an observation of 2015 is dropped, as is one linked to a
  // draft.
  const occurrences = new Map(
    observations
      .filter(({ status }) => status === 'revisado_com_ocorrencia')
      .map(({ id, year }) => [id, year]),
  );
  // The reviewed years are worked out anew from the observations kept, so a year that was merely
  // listed in the survey does not reach the report.
  return {
    ...survey,
    observations,
    vectors: survey.vectors.filter(
      ({ observationId, year }) => observationId !== undefined && occurrences.get(observationId) === year,
    ),
    reviewedYears: reviewedYearsOf(observations),
  };
}
