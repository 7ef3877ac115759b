import {
  type ChangeCount,
  type EditedRole,
  newPrefixedId,
  reviewedYearsOf,
  type TemporalObservation,
  type TemporalScene,
  type TemporalSurvey,
} from './surveyModel';

/** Every change of a survey and its years goes through these functions, which count it: so copies can be compared. */

/** The name under which this window counts its changes. */
const windowId = `w${Math.random().toString(36).slice(2, 8)}`;
/** Only the last windows are kept in the list. */
const mostWindows = 60;

/** Whether the copy has every change that the other one has. */
export function hasAllChanges(copy: ChangeCount, other: ChangeCount): boolean {
  const counts = countsOf(copy);
  return Object.entries(countsOf(other)).every(([window, count]) => (counts[window] ?? 0) >= count);
}

/** An entry for older versions, which count no changes; its count is the time of their last change. */
const notCounting = 'not-counting';

/** How often each window has changed the record, with an entry for changes by older versions. */
function countsOf({ changes = {}, countedAt, updatedAt }: ChangeCount): Record<string, number> {
  if (countedAt === updatedAt) return changes;
  return { ...changes, [notCounting]: Date.parse(updatedAt) || 0 };
}

/** The counts of a copy that two others were joined in. Joining is no change of this window. */
export function countJoined(one: ChangeCount, other: ChangeCount, updatedAt: string): ChangeCount {
  const counts = { ...countsOf(other) };
  for (const [window, count] of Object.entries(countsOf(one))) {
    counts[window] = Math.max(count, counts[window] ?? 0);
  }
  return { changes: counts, countedAt: updatedAt, updatedAt };
}

/** The present time, but always later than the change before, even if the clock was set back. */
export const timeAfter = (before: string) =>
  new Date(Math.max(Date.now(), Date.parse(before) + 1 || 0)).toISOString();

export function changeSurvey(survey: TemporalSurvey, change: Partial<TemporalSurvey>): TemporalSurvey {
  return { ...survey, ...change, ...countChange(survey, timeAfter(survey.updatedAt)) };
}

/** Counts a change that this window makes now. */
function countChange(before: ChangeCount, updatedAt: string): ChangeCount {
  const { [windowId]: own = 0, ...others } = countsOf(before);
  const last = Object.entries(others).slice(1 - mostWindows);
  return { changes: { ...Object.fromEntries(last), [windowId]: own + 1 }, countedAt: updatedAt, updatedAt };
}

/** The observation with the change, which is still to be put into its survey. */
export function withFields(
  observation: TemporalObservation,
  fields: Partial<TemporalObservation>,
): TemporalObservation {
  return { ...observation, ...fields, ...countChange(observation, new Date().toISOString()) };
}

/** Replaces the observations, and with them the list of reviewed years, which follows from them. */
export function withObservations(
  survey: TemporalSurvey,
  observations: TemporalObservation[],
  change: Partial<TemporalSurvey> = {},
): TemporalSurvey {
  return changeSurvey(survey, { ...change, observations, reviewedYears: reviewedYearsOf(observations) });
}

export function changeObservation(
  survey: TemporalSurvey,
  id: string,
  change: (observation: TemporalObservation) => Partial<TemporalObservation>,
): TemporalSurvey {
  return withObservations(
    survey,
    survey.observations.map((observation) =>
      observation.id === id ? withFields(observation, change(observation)) : observation,
    ),
  );
}

/** Changes the observation's scene of the role, or adds one. */
export function changeScene(
  survey: TemporalSurvey,
  observationId: string,
  role: EditedRole,
  fields: Partial<TemporalScene>,
): TemporalSurvey {
  return changeObservation(survey, observationId, (observation) => ({
    scenes: putScene(observation.scenes, role, fields),
  }));
}

/** The scenes with the first one of the role changed, or with a new one. */
export function putScene(
  scenes: readonly TemporalScene[],
  role: EditedRole,
  fields: Partial<TemporalScene>,
): TemporalScene[] {
  const former = scenes.find((scene) => scene.role === role);
  const scene = { ...(former ?? { id: newPrefixedId('scene'), role }), ...fields, role };
  return former ? scenes.map((one) => (one === former ? scene : one)) : [...scenes, scene];
}
