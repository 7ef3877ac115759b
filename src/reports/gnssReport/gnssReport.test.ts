/*
 * Tests the GNSS report at two levels: the figures computed from a list of vertices, and the text
 * found on the printed pages. Each case takes a test model, overrides chosen vertices by index
 * with `changeVertices`, and wraps it in a test context. That context is either summarized
 * directly or printed through `print`. The printed pages are mostly joined into one string, so an
 * expected phrase can run from a label into its value or across the cells of a row. The Portuguese
 * wording is matched literally, so rewording the report or its remarks means rewording the
 * expectations here.
 */
import { expect, test } from 'vitest';
import { formatDecimal } from '../../core/format/format';
import type { VertexSource } from '../../core/records';
import { findTextFaults, joinPages } from '../../documents/pdf.testkit';
import {
  buildTestModel,
  fullCompanyInfo,
  longPropertyInfo,
  plainCompanyInfo,
  sigefVertexName,
  testSatelliteDataUrl,
} from '../../documents/surveys.testkit';
import type { PlanThemeKey } from '../../print/planThemes';
import {
  buildTestContext,
  changeVertices,
  printReport,
  type TestReportFacts,
  unmeasured,
} from '../reports.testkit';
import { buildGnssReportDocDefinition } from './gnssReport';
import { summarizeMeasuredVertices } from './gnssReportFigures';

/**
 * Without `as const` the source would widen to `string` and no longer fit a vertex's source type.
 */
const traced = { ...unmeasured, source: 'traced' } as const;

/**
 * Called with no facts, it prints the default context, which some tests use as the contrast to a
 * changed polygon.
 */
const print = (facts: TestReportFacts = {}, theme: PlanThemeKey = 'B') =>
  printReport(buildGnssReportDocDefinition(buildTestContext(facts), theme));

// The limits are inclusive: an HRMS of 0.05 with a PDOP of 5 passes, while 0.051 or 5.01 alone
// calls for attention. A PDOP of 0 counts as no value and raises none. A PDOP by itself is enough
// for a vertex to count as measured, and a base station is measured without entering the
// autonomous count.
test.each([
  ['fixed and precise', { hrms: 0.05, pdop: 5 }, { measured: 1, fixedCount: 1, attention: 0 }],
  ['fixed, spread', { hrms: 0.051 }, { measured: 1, fixedCount: 1, attention: 1 }],
  ['fixed, poor geometry', { pdop: 5.01 }, { measured: 1, fixedCount: 1, attention: 1 }],
  ['float', { solution: 'Float' }, { measured: 1, floatCount: 1, attention: 1 }],
  ['autonomous with PDOP', { ...unmeasured, pdop: 1.8 }, { measured: 1, autonomousCount: 1, attention: 1 }],
  [
    'of an unknown solution',
    { solution: 'Desconhecido', pdop: 0 },
    { measured: 1, autonomousCount: 0, unknownCount: 1, attention: 0 },
  ],
  [
    'the base station',
    { solution: 'Base', pdop: 0 },
    { measured: 1, bases: 1, autonomousCount: 0, attention: 0 },
  ],
  ['drawn on a picture', unmeasured, { measured: 0, attention: 0, pdop: undefined }],
])('a vertex that is %s', (_name, change, figures) => {
  // The change goes to all three vertices but only the first is summarized, so each count comes
  // out as 0 or 1.
  const { vertices } = buildTestContext({ polygon: changeVertices(buildTestModel(3), () => change) });
  expect(summarizeMeasuredVertices(vertices.slice(0, 1))).toMatchObject(figures);
});

test('statistics leave out the vertices without a value', () => {
  // Zero stands for a missing value. The average is (0.01 + 0.03) / 2 = 0.02 with n = 2; counting
  // the zero would give a minimum of 0 and an average of about 0.013.
  const polygon = changeVertices(buildTestModel(3), (_vertex, i) => ({ hrms: [0.01, 0, 0.03][i]! }));
  expect(summarizeMeasuredVertices(buildTestContext({ polygon }).vertices).hrms).toEqual({
    min: 0.01,
    avg: 0.02,
    max: 0.03,
    n: 2,
  });
});

