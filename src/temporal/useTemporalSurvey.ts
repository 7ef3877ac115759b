import { useEffect, useEffectEvent, useMemo } from 'react';
import { useLatestState } from '../ui/hooks/useLatestState';
import { buildEvidenceActions } from './review/evidenceActions';
import { buildObservationActions } from './review/observationActions';
import { buildOpeningActions } from './review/openingActions';
import { buildPolygonActions } from './review/polygonActions';
import { chooseIssuer, type IssuerChoice } from './review/reportIssuer';
import type { TemporalSurvey } from './review/surveyModel';
import {
  closedSurvey,
  type KeptSurveys,
  type OpenTemporalSurvey,
  type SurveyGround,
} from './review/surveySession';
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
