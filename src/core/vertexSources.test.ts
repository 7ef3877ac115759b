import { expect, test } from 'vitest';
import type { SurveyPoint } from './records';
import { testPoint } from './testPoint';
import {
  declareVertexSources,
  describeVertexSources,
  formatHeight,
  isHeightKnown,
  titlePlan,
  type VertexSource,
  vertexSourceOf,
} from './vertexSources';

const fixed = { solution: 'Fixo', hrms: 0.01 };
const bare = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };

test.each<[Partial<SurveyPoint>, ReturnType<typeof vertexSourceOf>]>([
  [{ ...fixed, source: 'file' }, 'measured'],
  [{ ...bare, positioningMethod: 'PT1', source: 'file' }, 'measured'],
  [{ ...bare, source: 'traced' }, 'traced'],
  [{ ...bare, source: 'registry' }, 'registry'],
  [bare, 'file'],
])('%o came about as %s', (facts, source) => {
  expect(vertexSourceOf(testPoint(0, 0, facts))).toBe(source);
});

test('the sentence claims a survey only for what was measured', () => {
  const measured = testPoint(0, 0, { ...fixed, source: 'file' });
  const traced = testPoint(0, 0, { ...bare, source: 'traced' });
  expect(describeVertexSources([measured, measured])).toBe('obtidas por levantamento georreferenciado');
  expect(describeVertexSources([traced, traced, measured])).toBe(
    'em parte traçadas sobre imagem de satélite, sem medição em campo; em parte obtidas por levantamento georreferenciado',
  );
});

test('sea level can be measured, but not traced', () => {
  expect(isHeightKnown(testPoint(0, 0, { ...fixed, h: 0 }))).toBe(true);
  expect(isHeightKnown(testPoint(0, 0, { ...bare, h: 0, source: 'traced' }))).toBe(false);
  expect(isHeightKnown(testPoint(0, 0, { ...bare, h: 65.5, source: 'traced' }))).toBe(true);
});

test.each<[VertexSource[], RegExp, RegExp]>([
  [['measured'], /^Declaro que .* levantamento georreferenciado/, /^PLANTA TOPOGRÁFICA/],
  [
    ['file'],
    /foram importadas de arquivo fornecido pelo responsável técnico\. Azimutes/,
    /^PLANTA TOPOGRÁFICA/,
  ],
  [['registry'], /foram copiadas de uma base pública, sem medição em campo/, /^PLANTA DO IMÓVEL$/],
  [['divided'], /foram calculadas na divisão/, /^PLANTA DO IMÓVEL$/],
  [['measured', 'traced'], /^As coordenadas .*em parte traçadas/, /^PLANTA DO IMÓVEL$/],
])('papers on vertices that were %s say so', (sources, declaration, title) => {
  const points = sources.map((source) =>
    testPoint(0, 0, source === 'measured' ? fixed : { ...bare, source }),
  );
  expect(declareVertexSources(points)).toMatch(declaration);
  expect(titlePlan(points)).toMatch(title);
});

test('a height that nobody gave is a dash', () => {
  expect(formatHeight(testPoint(0, 0, { ...bare, h: 0, source: 'file' }))).toBe('—');
  expect(formatHeight(testPoint(0, 0, { ...fixed, h: 0 }))).toBe('0,000');
});
