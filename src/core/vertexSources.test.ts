/*
 * Checks what documents say about the origin of coordinates and heights. `vertexSourceOf` sorts a
 * point by its facts, and the sentences, the plan's title and the printed heights must agree with
 * that origin. Most cases vary two sets of facts, one of a precise measurement and one without any
 * sign of it, and compare the exact Portuguese wording.
 */
import { expect, test } from 'vitest';
import { buildMemorialModel } from './memorial';
import type { SurveyPoint } from './records';
import { testPoint } from './surveyPoint.testkit';
import {
  declareVertexSources,
  describeVertexSources,
  formatHeight,
  formatSigefHeights,
  isHeightKnown,
  tellSigefHeights,
  titlePlan,
  type VertexSource,
  vertexSourceOf,
} from './vertexSources';

const fixed = { solution: 'Fixo', hrms: 0.01 };
/**
 * Zeros stand for precision that nobody gave, so a point with these facts alone doesn't count as
 * measured.
 */
const bare = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };

// `source: 'file'` doesn't decide by itself: a fixed solution or the method PT1 makes the point
// measured, while PS4 and PA1 leave it as 'file', even with precisions above zero.
test.each<[Partial<SurveyPoint>, ReturnType<typeof vertexSourceOf>]>([
  [{ ...fixed, source: 'file' }, 'measured'],
  [{ ...bare, positioningMethod: 'PT1', source: 'file' }, 'measured'],
  [{ ...bare, positioningMethod: 'PS4', source: 'file' }, 'file'],
  // As SIGEF's spreadsheet has it: a precision for each vertex, however it came about.
  [{ ...bare, positioningMethod: 'PA1', source: 'file', hrms: 0.02, vrms: 0.03 }, 'file'],
  [{ ...bare, source: 'traced' }, 'traced'],
  [{ ...bare, source: 'registry' }, 'registry'],
  [bare, 'file'],
])('%o came about as %s', (facts, source) => {
  expect(vertexSourceOf(testPoint(0, 0, facts))).toBe(source);
});

const measured = testPoint(0, 0, { ...fixed, source: 'file' });
const traced = testPoint(0, 0, { ...bare, source: 'traced' });
const divided = testPoint(0, 0, { ...bare, source: 'divided' });

test.each<[string, SurveyPoint[], string]>([
  ['a survey', [measured, measured], 'obtidas por levantamento georreferenciado'],
  [
    'a file and typed corners',
    [testPoint(0, 0, { ...bare, source: 'typed' }), testPoint(0, 0, bare)],
    'fornecidas pelo responsável técnico',
  ],
  [
    'one corner that was computed',
    [measured, measured, divided],
    'obtidas por levantamento georreferenciado; as do vértice P3, calculadas na divisão de uma área maior',
  ],
  [
    'runs of corners',
    [traced, traced, traced, measured, divided, measured, measured, measured, divided, divided],
    'obtidas por levantamento georreferenciado; as dos vértices P1 a P3, traçadas sobre imagem de satélite, sem medição em campo; as dos vértices P5, P9 e P10, calculadas na divisão de uma área maior',
  ],
])('the sentence says how each vertex of %s came about', (_, points, sentence) => {
  // Names follow the position, so in the last case the traced corners are P1 to P3 and the divided
  // ones P5, P9 and P10. Three in a row are joined as "P1 a P3", two are listed singly.
  const names = points.map((_, i) => `P${i + 1}`);
  expect(describeVertexSources(points, names)).toBe(sentence);
});

test('without names, or with too many of them, the sentence speaks of parts', () => {
  const inParts =
    'em parte obtidas por levantamento georreferenciado e em parte calculadas na divisão de uma área maior';
  expect(describeVertexSources([measured, measured, divided])).toBe(inParts);
  // Even positions are measured and odd ones divided, so no two neighbours share an origin. The 20
  // divided corners can't be shortened to runs, and the sentence falls back to parts although
  // names are given.
  const alternating = Array.from({ length: 41 }, (_, i) => (i % 2 ? divided : measured));
  expect(describeVertexSources(alternating, alternating.map(String))).toBe(inParts);
});

test('sea level can be measured, but not traced', () => {
  expect(isHeightKnown(testPoint(0, 0, { ...fixed, h: 0 }))).toBe(true);
  // `lacksHeight` outweighs a fixed solution.
  expect(isHeightKnown(testPoint(0, 0, { ...fixed, h: 0, lacksHeight: true }))).toBe(false);
  expect(isHeightKnown(testPoint(0, 0, { ...bare, h: 0, source: 'traced' }))).toBe(false);
  // For a traced point only a height other than 0 counts as given.
  expect(isHeightKnown(testPoint(0, 0, { ...bare, h: 65.5, source: 'traced' }))).toBe(true);
});

