/*
 * Checks what the perimeter sheet gets from a survey: the rows, the list of gaps and the state of
 * readiness. The cases describe vertices by how they differ from measured ones. `describeSurvey`
 * turns those differences into a closed perimeter and a context, which goes to the functions under
 * test together with `answers`. Cases that need another choice spread `answers` into a new object,
 * so no case affects the next.
 */
import { expect, test } from 'vitest';
import { buildMemorialModel } from '../../core/memorial/memorialModel';
import { emptySigefData, type SurveyPoint } from '../../core/records';
import { buildTestVertices, sigefVertexName } from '../../documents/surveys.testkit';
import { buildTestContext, unmeasured } from '../reports.testkit';
import { checkSigefOdsRequirements, describeSigefState } from './sigefRequirements';
import { describeSigefRows, listSigefGaps } from './sigefRows';

/**
 * These choices leave nothing open for a measured survey, so a gap that a case reports comes from
 * its own vertices, sides or override.
 */
const answers = { ...emptySigefData, cns: '06.386-4', tipoLimite: 'LA1', metodoPosicionamento: 'PG6' };

/** Of vertices that differ from measured ones as told. */
function describeSurvey(changes: Partial<SurveyPoint>[], neighbours = changes.map(() => 'Ana Lima')) {
  // There are as many vertices as changes, and the names have the form that SIGEF accepts. A case
  // about codes has to set `name` itself.
  const vertices = buildTestVertices(changes.length, { nameOf: sigefVertexName });
  // The changes are spread last, so they win over both the built vertex and the height of 700. `{
  // h: 0 }` therefore gives a vertex at 0 m, and `{}` a fully measured one.
  const polygon = buildMemorialModel(
    vertices.map((vertex, i) => ({ ...vertex, h: 700, ...changes[i] })),
    neighbours,
    true,
  );
  return buildTestContext({ polygon });
}

// The second column is the method when PG6 is chosen for all, the third when PB1 is. A vertex with
// its own PT1 keeps it under both. A traced one refuses PG6 and falls back to PS4, but takes PB1.
// A computed one has no code to fall back to, so PG6 leaves it empty.
test.each<[Partial<SurveyPoint>, method: string, otherwise: string]>([
  [{}, 'PG6', 'PB1'],
  [{ positioningMethod: 'PT1' }, 'PT1', 'PT1'],
  [{ ...unmeasured, source: 'file' }, 'PG6', 'PB1'],
  [{ ...unmeasured, source: 'typed' }, 'PG6', 'PB1'],
  [{ ...unmeasured, source: 'traced' }, 'PS4', 'PB1'],
  [{ ...unmeasured, source: 'divided' }, 'PA2', 'PB1'],
  [{ ...unmeasured, source: 'computed' }, '', 'PB1'],
  [{ ...unmeasured, source: 'registry' }, '', 'PB1'],
  [{ ...unmeasured, source: 'walked' }, '', 'PB1'],
])('a vertex of %o is declared as measured only if it was', (vertex, method, otherwise) => {
  // Three equal vertices, because fewer would be an issue of their own and the readiness check
  // below would fail for that reason.
  const context = describeSurvey([vertex, vertex, vertex]);
  const methodsWith = (metodoPosicionamento: string) =>
    describeSigefRows(context, { ...answers, metodoPosicionamento }).map(({ metodo }) => metodo);
  expect(methodsWith('PG6')).toEqual([method, method, method]);
  expect(methodsWith('PB1')).toEqual([otherwise, otherwise, otherwise]);
  // Nothing has to be chosen where no choice would show.
  const unchosen = { ...answers, metodoPosicionamento: '' };
  // With no choice made, only vertices that would have taken PG6 hold the sheet back. A computed
  // vertex is left without any method and the sheet is ready all the same.
  expect(checkSigefOdsRequirements(context, unchosen).pronto).toBe(method !== 'PG6');
});

