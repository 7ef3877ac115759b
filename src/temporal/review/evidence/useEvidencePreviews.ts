/*
 * Keeps the previews in the survey state in step with the pictures attached to the active
 * observation. When the survey, the observation or an attachment changes, the hook empties the
 * previews, marks both roles busy and loads both pictures through `getEvidenceDataUrl`, which
 * checks their digests. Failures come back as a sentence in `evidenceError`, not as a rejected
 * promise.
 */
import { useEffect, useEffectEvent } from 'react';
import { tellFailure } from '../../../platform/logs/failureText';
import { type EditedRole, editedRoles, sceneOfRole, type TemporalObservation } from '../record/surveyModel';
import { findActiveObservation, noPreviews, type SurveySession, type SurveyState } from '../surveySession';
import { evidenceStoreRole } from './evidenceStore';
import { getEvidenceDataUrl } from './verifiedEvidence';

/** Loads the pictures of the active observation, if this device has them. */
export function useEvidencePreviews(state: SurveyState, update: SurveySession['update']): void {
  const { key: surveyKey, activeObservationId } = state;
  const observation = findActiveObservation(state);
  // The id alone wouldn't show an exchange, since it is made of survey, observation and role. The
  // time of saving does.
  const attachments = editedRoles.map((role) => {
    const scene = sceneOfRole(observation, role);
    return [scene?.attachmentId, scene?.attachmentSavedAt].join();
  });
  // Reads the observation of the latest render without making it a reason to load again.
  const load = useEffectEvent(() => loadPreviews(surveyKey, observation));
  const picturesKey = [surveyKey, activeObservationId, ...attachments].join(' ');
  // biome-ignore lint/correctness/useExhaustiveDependencies: for another survey, observation or picture
  useEffect(() => {
    // Belongs to one run of the effect. Its cleanup sets it, so a slow answer can't overwrite the
    // previews of the observation opened next.
    let isDropped = false;
    update((now) => ({ ...now, previews: noPreviews, evidenceError: undefined }));
    if (!surveyKey) return;
    update((now) => ({ ...now, busyRoles: { anterior: true, posterior: true } }));
    void load().then((loaded) => {
      if (!isDropped) update((now) => ({ ...now, ...loaded, busyRoles: {} }));
    });
    return () => {
      isDropped = true;
    };
  }, [picturesKey]);
}

/** With a sentence for the user if a picture can't be shown, or if all of them are on another device. */
async function loadPreviews(
  surveyKey: string,
  observation: TemporalObservation | undefined,
): Promise<Pick<SurveyState, 'previews' | 'evidenceError'>> {
  const isAttached = editedRoles.some((role) => sceneOfRole(observation, role)?.attachmentId);
  if (!observation || !isAttached) return { previews: noPreviews };
  const problems: string[] = [];
  const loadPicture = async (role: EditedRole) => {
    const scene = sceneOfRole(observation, role);
    if (!scene?.attachmentId) return null;
    const place = { surveyKey, observationId: observation.id, role: evidenceStoreRole(role) };
    try {
      return await getEvidenceDataUrl(place, scene.attachmentSha256);
    } catch (error) {
      // Caught for each role, so that one broken picture doesn't keep the other from being shown.
      problems.push(tellFailure(error, 'Não foi possível carregar as evidências.'));
      return null;
    }
  };
  const [anterior, posterior] = await Promise.all([loadPicture('anterior'), loadPicture('posterior')]);
  // Only the first problem is told, and it goes before the sentence about missing files: with one
  // picture failing and the other absent, both are null, but the failure says more.
  const [problem] = problems;
  const missing =
    anterior || posterior
      ? undefined
      : 'Os metadados das imagens foram sincronizados, mas os arquivos não estão neste aparelho.';
  return { previews: { anterior, posterior }, evidenceError: problem ?? missing };
}
