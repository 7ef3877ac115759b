/*
 * Checks the texts and keys behind the export cards: usage ids, the wording of SIGEF issues, and
 * when a visual signature stops holding. The signature case signs one model, changes one fact at a
 * time and compares the fingerprints.
 */
import { expect, test } from 'vitest';
import type { MemorialModel, PropertyInfo } from '../core/records';
import { buildExportEventId } from '../delivery/exportEvent';
import { buildTestModel, testPropertyInfo } from '../documents/surveys.testkit';
import { computeSignatureFingerprint, describeSigefIssue } from './exportCardFacts';

test.each([
  ['Memorial Descritivo (PDF)', 'export_memorial_descritivo_pdf'],
  ['Relatório de Qualidade GNSS/RTK (PDF)', 'export_relatorio_de_qualidade_gnss_rtk_pdf'],
  ['—', 'export_arquivo'],
])('the usage id of %s', (label, id) => {
  expect(buildExportEventId(label)).toBe(id);
});

// The index in brackets is dropped before the label is looked up; a field without a label, such as
// cns, keeps its own name.
test.each([
  ['tipoLimite[3]', 'código SIGEF inválido: "X"', 'Tipo de limite: código SIGEF inválido: "X"'],
  ['cns', 'ausente', 'cns: ausente'],
])('what is wrong with %s reads as the user knows it', (campo, motivo, text) => {
  expect(describeSigefIssue({ campo, motivo })).toBe(text);
});

test('a signature holds until a fact it vouches for changes', () => {
  const model = buildTestModel(4);
  const signed = computeSignatureFingerprint(model, testPropertyInfo);
  const withInfo = (change: Partial<PropertyInfo>) =>
    computeSignatureFingerprint(model, { ...testPropertyInfo, ...change });
  // A millimetre on a single height has to show, since the fingerprint writes positions with three
  // decimals.
  const moved: MemorialModel = {
    ...model,
    vertices: model.vertices.map((vertex, i) => (i === 2 ? { ...vertex, h: vertex.h + 0.001 } : vertex)),
  };
  // The property's name is no part of the fingerprint, so a new name keeps the signature.
  expect(withInfo({ nomeImovel: 'Outro nome' })).toBe(signed);
  for (const field of ['proprietario', 'matricula', 'tecnico', 'crea', 'art'] as const) {
    expect(withInfo({ [field]: 'outro' }), field).not.toBe(signed);
  }
  expect(computeSignatureFingerprint(moved, testPropertyInfo)).not.toBe(signed);
});
