import { recordToolUsage } from '../../platform/logs/usageLog';
import { firstObservation } from './record/chooseYear';
import { chooseLaterSurvey, isUntouched } from './record/joinSurveys';
import { prepareSurvey } from './record/prepareSurvey';
import { temporalSurveyKey } from './record/surveyKey';
import type { TemporalSurvey } from './record/surveyModel';
import { readTemporalSurvey } from './store/storedSurvey';
import { loadTemporalSurvey } from './store/surveyStore';
import { keepOutline, loadOutline } from './store/unfinishedOutline';
import { closedSurvey, type KeptSurveys, type OpeningActions, type SurveySession } from './surveySession';

/** Opening a review on a property, and closing it. */
export function buildOpeningActions(
  { ground, latest, update, tell, save }: SurveySession,
  kept: KeptSurveys,
): OpeningActions {
  return {
    async start(chosen) {
      const { sourceId: source, geometry } = chosen;
      recordToolUsage('satellite', 'temporal_survey', 'open', {
        label: 'Levantamento temporal',
        metadata: { source },
      });
      const key = chosen.surveyKey ?? temporalSurveyKey(geometry);
      if (!key) {
        tell('Esta feição não tem geometria utilizável para o levantamento.');
        return;
      }
      const [stored, left] = await Promise.all([loadKept(kept, key), loadOutline(key)]);
      // The second half of a double tap may have opened it meanwhile.
      if (latest().key === key) return;
      const opened = prepareSurvey(stored, chosen);
      const find = (wanted: string | undefined) => opened.observations.find(({ id }) => id === wanted);
      // A polygon that was left unfinished is gone on with, if its observation is still there.
      const unfinished = find(left?.observationId) && left;
      const active = find(unfinished?.observationId ?? chosen.observationId) ?? firstObservation(opened);
      const reshaped = opened.vectors.find(({ id }) => id === unfinished?.reshapedId);
      const classe = unfinished?.classe ?? (reshaped ?? opened.vectors.at(-1))?.classe;
      update((before) => ({
        ...closedSurvey(),
        activeClass: classe ?? before.activeClass,
        feature: chosen,
        key,
        survey: opened,
        activeObservationId: active?.id ?? '',
        reshapedId: unfinished?.reshapedId,
        saveState: stored ? 'saved' : 'idle',
      }));
      ground.borrow(unfinished?.drawn ?? []);
    },
    async close() {
      const { key, activeObservationId: observationId, reshapedId, activeClass: classe } = latest();
      const failure = await save();
      if (failure !== undefined) tell(failure);
      // The second half of a double tap may have closed it meanwhile.
      if (failure !== undefined || latest().key !== key) return;
      if (!keepOutline(key, { observationId, reshapedId, classe, drawn: ground.drawn() })) {
        tell(
          'Este aparelho não tem espaço para guardar o polígono em desenho. Conclua ou descarte-o antes de sair.',
        );
        return;
      }
      update(closedSurvey);
      ground.giveBack();
      kept.noteReviewed?.(undefined);
    },
  };
}

/** The survey as the open project and this device have it, else as it came with another project. */
async function loadKept(
  { surveys, keep, findInProjects }: KeptSurveys,
  key: string,
): Promise<TemporalSurvey | null> {
  const inProject = surveys[key];
  const ofProject = readTemporalSurvey(inProject);
  // A later version of the program may understand what this one can't read.
  if (inProject !== undefined && !ofProject) keep(`${key}:unread`, inProject);
  const known = chooseLaterSurvey(ofProject, await loadTemporalSurvey(key));
  if (!findInProjects || (known && !isUntouched(known))) return known;
  const others = findInProjects(key).map(readTemporalSurvey);
  return others.reduce((one, other) => chooseLaterSurvey(one, other), known);
}