test('every vertex is listed with what its receiver recorded', async () => {
  // Only the vertex at index 7 is traced. Its height of 0 must print as a dash as well, which
  // makes five dashes: solution, PDOP, HRMS, VRMS and height.
  const polygon = changeVertices(buildTestModel(60, { nameOf: sigefVertexName }), (_vertex, i) =>
    i === 7 ? { ...traced, h: 0 } : {},
  );
  const text = joinPages(await print({ polygon, company: fullCompanyInfo }));
  polygon.vertices.forEach(({ pdop, hrms, vrms, h }, i) => {
    // Pins the column order and the decimals, two for PDOP and three for the rest, whatever
    // numbers the model holds.
    const values = [formatDecimal(pdop, 2), ...[hrms, vrms, h].map((value) => formatDecimal(value, 3))];
    expect(text).toContain(
      i === 7
        ? `${sigefVertexName(i)} — — — — — Não medido (manual/import.)`
        : `${sigefVertexName(i)} Fixo ${values.join(' ')} Medido por GNSS`,
    );
  });
  // 60 vertices less the traced one leave 59, all with a fixed solution. As some were measured, no
  // callout may appear.
  expect(text).toContain('60 · 59 medidos por GNSS');
  expect(text).toContain('SOLUÇÃO (FIXO/FLOAT/AUTÔNOMO) 59 / 0 / 0');
  expect(text).not.toContain('SEM MEDIÇÃO');
});

test('a vertex that a total station measured is not called unmeasured', async () => {
  // One traced vertex, one with a method code but no known solution, and two left as fixed: three
  // different states that the table and the counts must keep apart.
  const polygon = changeVertices(buildTestModel(4), (_vertex, i) =>
    i === 0 ? traced : i === 1 ? { solution: 'Desconhecido', positioningMethod: 'PT1' } : {},
  );
  const text = joinPages(await print({ polygon }));
  expect(text).toContain('NÃO MEDIDOS (MANUAL/IMPORT.) 1 · 1 medido sem dados GNSS');
  expect(text).toMatch(/P1 — .* Não medido \(manual\/import\.\) P2 — .* Medido, sem dados GNSS P3 Fixo/);

  // The method code alone decides here: the vertices keep the model's fixed solution, yet all four
  // must count as measured by other means.
  const whole = changeVertices(buildTestModel(4), () => ({ positioningMethod: 'PT1' }));
  const ofWhole = joinPages(await print({ polygon: whole }));
  expect(ofWhole).toContain('por outro método, como estação total');
  expect(ofWhole).not.toContain('origem manual ou importada (');
});

test('a list without quality columns is neither called measured nor denied to be', async () => {
  // All four vertices count as untold, so the report must withhold a number; printing 0 would deny
  // a measurement that may have taken place.
  const list = changeVertices(buildTestModel(4), () => unmeasured);
  const text = joinPages(await print({ polygon: list }));
  expect(text).toContain('SEM DADOS GNSS/RTK As coordenadas deste polígono não acompanham dados');
  expect(text).toMatch(/VÉRTICES MEDIDOS \(GNSS\) Não informado .*P1 — .* Sem dados GNSS/);
  expect(text).not.toMatch(/SEM MEDIÇÃO|Não medido|NÃO possuem medição/);
  // With two of four vertices measured, the number is printed together with how many remain
  // untold.
  const partly = changeVertices(buildTestModel(4), (_, i) => (i < 2 ? unmeasured : {}));
  expect(joinPages(await print({ polygon: partly }))).toContain('(GNSS) 2 · 2 sem informação');
});

