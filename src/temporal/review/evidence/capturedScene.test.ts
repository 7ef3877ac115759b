/*
 * Checks the reference, link and notes that waybackSceneMetadata writes for a release.
 */
import { expect, test } from 'vitest';
import { testRelease } from '../../imagery/timeline.testkit';
import { waybackSceneMetadata } from './capturedScene';

test('describes a scene so that another expert finds it', () => {
  // The space in the item's id stays in the reference but is encoded in the link.
  const scene = waybackSceneMetadata(
    { ...testRelease(15, '2014-08-08'), itemId: 'a b', layerIdentifier: 'WB_2015', accuracyM: 5.5 },
    { zoom: 16, sampleCount: 1 },
  );
  expect(scene.reference).toBe('WB_2015 · release 15 · item a b');
  expect(scene.sourceUrl).toMatch(/\/home\/item\.html\?id=a%20b$/);
  // The accuracy gets a decimal comma, and a count of 1 the singular.
  expect(scene.notes).toContain(
    'acurácia declarada 5,5 m · metadados coincidentes em 1 ponto interno amostrado no zoom 16 · recorte',
  );
});
