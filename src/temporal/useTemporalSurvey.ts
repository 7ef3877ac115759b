/*
 * Joins the state of the open survey, its saving, its pictures, its report and four groups of
 * actions into the one object that the screens use. All parts share a single state value and
 * change it through `update`, which passes each next state through withActiveYear. Actions read
 * `latest()` rather than the rendered state, so that one which has waited for something still sees
 * the present survey.
 */
import { useEffect, useEffectEvent } from 'react';
import { useLatestState } from '../ui/hooks/useLatestState';
import { useReviewReport } from './report/useReviewReport';
import { buildEvidenceActions } from './review/evidence/evidenceActions';
import { useEvidencePreviews } from './review/evidence/useEvidencePreviews';
import { buildObservationActions } from './review/observationActions';
import { buildOpeningActions } from './review/openingActions';
import { buildPolygonActions } from './review/polygons/polygonActions';
import type { TemporalSurvey } from './review/record/surveyModel';
import { useSurveyKeeping } from './review/store/useSurveyKeeping';
import {
  closedSurvey,
  findActiveObservation,
  type KeptSurveys,
  type OpenTemporalSurvey,
  type SurveyGround,
  type SurveySession,
  withActiveYear,
} from './review/surveySession';

/** The review of a property through the years: its state, and the actions that the map and the form call. */
export function useTemporalSurvey(ground: SurveyGround, kept: KeptSurveys): OpenTemporalSurvey {
  // This `replace` sets the hook's state; `ground.replace` below sets the points on the map.
  const { value: state, latest, update: replace } = useLatestState(closedSurvey);
  const { feature, activeObservationId } = state;

  const update: SurveySession['update'] = (next) => replace((now) => withActiveYear(next(now)));
  const change = (next: (survey: TemporalSurvey) => TemporalSurvey) =>
    update((now) => ({ ...now, survey: next(now.survey) }));
  // Where the message goes is decided when it is sent, so one that comes after a long wait appears
  // in the form only if that is open by then.
  const tell = (text: string, isDone = false) => {
    if (latest().isFormOpen) update((now) => ({ ...now, told: { text, isDone } }));
    else ground.tell(text, isDone);
  };
  // Both go together: a `reshapedId` left behind would tie the next drawing to the polygon
  // corrected before.
  const clearDrawing = () => {
    ground.replace([]);
    update((now) => ({ ...now, reshapedId: undefined }));
  };
  const findActive = () => findActiveObservation(latest());

  // As an effect event it reads the current `kept` without making it a reason to run again.
  // Nothing is noted while no property is open.
  const noteReviewed = useEffectEvent(() => {
    if (feature) kept.noteReviewed?.({ ...feature, observationId: activeObservationId });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: noted again whenever one of these changes
  useEffect(() => noteReviewed(), [feature, activeObservationId]);

  const save = useSurveyKeeping({ state, latest, update, ground, kept });
  useEvidencePreviews(state, update);
  const report = useReviewReport(feature, kept.project, { latest, tell });

  const session = { ground, latest, update, change, tell, clearDrawing, findActive, save };
  return {
    ...state,
    ...buildObservationActions(session),
    ...buildPolygonActions(session),
    ...buildEvidenceActions(session),
    ...buildOpeningActions(session, kept),
    report,
    activeObservation: findActiveObservation(state),
    // The message is cleared on opening and on closing, so an old one does not greet the user next
    // time.
    openForm: (isFormOpen) => update((now) => ({ ...now, isFormOpen, told: undefined })),
  };
}
