import { tellFailure } from '../../platform/failureText';
import {
  deleteEvidence,
  evidenceStoreRole,
  noAttachment,
  putEvidence,
  sceneAttachmentFields,
} from './evidenceStore';
import { storeHistoricalPair } from './historicalPair';
import {
  changeObservation,
  changeScene,
  type EditedRole,
  editedRoles,
  putScene,
  type TemporalScene,
  type TemporalSurvey,
} from './surveyModel';
import type { OpenTemporalSurvey, SurveySession } from './surveySession';
import { loadTemporalSurvey, saveTemporalSurvey } from './surveyStore';

interface SurveyPlace {
  surveyKey: string;
  observationId: string;
}

/** The ids of observations whose pictures are on their way, also of a survey that was closed meanwhile. */
const awaiting: string[] = [];
export const isAwaitingPictures = (observationId: string) => awaiting.includes(observationId);

async function awaitPictures<Result>(observationId: string, work: () => Promise<Result>): Promise<Result> {
  awaiting.push(observationId);
  try {
    return await work();
  } finally {
    awaiting.splice(awaiting.indexOf(observationId), 1);
  }
}

/** The pictures that prove what was outlined. */
export function buildEvidenceActions({
  latest,
  update,
  change,
  findActive,
  save,
}: SurveySession): Pick<OpenTemporalSurvey, 'attachEvidence' | 'removeEvidence' | 'attachPair'> {
  /**
   * The pictures are stored by now, in place of the former ones: the survey that they were taken for has to know of them
   * also when it, or the map, was left meanwhile.
   */
  async function keepPictures(surveyKey: string, next: (survey: TemporalSurvey) => TemporalSurvey) {
    if (latest().key === surveyKey) {
      change(next);
      await save();
      return;
    }
    const stored = await loadTemporalSurvey(surveyKey);
    if (stored) await saveTemporalSurvey(surveyKey, next(stored));
  }

  /** A picture takes a while: what it brings belongs to the observation that was active when it began. */
  async function changeEvidence(
    role: EditedRole,
    work: (place: SurveyPlace) => Promise<Partial<TemporalScene>>,
    failure: string,
    finish?: (place: SurveyPlace) => Promise<void>,
  ) {
    const { key: surveyKey } = latest();
    const observationId = findActive()?.id;
    if (!surveyKey || !observationId) return;
    const isStillOpen = () => latest().key === surveyKey;
    const setBusy = (isBusy: boolean) =>
      update((open) => ({ ...open, busyRoles: { ...open.busyRoles, [role]: isBusy } }));
    update((open) => ({ ...open, evidenceError: undefined }));
    setBusy(true);
    try {
      await awaitPictures(observationId, async () => {
        const fields = await work({ surveyKey, observationId });
        await keepPictures(surveyKey, (now) => changeScene(now, observationId, role, fields));
      });
      await finish?.({ surveyKey, observationId });
    } catch (error) {
      if (isStillOpen()) update((open) => ({ ...open, evidenceError: tellFailure(error, failure) }));
    } finally {
      if (isStillOpen()) setBusy(false);
    }
  }

  return {
    attachEvidence: (role, file) =>
      changeEvidence(
        role,
        async (place) =>
          sceneAttachmentFields(await putEvidence({ ...place, role: evidenceStoreRole(role) }, file)),
        'Não foi possível anexar a evidência.',
      ),
    removeEvidence: (role) =>
      changeEvidence(
        role,
        async () => noAttachment,
        'Não foi possível remover a evidência.',
        // The survey first: else a flat battery would leave it with a picture that is gone.
        (place) => deleteEvidence({ ...place, role: evidenceStoreRole(role) }),
      ),
    async attachPair(before, after) {
      const { key: surveyKey, feature: open } = latest();
      const observationId = findActive()?.id;
      if (!surveyKey || !open || !observationId) {
        throw new Error('Abra um levantamento temporal e selecione uma observação antes de salvar as cenas.');
      }
      update((now) => ({ ...now, evidenceError: undefined }));
      const { geometry } = open;
      await awaitPictures(observationId, async () => {
        const stored = await storeHistoricalPair({ geometry, before, after }, { surveyKey, observationId });
        await keepPictures(surveyKey, (now) => ({
          ...changeObservation(now, observationId, (observation) => ({
            scenes: editedRoles.reduce(
              (scenes, role) => putScene({ ...observation, scenes }, role, stored[role]),
              observation.scenes,
            ),
          })),
          imagerySource: 'Esri World Imagery Wayback',
        }));
      });
    },
  };
}
