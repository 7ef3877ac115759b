import { useEffect, useEffectEvent, useMemo } from 'react';
import { recordToolUsage } from '../platform/usageLog';
import { useLatestState } from '../ui/hooks/useLatestState';
import { buildEvidenceActions } from './review/evidenceActions';
import { chooseLaterSurvey } from './review/joinSurveys';
import { buildObservationActions } from './review/observationActions';
import { firstObservation, prepareSurvey } from './review/openSurvey';
import { buildPolygonActions } from './review/polygonActions';
import { chooseIssuer, type IssuerChoice } from './review/reportIssuer';
import { readTemporalSurvey } from './review/storedSurvey';
import { temporalSurveyKey } from './review/surveyKey';
import type { TemporalSurvey } from './review/surveyModel';
import {
  closedSurvey,
  type KeptSurveys,
  type OpeningActions,
  type OpenTemporalSurvey,
  type SurveyGround,
  type SurveySession,
} from './review/surveySession';
import { loadTemporalSurvey } from './review/surveyStore';
import { latestSurveyYear } from './review/surveyYears';
import { keepOutline, loadOutline } from './review/unfinishedOutline';
import { useEvidencePreviews } from './review/useEvidencePreviews';
import { useSurveyKeeping } from './review/useSurveyKeeping';

const noIssuer: IssuerChoice = { issuer: null, isLaudo: false, text: '' };

/** The review of a property through the years: its state, and the actions that the map and the form call. */
export function useTemporalSurvey(ground: SurveyGround, kept: KeptSurveys): OpenTemporalSurvey {
  const { value: state, latest, update } = useLatestState(closedSurvey);
  const { feature, survey, activeObservationId } = state;

  const change = (next: (survey: TemporalSurvey) => TemporalSurvey) =>
    update((open) => ({ ...open, survey: next(open.survey) }));
  const tell = (text: string, isDone = false) => {
    if (latest().isFormOpen) update((open) => ({ ...open, told: { text, isDone } }));
    else ground.tell(text, isDone);
  };
  const clearDrawing = () => {
    ground.replace([]);
    update((open) => ({ ...open, reshapedId: undefined }));
  };
  const issuer = useMemo(
    () => (feature ? chooseIssuer(feature.geometry, kept.project) : noIssuer),
    [feature, kept.project],
  );
  const findActive = () => latest().survey.observations.find(({ id }) => id === latest().activeObservationId);

  const noteReviewed = useEffectEvent(() => {
    if (feature) kept.noteReviewed?.({ ...feature, observationId: activeObservationId });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: noted again whenever one of these changes
  useEffect(() => noteReviewed(), [feature, activeObservationId]);

  const save = useSurveyKeeping({ state, latest, update, ground, kept });
  useEvidencePreviews(state, update);

  const session = { ground, latest, update, change, tell, clearDrawing, findActive, save };
  return {
    ...state,
    ...buildObservationActions(session),
    ...buildPolygonActions(session),
    ...buildEvidenceActions(session),
    ...buildOpeningActions(session, kept),
    issuer,
    activeObservation: survey.observations.find(({ id }) => id === activeObservationId),
    openForm: (isFormOpen) => update((open) => ({ ...open, isFormOpen, told: undefined })),
    async issueReport() {
      const { feature: reviewed, key, survey: open, isReporting } = latest();
      if (!reviewed || isReporting) return;
      update((now) => ({ ...now, isReporting: true }));
      const problem = await import('./report/issueTemporalReport').then(
        ({ issueTemporalReport }) =>
          issueTemporalReport({ feature: reviewed, key, survey: open, issuer: issuer.issuer }),
        () => 'Não foi possível gerar o laudo temporal.',
      );
      update((now) => ({ ...now, isReporting: false }));
      if (problem) tell(problem);
    },
  };
}

function buildOpeningActions(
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
      const inProject = kept.surveys[key];
      const ofProject = readTemporalSurvey(inProject);
      if (inProject !== undefined && !ofProject) kept.keep(`${key}:unread`, inProject);
      const [ofDevice, left] = await Promise.all([loadTemporalSurvey(key), loadOutline(key)]);
      const stored = chooseLaterSurvey(ofProject, ofDevice);
      // The second half of a double tap may have opened it meanwhile.
      if (latest().key === key) return;
      const opened = prepareSurvey(stored, chosen);
      const find = (wanted: string | undefined) => opened.observations.find(({ id }) => id === wanted);
      // A polygon that was left unfinished is gone on with, if its observation is still there.
      const drawnFor = find(left?.observationId);
      const active = drawnFor ?? find(chosen.observationId) ?? firstObservation(opened);
      update((before) => ({
        ...closedSurvey(),
        activeClass: opened.vectors.at(-1)?.classe ?? before.activeClass,
        feature: chosen,
        key,
        survey: opened,
        activeYear: active?.year ?? latestSurveyYear(),
        activeObservationId: active?.id ?? '',
        reshapedId: left?.reshapedId,
        saveState: stored ? 'saved' : 'idle',
      }));
      ground.borrow((drawnFor && left?.drawn) ?? []);
    },
    async close() {
      const { key, activeObservationId: observationId, reshapedId } = latest();
      const failure = await save();
      if (failure !== undefined) tell(failure);
      // The second half of a double tap may have closed it meanwhile.
      if (failure !== undefined || latest().key !== key) return;
      if (!keepOutline(key, { observationId, reshapedId, drawn: ground.drawn() })) {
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
