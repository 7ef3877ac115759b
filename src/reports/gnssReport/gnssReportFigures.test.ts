/*
 * Checks the wording of the remarks under different origins of the vertices. Each case lists
 * phrases that must appear and phrases that must not, because naming a method or a base also has
 * to remove it from the sentence on missing facts.
 */
import { expect, test } from 'vitest';
import type { SurveyPoint } from '../../core/records';
import { buildTestModel } from '../../documents/surveys.testkit';
import { buildTestContext, changeVertices, unmeasured } from '../reports.testkit';
import { listRemarks, summarizeMeasuredVertices } from './gnssReportFigures';

/**
 * Joined in this order, the three pieces form the sentence printed when neither method nor base is
 * known.
 */
const receiver = 'Equipamento/receptor GNSS, ';
const method = 'método (RTK/PPK/estático), ';
const noBase = 'tempo de ocupação e base/estação de referência (vínculo à RBMC/RBMC-IP) NÃO constam';

// In the second case the first vertex has PG6 and the other three PG1, so the codes keep the order
// of first appearance, without sorting or repeats.
test.each<[string, (index: number) => Partial<SurveyPoint>, says: string[], saysNot: string[]]>([
  [
    'a receiver alone',
    () => ({}),
    [receiver + method + noBase],
    ['Base/estação', 'traçados', 'aparecem como'],
  ],
  [
    'the base and each method',
    (i) => ({ base: 'BRAZ', positioningMethod: i === 0 ? 'PG6' : 'PG1' }),
    [
      'informada no arquivo de origem: BRAZ.',
      '(código do SIGEF): PG6, PG1.',
      `${receiver}tempo de ocupação e vínculo da base`,
    ],
    [method, noBase],
  ],
  [
    'vertices off a picture among measured ones',
    (i) => (i === 0 ? { ...unmeasured, source: 'traced' } : {}),
    ['NÃO possuem medição GNSS', 'os campos de precisão aparecem como "—"', 'reproduzem os valores'],
    ['devem reproduzir'],
  ],
  [
    'corners taken with a phone',
    () => ({ ...unmeasured, source: 'walked' }),
    ['obtidos com o GPS de um celular NÃO possuem medição GNSS/RTK'],
    [],
  ],
  [
    'nothing that a receiver measured',
    () => ({ ...unmeasured, source: 'file' }),
    ['devem reproduzir os valores', 'os campos de precisão aparecem como "—"'],
    ['NÃO possuem medição GNSS'],
  ],
])('the remarks on %s', (_name, change, says, saysNot) => {
  const polygon = changeVertices(buildTestModel(4), (_vertex, i) => change(i));
  const { vertices } = buildTestContext({ polygon });
  // Both arguments must come from the same vertices: the counts are read from the figures, the
  // bases and methods from the list.
  const remarks = listRemarks(summarizeMeasuredVertices(vertices), vertices).join('\n');
  for (const text of says) expect(remarks).toContain(text);
  for (const text of saysNot) expect(remarks).not.toContain(text);
});
