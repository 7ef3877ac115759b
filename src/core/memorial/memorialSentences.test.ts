/*
 * Runs points of one origin each, and one mixed pair, through buildMemorialModel and checks the
 * words that declareVertexSources puts above the signature.
 */
import { expect, test } from 'vitest';
import type { VertexSource } from '../records';
import { testPoint } from '../survey/surveyPoint.testkit';
import { buildMemorialModel } from './memorialModel';
import { declareVertexSources } from './memorialSentences';

const fixed = { solution: 'Fixo', hrms: 0.01 };
/**
 * Zeros mean that the source gave no precision, so the row's own source decides the wording.
 */
const bare = { solution: 'Autônomo', pdop: 0, hrms: 0, vrms: 0 };

test.each<[VertexSource[], RegExp]>([
  [['measured'], /^Declaro que .* levantamento georreferenciado/],
  [['file'], /foram fornecidas pelo responsável técnico\. Azimutes/],
  [['registry'], /foram copiadas de uma base pública, sem nova medição em campo/],
  [['divided'], /foram calculadas na divisão/],
  [['computed'], /foram calculadas a partir de outras linhas do desenho/],
  [['measured', 'traced'], /^As coordenadas .* as do vértice P2, traçadas/],
])('a memorial on vertices that were %s say so', (sources, declaration) => {
  // All points share one position, because the wording turns on sources and not on geometry.
  const points = sources.map((source) =>
    testPoint(0, 0, source === 'measured' ? fixed : { ...bare, source }),
  );
  expect(declareVertexSources(buildMemorialModel(points, []))).toMatch(declaration);
});
