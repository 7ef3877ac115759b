import { newPrefixedId } from './newObservation';
import type { EditedRole, TemporalObservation, TemporalScene, TemporalSurvey } from './surveyModel';
import { reviewedYearsOf } from './surveyYears';

/** Every change of a survey goes through these functions, which count it: so two copies can be compared later. */

/** The name under which this window counts its changes. */
const windowId = `w${Math.random().toString(36).slice(2, 8)}`;
/** Only the last windows are kept in the list. */
const mostWindows = 60;
/** An entry for older versions, which count no changes; its count is the time of their last change. */
const notCounting = 'not-counting';

/** How often each window has changed the survey, with an entry for changes by older versions. */
export function countsOf({ changes = {}, countedAt, updatedAt }: TemporalSurvey): Record<string, number> {
  if (countedAt === updatedAt) return changes;
  return { ...changes, [notCounting]: Date.parse(updatedAt) || 0 };
}

function countChange(changes: Record<string, number>): Record<string, number> {
  const { [windowId]: own = 0, ...others } = changes;
  return { ...Object.fromEntries(Object.entries(others).slice(1 - mostWindows)), [windowId]: own + 1 };
}

/** The present time, but always later than the change before, even if the clock was set back. */
const timeAfter = (before: string) =>
  new Date(Math.max(Date.now(), Date.parse(before) + 1 || 0)).toISOString();

export function changeSurvey(survey: TemporalSurvey, change: Partial<TemporalSurvey>): TemporalSurvey {
  const updatedAt = timeAfter(survey.updatedAt);
  const changes = countChange(countsOf(survey));
  return { ...survey, ...change, changes, countedAt: updatedAt, updatedAt };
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
      observation.id === id
        ? { ...observation, ...change(observation), updatedAt: new Date().toISOString() }
        : observation,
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
