/*
 * Stores two real pictures through the evidence store, collects them for the report and checks the
 * line printed for the first.
 */
import { expect, test } from 'vitest';
import type { FeatureGeometry } from '../../core/earth/publicFeature';
import { sceneAttachmentFields } from '../review/evidence/capturedScene';
import { putEvidence } from '../review/evidence/evidenceStore';
import { emptyTemporalSurvey } from '../review/record/emptySurvey';
import type { TemporalScene } from '../review/record/surveyModel';
import { squareRing, testObservation } from '../review/survey.testkit';
import { collectEvidence } from './collectEvidence';
import { sceneMetadataLine } from './sceneTexts';

test('a reference that was typed and emptied again leaves the address of the scene', async () => {
  // A picture that decodes is needed, because the collector refuses a damaged one before it gets
  // to the reference.
  const canvas = new OffscreenCanvas(4, 3);
  canvas.getContext('2d')!.fillRect(0, 0, 4, 3);
  const picture = new File([await canvas.convertToBlob({ type: 'image/jpeg' })], 'a.jpg');
  const place = { surveyKey: 't2_a', observationId: 'obs-1' };
  // The empty reference stands for the emptied field. The scene's role is translated to the
  // store's own name, so that the collector finds the picture again.
  const sceneOf = async (role: 'anterior' | 'posterior'): Promise<TemporalScene> => ({
    id: role,
    role,
    reference: '',
    sourceUrl: 'https://exemplo/cena',
    ...sceneAttachmentFields(
      await putEvidence({ ...place, role: role === 'anterior' ? 'before' : 'after' }, picture),
    ),
  });
  const observation = testObservation({
    id: place.observationId,
    scenes: [await sceneOf('anterior'), await sceneOf('posterior')],
  });
  const property: FeatureGeometry = { type: 'Polygon', coordinates: [squareRing(-48, -2, 0.01)] };
  // Both scenes are attached although only the earlier one is checked, since the collector throws
  // if either is missing.
  const { before } = await collectEvidence(
    { key: place.surveyKey, survey: emptyTemporalSurvey(), property },
    observation,
  );
  expect(sceneMetadataLine(before)).toBe('Cena https://exemplo/cena');
});
