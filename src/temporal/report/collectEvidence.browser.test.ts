import { expect, test } from 'vitest';
import { putEvidence } from '../review/evidenceStore';
import { sceneAttachmentFields } from '../review/sceneAttachment';
import { squareRing, testObservation } from '../review/survey.testkit';
import { emptyTemporalSurvey, type TemporalScene } from '../review/surveyModel';
import { collectEvidence } from './collectEvidence';
import { sceneMetadataLine } from './sceneTexts';

test('a reference that was typed and emptied again leaves the address of the scene', async () => {
  const jpeg = new Uint8Array([0xff, 0xd8, 0xff, 0xe0, 0, 2, 0xff, 0xda, 0, 2, 0xff, 0xd9]);
  const place = { surveyKey: 't2_a', observationId: 'obs-1' };
  const sceneOf = async (role: 'anterior' | 'posterior'): Promise<TemporalScene> => ({
    id: role,
    role,
    reference: '',
    sourceUrl: 'https://exemplo/cena',
    ...sceneAttachmentFields(
      await putEvidence(
        { ...place, role: role === 'anterior' ? 'before' : 'after' },
        new File([jpeg], 'a.jpg'),
      ),
    ),
  });
  const observation = testObservation({
    id: place.observationId,
    scenes: [await sceneOf('anterior'), await sceneOf('posterior')],
  });
  const property = { type: 'Polygon', coordinates: [squareRing(-48, -2, 0.01)] } as const;
  const { before } = await collectEvidence(
    { key: place.surveyKey, survey: emptyTemporalSurvey(), property: property as never },
    observation,
  );
  expect(sceneMetadataLine(before)).toBe('Cena https://exemplo/cena');
});