// The four texts are the method of the first vertex when nothing, PG1, PG6 and PG9 are chosen.
// Words that settle the method, such as "Estático", give PG1 whatever is chosen. "RTK" settles
// less: it lets PG6 through and turns PG1 and PG9 into an empty cell.
test.each<[Partial<SurveyPoint>, unchosen: string, asPG1: string, asPG6: string, asPG9: string]>([
  [{ methodWord: 'Estático' }, 'PG1', 'PG1', 'PG1', 'PG1'],
  [{ methodWord: 'Rápido-estático' }, 'PG2', 'PG2', 'PG2', 'PG2'],
  [{ solution: 'PPP' }, 'PG9', 'PG9', 'PG9', 'PG9'],
  [{ methodWord: 'RTK' }, '', '', 'PG6', ''],
  [{ methodWord: 'Estação Total' }, '', '', '', ''],
  [{ methodWord: 'GNSS' }, '', 'PG1', 'PG6', 'PG9'],
  [{ solution: 'Base' }, '', '', '', 'PG9'],
  [{ solution: 'Base', methodWord: 'Estático' }, 'PG1', 'PG1', 'PG1', 'PG1'],
])('the method chosen for all goes to a vertex of %o only if it can be true', (vertex, ...expected) => {
  const context = describeSurvey([vertex, {}, {}]);
  // These choices must stay in the order of the table's columns, since the results are compared by
  // position.
  const methods = ['', 'PG1', 'PG6', 'PG9'].map(
    (metodoPosicionamento) => describeSigefRows(context, { ...answers, metodoPosicionamento })[0]!.metodo,
  );
  expect(methods).toEqual(expected);
  // What stays open after a choice is named, and keeps nobody from the sheet.
  expect(checkSigefOdsRequirements(context, answers).pronto).toBe(true);
});

// The last column is the expected value in metres, where `undefined` stands for an empty cell.
test.each<[string, Partial<SurveyPoint>, number | undefined]>([
  ['its own', { sigmaE: 0.012, hrms: 0.02 }, 0.012],
  ['none, which the file writes as 0', { sigmaE: 0, hrms: 0.02 }, 0.02],
  ['none, and no other precision', { hrms: 0 }, undefined],
])('where the easting has %s, SIGEF gets the precision that is known', (_, vertex, value) => {
  const [row] = describeSigefRows(describeSurvey([vertex, {}, {}]), answers);
  expect(row!.sigmaLong).toEqual(value === undefined ? '' : { value, decimals: 4 });
});

/**
 * One point with both heights, 6.2 m apart, so a result shows which of the two was taken.
 */
const known = { h: 700, ellipsoidalH: 693.8 };
const traced = { ...unmeasured, source: 'traced' } as const;

// A height of 0 counts as a height unless `lacksHeight` is set. Once some vertex has an
// ellipsoidal height, a plain `h` beside it is no longer taken for one: the 700 of the third
// vertex in the second case is left out.
test.each<[string, Partial<SurveyPoint>[], heights: (number | undefined)[]]>([
  ['one height', [{}, { h: 0 }, { h: 0, lacksHeight: true }], [700, 0, undefined]],
  ['two heights, one of them missing', [known, known, { h: 700 }], [693.8, 693.8, undefined]],
  [
    'only ellipsoidal ones for some',
    [{ h: 0, lacksHeight: true, ellipsoidalH: 693.8 }, known, known],
    [693.8, 693.8, 693.8],
  ],
  [
    'only heights above the sea',
    [{ isOrthometric: true }, { isOrthometric: true }, {}],
    [undefined, undefined, 700],
  ],
  ['corners on a terrain model', [{}, {}, traced], [700, 700, undefined]],
])('of a survey with %s SIGEF gets those above the ellipsoid', (_, vertices, heights) => {
  const rows = describeSigefRows(describeSurvey(vertices), answers);
  expect(rows.map(({ h }) => (typeof h === 'string' ? undefined : h.value))).toEqual(heights);
  // What is not there is not precise to a centimetre either.
  expect(rows.map(({ sigmaH }) => sigmaH !== '')).toEqual(heights.map((height) => height !== undefined));
});

