/*
 * Fills the two picture slots of the active observation and writes the outcome into the caller's
 * state. Each change of survey, observation, attachment id or attachment time runs the effect
 * again: it blanks the slots, marks both roles busy, loads the two pictures side by side and
 * merges pictures, message and busy marks in one update. A result that arrives after the next run
 * has begun, or after unmount, is dropped.
 */
import { useEffect, useEffectEvent } from 'react';
import { tellFailure } from '../../platform/failureText';
import { evidenceStoreRole } from './evidenceStore';
import { type EditedRole, editedRoles, sceneOfRole, type TemporalSurvey } from './surveyModel';
import { getEvidenceDataUrl } from './verifiedEvidence';

export interface EvidenceState {
  /** The key of the open survey. */
  key: string;
  survey: TemporalSurvey;
  activeObservationId: string;
  /** The pictures of the active observation, as data URLs. */
  previews: Record<EditedRole, string | null>;
  busyRoles: Partial<Record<EditedRole, boolean>>;
  evidenceError?: string;
}

export const noPreviews = { anterior: null, posterior: null };

/** Loads the pictures of the active observation, if this device has them. */
export function useEvidencePreviews<State extends EvidenceState>(
  { key: surveyKey, survey, activeObservationId }: State,
  update: (change: (state: State) => State) => void,
): void {
  const observation = survey.observations.find(({ id }) => id === activeObservationId);
  const scenes = editedRoles.map((role) => sceneOfRole(observation, role));
  // An empty slot gives ",", and a new attachmentSavedAt under the same id still changes the text,
  // so a replaced picture is loaded again.
  const attachments = scenes.map((scene) => [scene?.attachmentId, scene?.attachmentSavedAt].join());
  const load = useEffectEvent(async (): Promise<Partial<EvidenceState>> => {
    if (scenes.every((scene) => !scene?.attachmentId)) return { previews: noPreviews };
    const problems: string[] = [];
    const loadPicture = async (role: EditedRole) => {
      const scene = sceneOfRole(observation, role);
      const place = { surveyKey, observationId: activeObservationId, role: evidenceStoreRole(role) };
      try {
        return scene?.attachmentId ? await getEvidenceDataUrl(place, scene.attachmentSha256) : null;
      } catch (error) {
        // The error ends here as null, so Promise.all does not reject and the other picture still
        // shows.
        problems.push(tellFailure(error, 'Não foi possível carregar as evidências.'));
        return null;
      }
    };
    const [anterior, posterior] = await Promise.all([loadPicture('anterior'), loadPicture('posterior')]);
    // At least one scene has an attachment by now, so two nulls without a problem mean that the
    // files are absent.
    const isElsewhere = !anterior && !posterior;
    return {
      previews: { anterior, posterior },
      evidenceError:
        problems[0] ??
        (isElsewhere
          ? 'Os metadados das imagens foram sincronizados, mas os arquivos não estão neste aparelho.'
          : undefined),
    };
  });
  const picturesKey = [surveyKey, activeObservationId, ...attachments].join(' ');
  // biome-ignore lint/correctness/useExhaustiveDependencies: for another survey, observation or picture
  useEffect(() => {
    let isDropped = false;
    // Comes before the key check, so that closing a survey also clears its pictures.
    update((open) => ({ ...open, previews: noPreviews, evidenceError: undefined }));
    if (!surveyKey) return;
    update((open) => ({ ...open, busyRoles: { anterior: true, posterior: true } }));
    void load().then((loaded) => {
      if (!isDropped) update((open) => ({ ...open, ...loaded, busyRoles: {} }));
    });
    return () => {
      isDropped = true;
    };
  }, [picturesKey]);
}
