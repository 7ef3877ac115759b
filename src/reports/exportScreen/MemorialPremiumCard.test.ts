/*
 * Checks that the signature fingerprint ignores the property's name but changes with each of five
 * form fields and with the height of a single vertex.
 */
import { expect, test } from 'vitest';
import type { MemorialModel, PropertyInfo } from '../../core/records';
import { buildTestModel, testPropertyInfo } from '../../documents/surveys.testkit';
import { computeSignatureFingerprint } from './MemorialPremiumCard';

test('a signature holds until a fact it vouches for changes', () => {
  const model = buildTestModel(4);
  const signed = computeSignatureFingerprint(model, testPropertyInfo);
  const withInfo = (change: Partial<PropertyInfo>) =>
    computeSignatureFingerprint(model, { ...testPropertyInfo, ...change });
  // Only the third vertex rises, by 0.001, the smallest step that shows in three decimals. Area
  // and perimeter stay equal, so the difference must come from the positions.
  const moved: MemorialModel = {
    ...model,
    vertices: model.vertices.map((vertex, i) => (i === 2 ? { ...vertex, h: vertex.h + 0.001 } : vertex)),
  };
  expect(withInfo({ nomeImovel: 'Outro nome' })).toBe(signed);
  for (const field of ['proprietario', 'matricula', 'tecnico', 'crea', 'art'] as const) {
    expect(withInfo({ [field]: 'outro' }), field).not.toBe(signed);
  }
  expect(computeSignatureFingerprint(moved, testPropertyInfo)).not.toBe(signed);
});