// The last column holds the full texts in the order they are listed, so moving a gap within the
// list breaks these cases. A vertex without a height is not counted again for the precision of
// that height, which is why the third case has 2 and 1, not 2 and 3.
test.each<[string, Partial<SurveyPoint>[], string[]]>([
  ['a whole one', [{}, {}, {}], []],
  [
    'a list without quality',
    [1, 2, 3].map((number) => ({ ...unmeasured, name: `P${number}` })),
    [
      'Código do INCRA, como ABCD-M-0001: todos os vértices',
      'Precisão horizontal: todos os vértices',
      'Precisão da altitude: todos os vértices',
    ],
  ],
  [
    'two vertices without a height, one without its precision',
    [{ h: 0, lacksHeight: true }, { h: 0, lacksHeight: true }, { vrms: 0 }],
    ['Altitude: 2 vértices', 'Precisão da altitude: 1 vértice'],
  ],
  ['orthometric heights', [known, known, {}], ['Altitude elipsoidal (só há a ortométrica): 1 vértice']],
  [
    'a parcel of a registry',
    [1, 2, 3].map(() => ({ ...unmeasured, source: 'registry' as const, h: 0 })),
    [
      'Precisão horizontal: todos os vértices',
      'Altitude: todos os vértices',
      'Método de posicionamento: todos os vértices',
    ],
  ],
  [
    'vertices measured to 3 m, and without a fixed solution',
    [{ hrms: 3.04 }, { solution: 'Float' }, {}],
    [expect.stringMatching(/^2 vértice\(s\) acima de 0,50 m ou sem solução Fixo: .*rever antes do SIGEF$/)],
  ],
])('what SIGEF misses in the sheet of %s is named', (_, vertices, gaps) => {
  expect(listSigefGaps(describeSurvey(vertices), answers)).toEqual(gaps);
});

test('no sheet of sides that cross is ready', () => {
  const [a, b, c, d] = buildTestVertices(4, { nameOf: sigefVertexName });
  // Taking the middle two corners in the wrong order makes two sides run along the diagonals,
  // which cross.
  const polygon = buildMemorialModel([a!, c!, b!, d!], Array(4).fill('Ana Lima'), true);
  const context = buildTestContext({ polygon });
  expect(listSigefGaps(context, answers)).toEqual([expect.stringContaining('O perímetro se cruza')]);
  // The two answers are separate: the sheet can be made although its perimeter is not sound.
  expect(describeSigefState(context, answers)).toMatchObject({ isSheetReady: true, isPerimeterSound: false });
});

test('sides without a neighbour are named, and rivers that one choice makes fences', () => {
  const gapsOf = (neighbours: string[], tipoLimite = 'LA1') =>
    listSigefGaps(describeSurvey([{}, {}, {}], neighbours), { ...answers, tipoLimite });
  // A neighbour of blanks counts as none, hence two sides and not one.
  expect(gapsOf(['Ana Lima', '', ' '])).toEqual(['Confrontante: 2 lados']);
  // The second name begins like a river but is not a watercourse. Under LA1 only the first side is
  // named, as the second is no watercourse; under LN1 only the third is, as the second still
  // begins with a river's name.
  const river = ['Rio Acará', 'Rio Claro Energia S.A.', 'Ana Lima'];
  expect(gapsOf(river)).toEqual(['Tipo de limite próprio de rio, no lugar de LA1: 1 lado']);
  expect(gapsOf(river, 'LN1')).toEqual(['Tipo de limite próprio, no lugar de LN1 (curso d’água): 1 lado']);
});

test('a system without a zone leaves the sheet without its meridian', () => {
  // Joined into one text, because other gaps may be listed too and only the meridian matters here.
  const gapsIn = (system: string) => listSigefGaps(buildTestContext({ system }), answers).join();
  expect(gapsIn('SIRGAS 2000')).toContain('Meridiano central e hemisfério');
  expect(gapsIn('SIRGAS 2000 / UTM zone 22S')).not.toContain('Meridiano');
});
