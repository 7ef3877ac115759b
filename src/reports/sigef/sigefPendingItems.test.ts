/*
 * Checks the wording of what a SIGEF spreadsheet still lacks, from a single issue to the text file
 * put in its place. Two tests run the real requirement check on a small survey and pass its result
 * to listPendingItems; the others hand over ready-made issues or lines.
 */
import { expect, test } from 'vitest';
import { buildTestModel } from '../../documents/surveys.testkit';
import { buildTestContext } from '../reports.testkit';
import { buildSigefPendingText, describeSigefIssue, listPendingItems } from './sigefPendingItems';
import { checkSigefOdsRequirements } from './sigefRequirements';

// The index in brackets is dropped before the label is looked up; a field without a label, such as
// cns, shows its own key.
test.each([
  ['tipoLimite[3]', 'código SIGEF inválido: "X"', 'Tipo de limite: código SIGEF inválido: "X"'],
  ['cns', 'ausente', 'cns: ausente'],
])('what is wrong with %s reads as the user knows it', (campo, motivo, text) => {
  expect(describeSigefIssue({ campo, motivo })).toBe(text);
});

/**
 * Spread over the vertices, it takes away their quality figures.
 */
const bare = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };

test('what is said to be wrong is not called missing as well', () => {
  const vertices = buildTestModel(4).vertices.map((vertex) => ({ ...vertex, ...bare }));
  const context = buildTestContext({ polygon: { ...buildTestModel(4), vertices } });
  // No answers are passed, so the method is wanted; exactly one line may say so.
  const items = listPendingItems(checkSigefOdsRequirements(context), describeSigefIssue);
  expect(items.filter((item) => item.startsWith('Método de posicionamento'))).toEqual([
    'Método de posicionamento: obrigatório (código SIGEF, ex.: PG1 para estático, PG6 para RTK com base própria, PG7 para RTK em rede)',
  ]);
});

test('an unknown code is told with its vertex or side', () => {
  const polygon = buildTestModel(4);
  // Index 0 is P1. The segment at index 2 below runs from P3 to P4.
  polygon.vertices[0]!.positioningMethod = 'RTK';
  const context = buildTestContext({ polygon });
  context.segments[2]!.boundaryType = 'Cerca';
  const given = { cns: '0024237', metodoPosicionamento: 'PG3', tipoLimite: 'LA1', sncr: '' };
  expect(listPendingItems(checkSigefOdsRequirements(context, given), describeSigefIssue)).toEqual([
    'Método de posicionamento: código SIGEF inválido: "RTK" (vértice P1)',
    'Tipo de limite: código SIGEF inválido: "Cerca" (lado P3–P4)',
  ]);
});

test('the pending list as a file', () => {
  expect(buildSigefPendingText(['CNS do cartório', 'vertices: poucos'])).toBe(
    `PLANILHA SIGEF — PENDÊNCIAS

Campos faltantes ou inválidos:
  • CNS do cartório
  • vertices: poucos

Complete os dados na seção "Planilha SIGEF ODS" na tela de Exportação e gere novamente.`,
  );
  // The slice drops the title and the closing sentence; without items no list heading may stand
  // between them.
  expect(buildSigefPendingText([], 'sem modelo').split('\n').slice(1, 4)).toEqual([
    '',
    'Erro ao gerar: sem modelo',
    '',
  ]);
});
