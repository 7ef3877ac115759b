/*
 * Pins the Portuguese hints shown beside the SIGEF fields for registry code, positioning method,
 * type of limit and heights. Most cases are rows of a table: an input, and the text that has to
 * come out, or `undefined` where nothing should be said. Vertices come from a shared test model,
 * with just the fields that matter to a case laid over them. The positioning notes are compared
 * whole, so a change of wording, order or plural in the hints has to be repeated here.
 */
import { expect, test } from 'vitest';
import type { SurveyFormat, SurveyPoint } from '../../core/records';
import { buildTestModel } from '../../documents/surveys.testkit';
import { describeHeights, describeLimitTypes, describePositioning, describeRegistryCode } from './sigefHints';

const registryHint = 'O CNS só tem números, como 06.386-4.';

// An empty field gets no hint, and blanks around a code are ignored. The marks are optional, but
// the digits have to fill groups of two, three and one or two: 0024237 passes as 00, 242 and 37,
// while 06.386 lacks the last group.
test.each([
  ['', undefined],
  ['06.386-4', undefined],
  ['063864', undefined],
  [' 0024237 ', undefined],
  ['abc', registryHint],
  ['06.386', registryHint],
])('beside the registry code %j stands the hint %j', (cns, hint) => {
  expect(describeRegistryCode(cns)).toBe(hint);
});

/**
 * Replaces the model vertex's fixed solution and its quality figures, so that no solution is
 * reported as detected for the point.
 */
const bare = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };

// The sentences keep one order: methods from the file, what was detected, how many vertices the
// choice reaches, notes by source, and the base last. A vertex that has a code, or a word that
// stands for one code, is not reached by the choice. The reach says "os outros" only if the file
// names some method; otherwise it gives the bare count, as for the traced point. PG6 and pg6 are
// read as one code and named once.
test.each<[string, Partial<SurveyPoint>[], string | undefined]>([
  [
    'fixed solutions',
    [{}, {}],
    'Detectado: RTK/PPK (solução Fixo) — ex.: PG6, ou PG1 se for estático. O escolhido aqui vai para todos os vértices.',
  ],
  [
    'a float one among them',
    [{}, { solution: 'Float' }],
    'Detectado: soluções Fixo, Float. O escolhido aqui vai para todos os vértices.',
  ],
  [
    'float ones',
    [{ solution: 'Float' }],
    'Detectado: solução Float. O escolhido aqui vai para todos os vértices.',
  ],
  ['typed ones', [{ ...bare, source: 'typed' }], 'O escolhido aqui vai para todos os vértices.'],
  [
    'those of a SIGEF spreadsheet',
    [{ positioningMethod: 'PG6' }, { positioningMethod: 'PA1' }, { positioningMethod: 'pg6' }],
    'Na planilha valem os métodos que o arquivo traz: PG6 e PA1.',
  ],
  [
    'a traced one among measured ones',
    [{}, { ...bare, source: 'traced' }],
    'Detectado: RTK/PPK (solução Fixo) — ex.: PG6, ou PG1 se for estático. O escolhido aqui vai para 1 vértice. Vértices traçados sobre imagem não foram medidos: no lugar de PG ou PT, levam PS4 (sensores orbitais) na planilha.',
  ],
  [
    'a copied one and a bare one among those of a SIGEF spreadsheet',
    [{ positioningMethod: 'PG6' }, { ...bare, source: 'registry' }, { ...bare, source: 'file' }],
    'Na planilha vale o método que o arquivo traz: PG6. O escolhido aqui vai para os outros (1 vértice). Vértices copiados de uma base pública não foram medidos: no lugar de PG ou PT, o método fica em branco na planilha.',
  ],
  [
    'walked ones',
    [{ ...bare, source: 'walked' }],
    'O SIGEF não tem método para vértices obtidos com o GPS de um celular: ele fica em branco na planilha. Meça-os com um receptor GNSS.',
  ],
  [
    'points without a named solution, one of them the base',
    [{ solution: 'Desconhecido' }, { solution: 'Base' }],
    'O escolhido aqui vai para 1 vértice. A base não foi posicionada a partir dela mesma: daqui ela só leva PG9 (PPP). Se for outro, complete-o na planilha.',
  ],
  [
    'those that the list calls static, and one of which it says nothing',
    [{ methodWord: 'Estático' }, { methodWord: 'IBGE-PPP' }, {}],
    'Na planilha valem os métodos que o arquivo traz: PG1 (estático) e PG9 (PPP). O escolhido aqui vai para os outros (1 vértice).',
  ],
  [
    'those that the list calls RTK',
    [{ solution: 'RTK' }, { methodWord: 'RTK' }],
    'Detectado: RTK (só PG6 com base própria ou PG7 em rede). O escolhido aqui vai para todos os vértices.',
  ],
  [
    'those that were measured in three ways',
    [{ methodWord: 'Estático' }, { methodWord: 'RTK' }, { methodWord: 'Estação Total' }],
    'Na planilha vale o método que o arquivo traz: PG1 (estático). Detectado: RTK (só PG6 com base própria ou PG7 em rede) e estação total (só PT1 a PT9). O escolhido aqui vai para os outros (2 vértices).',
  ],
])('whoever chooses the method of %s is told what is known', (_, changes, note) => {
  // Each change is laid over the same first vertex, so `{}` means a measured point with a fixed
  // solution. Of the three measured in different ways, the static one has its PG1 from the file,
  // which leaves two for the choice.
  expect(
    describePositioning(changes.map((change) => ({ ...buildTestModel(3).vertices[0]!, ...change }))),
  ).toBe(note);
});

// Blank types count as absent, and la1 is the same type as LA1. In the last case one side of three
// has a type, so the choice goes to the other 2.
test.each<[string, (string | undefined)[], RegExp]>([
  ['no side', [undefined, ' '], /^Um só tipo vai para todos os lados, também para os de rio/],
  ['every side', ['LA1', 'LN1', 'la1'], /não muda a planilha: .* que o arquivo traz: LA1 e LN1\.$/],
  ['one side', ['LN1', undefined, ''], /traz: LN1\. O escolhido aqui vai para os outros \(2 lados\)/],
])('whoever chooses a type of limit where the file has that of %s is told what it does', (_, types, note) => {
  expect(describeLimitTypes(types.map((boundaryType) => ({ boundaryType })))).toMatch(note);
});

test('whoever has one height of a kind that no file named is asked to check it', () => {
  // All three vertices get the same height, and the change is spread last so that it can override
  // it.
  const tellOf = (change: Partial<SurveyPoint>, format: SurveyFormat = 'LS7') =>
    describeHeights(
      buildTestModel(3).vertices.map((vertex) => ({ ...vertex, h: 700, ...change })),
      format,
    );
  expect(tellOf({})).toMatch(/elipsoidal .* confira/);
  // The question is asked for LS7 lists alone.
  expect(tellOf({}, 'ODS')).toBeUndefined();
  // A separate ellipsoidal height, or the mark that `h` is one, settles the kind, so there is
  // nothing to check.
  expect(tellOf({ ellipsoidalH: 690 })).toBeUndefined();
  expect(tellOf({ isEllipsoidal: true })).toBeUndefined();
  // The sheet leaves it out, and the card names the gap.
  expect(tellOf({ isOrthometric: true })).toBeUndefined();
});