test.each<[VertexSource[], RegExp, RegExp]>([
  [['measured'], /^Declaro que .* levantamento georreferenciado/, /^PLANTA TOPOGRÁFICA/],
  [['file'], /foram fornecidas pelo responsável técnico\. Azimutes/, /^PLANTA TOPOGRÁFICA/],
  [['registry'], /foram copiadas de uma base pública, sem nova medição em campo/, /^PLANTA DO IMÓVEL$/],
  [['divided'], /foram calculadas na divisão/, /^PLANTA DO IMÓVEL$/],
  [['computed'], /foram calculadas a partir de outras linhas do desenho/, /^PLANTA DO IMÓVEL$/],
  [['measured', 'traced'], /^As coordenadas .* as do vértice P2, traçadas/, /^PLANTA DO IMÓVEL$/],
])('papers on vertices that were %s say so', (sources, declaration, title) => {
  // A measured point gets no `source` here; its fixed solution is enough.
  const points = sources.map((source) =>
    testPoint(0, 0, source === 'measured' ? fixed : { ...bare, source }),
  );
  expect(declareVertexSources(buildMemorialModel(points, []))).toMatch(declaration);
  // One traced vertex among measured ones already costs the plan the word TOPOGRÁFICA.
  expect(titlePlan(points)).toMatch(title);
});

test('heights off a model of the ground are told from measured ones', () => {
  const said = (...points: SurveyPoint[]) => declareVertexSources(buildMemorialModel(points, []));
  const sentence = 'As altitudes dos vértices sem medição provêm de um modelo digital do relevo.';
  const known = { ...measured, h: 700 };
  expect(said(known, known, { ...traced, h: 700 })).toContain(sentence);
  // The same traced vertex without its height of 700, so there is nothing whose origin needs
  // telling.
  expect(said(known, known, traced)).not.toContain(sentence);
});

test('where corners have two heights, SIGEF’s papers repeat those of its sheet and each says which it has', () => {
  const both = { ...measured, h: 335.923, ellipsoidalH: 345.123 };
  const onTerrain = { ...traced, h: 340 };
  // As soon as one point has an ellipsoidal height, the column holds only that kind: 345,123 and
  // not 335,923. The traced point's 340 is of the other kind and becomes a dash.
  expect(formatSigefHeights([both, onTerrain])).toEqual(['345,123', '—']);
  // Here no point has an ellipsoidal height, so `h` is printed: to the millimetre where measured,
  // in whole metres where traced.
  expect(formatSigefHeights([measured, onTerrain].map((point) => ({ ...point, h: 340 })))).toEqual([
    '340,000',
    '340',
  ]);
  // The memorial speaks of orthometric heights for the same points whose SIGEF papers speak of
  // ellipsoidal ones.
  expect(declareVertexSources(buildMemorialModel([both, both, both], []))).toMatch(
    / As altitudes são ortométricas\.$/,
  );
  expect(tellSigefHeights([both, onTerrain])).toBe(' As altitudes são elipsoidais.');
  expect(tellSigefHeights([measured])).toBe('');
});

test('only a plan with a place in the world is called georeferenced', () => {
  // Eastings and northings of the size UTM gives; the 1000 and 5000 below are those of a local
  // grid.
  expect(titlePlan([testPoint(612_000, 7_512_000, fixed)])).toBe('PLANTA TOPOGRÁFICA GEORREFERENCIADA');
  expect(titlePlan([testPoint(1000, 5000, fixed)])).toBe('PLANTA TOPOGRÁFICA');
});

test('a height that nobody gave is a dash', () => {
  expect(formatHeight(testPoint(0, 0, { ...bare, h: 0, source: 'file' }))).toBe('—');
  // The same 0 as above, but from a fixed solution, so it is a real height at sea level.
  expect(formatHeight(testPoint(0, 0, { ...fixed, h: 0 }))).toBe('0,000');
  expect(formatHeight(testPoint(0, 0, { ...fixed, h: 65.54 }), 1)).toBe('65,5');
  // A traced height is rounded to whole metres, so 65.5 prints as 66.
  expect(formatHeight(testPoint(0, 0, { ...bare, h: 65.5, source: 'traced' }))).toBe('66');
});
