/*
 * Turns an open session into the actions on its observations. Each action reads the state through
 * `latest`, passes edits of the review to `change` and the selection to `update`, and clears the
 * drawing when another observation becomes active. Polygons are tied to observations by id, so a
 * new year is written to both in one step. Pictures are stored apart from the survey and are
 * deleted separately.
 */
import { isAwaitingPictures } from './evidence/evidenceActions';
import { deleteEvidence, evidenceStoreRole } from './evidence/evidenceStore';
import { beginObservation, chooseYear, firstObservation, withoutObservation } from './record/chooseYear';
import { changeObservation, changeScene, changeSurvey, withObservations } from './record/surveyChanges';
import { editedRoles, type TemporalVector } from './record/surveyModel';
import type { ObservationActions, SurveySession } from './surveySession';

/** The actions on the observations: what is written about each year. */
export function buildObservationActions({
  latest,
  update,
  change,
  tell,
  clearDrawing,
  save,
}: SurveySession): ObservationActions {
  return {
    updateCampaign: (fields) =>
      change((now) => changeSurvey(now, { campaign: { ...now.campaign, ...fields } })),
    addObservation(year) {
      const { survey } = latest();
      // Made outside `change`, so that its id is known for the selection that follows.
      const observation = beginObservation(survey, year);
      change((now) => withObservations(now, [...now.observations, observation]));
      update((now) => ({ ...now, activeObservationId: observation.id }));
      clearDrawing();
    },
    selectObservation(id) {
      update((now) => ({ ...now, activeObservationId: id }));
      clearDrawing();
    },
    removeObservation(id) {
      // Read before the save is awaited: the pictures are deleted under the key that was open at
      // the removal.
      const { key: surveyKey } = latest();
      change((now) => withoutObservation(now, id));
      // The selection must not point to the removed observation; without another one it becomes an
      // empty id.
      if (latest().activeObservationId === id) {
        clearDrawing();
        update((now) => ({ ...now, activeObservationId: firstObservation(now.survey)?.id ?? '' }));
      }
      const places = editedRoles.map((role) => ({
        surveyKey,
        observationId: id,
        role: evidenceStoreRole(role),
      }));
      // The pictures are deleted after the survey is saved. If the battery ran out between, none would be missing.
      void save().then(async (failure) => {
        // After a failed save the pictures stay. A failed deletion is ignored, as the survey is
        // already saved without them.
        if (failure === undefined) await Promise.all(places.map(deleteEvidence)).catch(() => {});
      });
    },
    updateObservation(id, fields) {
      const { survey } = latest();
      const observation = survey.observations.find((one) => one.id === id);
      if (!observation) return;
      const isLinked = (vector: TemporalVector) => vector.observationId === id;
      // Refuses the whole edit, so other fields passed along with this status aren't stored
      // either.
      if (fields.status === 'revisado_sem_ocorrencia' && survey.vectors.some(isLinked)) {
        tell('Esta observação possui polígonos. Remova-os ou mantenha o resultado “com ocorrência”.');
        return;
      }
      const year = fields.year ?? observation.year;
      change((now) => {
        const isMisdated = (vector: TemporalVector) => isLinked(vector) && vector.year !== year;
        // The list stays the same one while only a text is typed: its length is known then.
        const vectors = now.vectors.some(isMisdated)
          ? now.vectors.map((vector) => (isMisdated(vector) ? { ...vector, year } : vector))
          : now.vectors;
        return changeObservation({ ...now, vectors }, id, () => ({ ...fields, year }));
      });
    },
    updateScene: (id, role, fields) => change((now) => changeScene(now, id, role, fields)),
    setYear(year) {
      const { survey, activeObservationId: id } = latest();
      // Pictures still on their way aren't in the survey yet, so `chooseYear` has to be told of
      // them.
      const active = { id, isAwaitingPictures: isAwaitingPictures(id) };
      const chosen = chooseYear(survey, active, year);
      // One update sets both, so the active id arrives with the survey that holds it.
      update((now) => ({ ...now, survey: chosen.survey, activeObservationId: chosen.observationId }));
    },
    setImagery: (imagerySource) => change((now) => changeSurvey(now, { imagerySource })),
  };
}
