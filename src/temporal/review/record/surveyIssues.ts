/*
 * Lists what keeps a survey from being reported, and cuts a survey down to the part that a report
 * uses. Validation goes from the campaign to the vectors and then to the reviewed observations,
 * and the issues keep that order. The rules for a single observation yield bare codes, to which
 * the message and the ids are added afterwards. Cutting down is separate from validating: it drops
 * what doesn't fit without reporting it, so a caller that needs a complete survey must validate
 * first.
 */
import { showsYear } from '../../imagery/releases/shownYear';
import { readIsoDay } from '../../isoDays';
import {
  editedRoles,
  isReviewedObservation,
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
 * Taken from the keys of the messages, so a code without a message doesn't compile.
 */
type TemporalIssueCode = keyof typeof issueMessages;

/**
 * The ids name the records concerned: none for an issue of the whole survey, both for a vector
 * whose year differs from its observation's.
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

export function validateTemporalSurvey(survey: TemporalSurvey): TemporalValidation {
  const { campaign, observations, vectors } = survey;
  // Drafts are left out of the evidence rules, but vectors are looked up among all observations,
  // so one linked to a draft is no broken link.
  const reviewed = observations.filter(isReviewedObservation);
  const issues = [
    ...(campaign.name.trim() ? [] : [issueOf('campaign-name-required')]),
    ...(reviewed.length > 0 ? [] : [issueOf('reviewed-observation-required')]),
    ...vectors.flatMap((vector) => findVectorIssue(vector, observations) ?? []),
    ...reviewed.flatMap((observation) => {
      const { id } = observation;
      // Linked by id alone, whatever the year: a vector of 2016 on a 2015 observation without
      // occurrence is reported both as a mismatch and as forbidden.
      const linked = vectors.filter(({ observationId }) => observationId === id);
      return findObservationIssues(observation, linked).map((code) => issueOf(code, { observationId: id }));
    }),
  ];
  return { ok: issues.length === 0, issues };
}

const issueOf = (
  code: TemporalIssueCode,
  about: Pick<TemporalIssue, 'observationId' | 'vectorId'> = {},
): TemporalIssue => ({ code, message: issueMessages[code], ...about });

/**
 * Stops at the first broken rule, so a vector has at most one issue here. The order matters: the
 * years can be compared only once the observation is found.
 */
function findVectorIssue(
  { id: vectorId, observationId, year }: TemporalVector,
  observations: readonly TemporalObservation[],
): TemporalIssue | undefined {
  if (!observationId) return issueOf('vector-observation-required', { vectorId });
  const observation = observations.find(({ id }) => id === observationId);
  if (!observation) return issueOf('vector-observation-not-found', { vectorId });
  return observation.year === year ? undefined : issueOf('vector-year-mismatch', { vectorId, observationId });
}

/**
 * Expects a reviewed observation: any status other than the one with occurrence, a draft too, is
 * treated as without occurrence. The codes come in the order of the table below.
 */
export function findObservationIssues(
  observation: TemporalObservation,
  linked: readonly TemporalVector[],
): TemporalIssueCode[] {
  const { status, year } = observation;
  const hasOccurrence = status === 'revisado_com_ocorrencia';
  // If a role is doubled, the first scene stands for it in the date rules, and the doubling is
  // reported by its own rule.
  const before = sceneOfRole(observation, 'anterior');
  const after = sceneOfRole(observation, 'posterior');
  // A wrong day switches off the chronology rule, since comparing with such a date would only add
  // a second, misleading issue.
  const isAnyDayWrong = hasWrongDay(before) || hasWrongDay(after);
  const rules: [TemporalIssueCode, isBroken: boolean][] = [
    ['observation-vector-required', hasOccurrence && !linked.some((vector) => vector.year === year)],
    ['observation-vector-forbidden', !hasOccurrence && linked.length > 0],
    ['evidence-role-duplicated', editedRoles.some((role) => scenesWithRole(observation, role).length > 1)],
    ['evidence-before-required', !before?.attachmentId || !before.acquisitionDate],
    ['evidence-after-required', !after?.attachmentId || !after.acquisitionDate],
    ['evidence-date-invalid', isAnyDayWrong],
    ['evidence-chronology-invalid', !isAnyDayWrong && !mayShowYear(year, before, after)],
  ];
  return rules.flatMap(([code, isBroken]) => (isBroken ? [code] : []));
}

/** Whether a scene has a date that doesn't exist, or lies in the future. */
function hasWrongDay(scene: TemporalScene | undefined): boolean {
  // A lacking date is not a wrong one; the rules for required scenes report it.
  if (!scene?.acquisitionDate) return false;
  // The check for existence is needed beside the one for the future: a text that can't be parsed
  // gives NaN, which is never greater than the present time.
  return sceneAcquisitionTime(scene) === null || isInFuture(scene.acquisitionDate);
}

/** Whether the year lies between the pictures; true as well while one of them has no date yet. */
function mayShowYear(year: number, before?: TemporalScene, after?: TemporalScene): boolean {
  const [from, to] = [before?.acquisitionDate, after?.acquisitionDate];
  return !from || !to || showsYear(year, [from, to]);
}

/** The beginning of the scene's day in milliseconds, UTC; null for a date that doesn't exist. */
export function sceneAcquisitionTime({ acquisitionDate: day }: TemporalScene): number | null {
  // Null also when the scene has no date at all. The text must come back unchanged from
  // `readIsoDay` before it is parsed.
  return day && readIsoDay(day) === day ? Date.parse(day) : null;
}

/** Whether a day lies in the future: then either the date of the picture or the device's clock is wrong. */
export const isInFuture = (day: string) => Date.parse(day) > Date.now();

/** The survey as the report uses it: only reviewed observations, and only the polygons of confirmed occurrences. */
export function reviewedSurveyForReport(survey: TemporalSurvey): TemporalSurvey {
  const observations = survey.observations.filter(isReviewedObservation);
  // Maps the id of each confirmed occurrence to its year, so one lookup checks link and year
  // together: with `a` at 2015, a vector of `a` from 2015 stays and one from 2016 goes. Ids of
  // drafts or of observations without occurrence give undefined, which equals no year.
  const occurrences = new Map(
    observations
      .filter(({ status }) => status === 'revisado_com_ocorrencia')
      .map(({ id, year }) => [id, year]),
  );
  // A new object that keeps the campaign, `updatedAt` and the change counts, as cutting down is
  // not counted as a change. The years are derived again from the observations that stay,
  // including those without occurrence.
  return {
    ...survey,
    observations,
    vectors: survey.vectors.filter(
      ({ observationId, year }) => observationId !== undefined && occurrences.get(observationId) === year,
    ),
    reviewedYears: reviewedYearsOf(observations),
  };
}
