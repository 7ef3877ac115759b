import { tellFailure } from '../../../platform/logs/failureText';
import { changeObservation, putScene } from '../record/surveyChanges';
import {
  type EditedRole,
  editedRoles,
  sceneOfRole,
  type TemporalScene,
  type TemporalSurvey,
} from '../record/surveyModel';
import { loadTemporalSurvey, saveTemporalSurvey } from '../store/surveyStore';
import type { EvidenceActions, SurveySession } from '../surveySession';
import { fieldsOfLeavingPicture, sceneAttachmentFields, withOwnNotes } from './capturedScene';
import { deleteEvidence, evidenceStoreRole, putEvidence } from './evidenceStore';
import { storeHistoricalPair } from './historicalPair';

interface SurveyPlace {
  surveyKey: string;
  observationId: string;
}

/** The ids of the observations for which pictures are being loaded or stored, even if their survey is closed by now. */
const awaiting: string[] = [];
export const isAwaitingPictures = (observationId: string) => awaiting.includes(observationId);

interface EvidenceChange {
  /** Stores the new picture, if there is one. Returns what the scene says of it, or of the removal. */
  work: (place: SurveyPlace) => Promise<Partial<TemporalScene>>;
  /** Runs once the survey is saved with these fields. */
  finish?: (place: SurveyPlace) => Promise<void>;
  /** Told if it fails without a sentence of its own. */
  failure: string;
}

/** The actions on the pictures that prove a change. */
export function buildEvidenceActions(session: SurveySession): EvidenceActions {
  return {
    attachEvidence: (role, file) =>
      changeEvidence(session, role, {
        work: async (place) =>
          sceneAttachmentFields(await putEvidence({ ...place, role: evidenceStoreRole(role) }, file)),
        failure: 'Não foi possível anexar a evidência.',
      }),
    removeEvidence: (role) =>
      changeEvidence(session, role, {
        work: async () => ({ attachmentSavedAt: new Date().toISOString() }),
        // The picture is deleted after the survey is saved. If the battery ran out between, none would be missing.
        finish: (place) => deleteEvidence({ ...place, role: evidenceStoreRole(role) }),
        failure: 'Não foi possível remover a evidência.',
      }),
    async attachPair(before, after) {
      const { latest, update, findActive } = session;
      const { key: surveyKey, feature: reviewed } = latest();
      const observationId = findActive()?.id;
      if (!surveyKey || !reviewed || !observationId) {
        throw new Error('Abra um levantamento temporal e selecione uma observação antes de salvar as cenas.');
      }
      update((now) => ({ ...now, evidenceError: undefined }));
      const { geometry } = reviewed;
      await awaitPictures(observationId, async () => {
        const stored = await storeHistoricalPair({ geometry, before, after }, { surveyKey, observationId });
        await keepPictures(session, surveyKey, (now) => ({
          ...changeObservation(now, observationId, (observation) => ({
            scenes: editedRoles.reduce(
              (scenes, role) =>
                putScene(scenes, role, withOwnNotes(stored[role], sceneOfRole(observation, role))),
              observation.scenes,
            ),
          })),
          // What the user wrote is about the pictures of all years.
          imagerySource: now.imagerySource.trim() ? now.imagerySource : 'Esri World Imagery Wayback',
        }));
      });
    },
  };
}

/** Changes one picture of the observation that is active now, even if another one is chosen before it is done. */
async function changeEvidence(
  session: SurveySession,
  role: EditedRole,
  { work, finish, failure }: EvidenceChange,
): Promise<void> {
  const { latest, update, findActive, tell } = session;
  const { key: surveyKey } = latest();
  const observationId = findActive()?.id;
  if (!surveyKey || !observationId) return;
  const isStillOpen = () => latest().key === surveyKey;
  const setBusy = (isBusy: boolean) =>
    update((now) => ({ ...now, busyRoles: { ...now.busyRoles, [role]: isBusy } }));
  update((now) => ({ ...now, evidenceError: undefined }));
  setBusy(true);
  try {
    await awaitPictures(observationId, async () => {
      const fields = await work({ surveyKey, observationId });
      await keepPictures(session, surveyKey, (now) =>
        changeObservation(now, observationId, (observation) => ({
          scenes: putScene(observation.scenes, role, {
            ...fieldsOfLeavingPicture(sceneOfRole(observation, role)),
            ...fields,
          }),
        })),
      );
    });
    await finish?.({ surveyKey, observationId });
  } catch (error) {
    const evidenceError = tellFailure(error, failure);
    if (isStillOpen()) update((now) => ({ ...now, evidenceError }));
    else tell(evidenceError);
  } finally {
    if (isStillOpen()) setBusy(false);
  }
}

async function awaitPictures<Result>(observationId: string, work: () => Promise<Result>): Promise<Result> {
  awaiting.push(observationId);
  try {
    return await work();
  } finally {
    awaiting.splice(awaiting.indexOf(observationId), 1);
  }
}

/**
 * Notes stored pictures in the survey that they belong to. It may be closed by now, but the former pictures are already
 * replaced: then its stored copy is changed. Throws a sentence for the user if the survey can't be saved.
 */
async function keepPictures(
  { latest, change, save }: SurveySession,
  surveyKey: string,
  next: (survey: TemporalSurvey) => TemporalSurvey,
): Promise<void> {
  if (latest().key === surveyKey) {
    change(next);
    const failure = await save();
    if (failure !== undefined) throw new Error(failure);
    return;
  }
  const stored = await loadTemporalSurvey(surveyKey);
  if (!stored) throw new Error('Não foi possível ler neste aparelho o levantamento desta imagem.');
  const result = await saveTemporalSurvey(surveyKey, next(stored));
  if (!result.ok) throw new Error(result.message);
}