test('a survey without measured vertices says so first', async () => {
  // No vertex is measured, so the solutions and the attention count show a dash instead of zeros.
  // The local system has no UTM zone, which gives the last expectation its "not informed".
  const polygon = changeVertices(buildTestModel(4), () => traced);
  const text = joinPages(await print({ polygon, system: 'Local' }));
  expect(text).toContain('SEM MEDIÇÃO GNSS/RTK Nenhum vértice');
  expect(text).toContain('SOLUÇÃO (FIXO/FLOAT/AUTÔNOMO) —');
  expect(text).toContain('VÉRTICES EM ATENÇÃO —');
  expect(text).toContain('devem reproduzir os valores');
  expect(text).toContain('FUSO / MC Não informado');
});

test.each<[VertexSource, string]>([
  ['walked', 'foram obtidas com o GPS de um celular'],
  ['divided', 'foram calculadas na divisão de uma área maior'],
])('corners that are %s are said to be no others', async (source, origin) => {
  // The source selects the phrase in the callout that is used only when every vertex is known to
  // be unmeasured.
  const polygon = changeVertices(buildTestModel(4), () => ({ ...unmeasured, source }));
  expect(joinPages(await print({ polygon }))).toContain(`dados GNSS/RTK medidos: as coordenadas ${origin}`);
});

test('a base that the file names is not denied', async () => {
  const base = 'RBMC-GOJA';
  // Two of the four vertices name the same base. The full stop right after the name shows that it
  // is listed once.
  const known = joinPages(
    await print({ polygon: changeVertices(buildTestModel(4), (_, i) => (i < 2 ? { base } : {})) }),
  );
  expect(known).toContain('informada no arquivo de origem: RBMC-GOJA.');
  expect(known).not.toContain('e base/estação de referência');
  expect(joinPages(await print())).toContain('e base/estação de referência');
});

test('neither the methods nor the measurements that the file brings are denied', async () => {
  // The codes run PG1, PG1, PG6, PG6 and must be listed once each, in order of first appearance.
  const polygon = changeVertices(buildTestModel(4), (_, i) => ({ positioningMethod: i < 2 ? 'PG1' : 'PG6' }));
  const text = joinPages(await print({ polygon }));
  expect(text).toContain('(código do SIGEF): PG1, PG6.');
  expect(text).not.toMatch(/método \(RTK|NÃO possuem medição GNSS/);
  // The opposite case: two traced vertices and no method codes bring back both the missing method
  // and the denial.
  const partly = changeVertices(buildTestModel(4), (_, i) => (i < 2 ? traced : {}));
  expect(joinPages(await print({ polygon: partly }))).toMatch(/método \(RTK.*NÃO possuem medição GNSS/);
});

test('the running header begins on the second page and yields to a letterhead', async () => {
  const polygon = buildTestModel(40);
  const header = 'Velunor Engenharia RELATÓRIO GNSS/RTK';
  const pages = await print({ polygon });
  // The expected list is built from the actual number of pages, so only the first page is special
  // and the page count may change freely.
  expect(pages.map(({ text }) => text.includes(header))).toEqual([false, ...pages.slice(1).map(() => true)]);
  const company = { ...plainCompanyInfo, timbreA4DataUrl: testSatelliteDataUrl };
  expect(joinPages(await print({ polygon, company }))).not.toContain(header);
  // No document can print this one: the page has neither it nor an empty head.
  const unprintable = { ...plainCompanyInfo, timbreA4DataUrl: 'data:image/webp;base64,AAAA' };
  expect(joinPages(await print({ polygon, company: unprintable }))).toContain(header);
});

test.each<[PlanThemeKey, number]>([
  ['A', 4],
  ['B', 13],
  ['C', 60],
])('theme %s: with long names no text lies over another or leaves the paper', async (theme, count) => {
  // Forty letters without a space form one word that can't wrap by itself, the hardest case for a
  // narrow column.
  const polygon = buildTestModel(count, { nameOf: (i) => `Marco do córrego ${i}${'W'.repeat(40)}` });
  for (const company of [plainCompanyInfo, fullCompanyInfo]) {
    const pages = await print({ polygon, info: longPropertyInfo, company }, theme);
    expect(pages.flatMap(findTextFaults)).toEqual([]);
  }
});
