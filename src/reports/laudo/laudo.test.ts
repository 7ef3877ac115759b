/*
 * Prints the report to a real PDF and reads the text back, so most expectations are on what a
 * reader sees and not on the document definition. Each test starts from a generated model, changes
 * the vertices or the property facts that matter to it, and checks the wording that must appear,
 * often together with the wording that must not. The choice of the closing paragraph is also
 * tested directly, without printing. The last test looks at the layout instead of the words.
 */
import { expect, test } from 'vitest';
import { formatDecimal, formatDistance } from '../../core/format/format';
import type { GnssQualitySummary } from '../../core/memorial/documentContext';
import { findTextFaults, joinPages } from '../../documents/pdf.testkit';
import {
  buildTestModel,
  fullCompanyInfo,
  longPropertyInfo,
  plainCompanyInfo,
  sigefVertexName,
  testPropertyInfo,
} from '../../documents/surveys.testkit';
import type { PlanThemeKey } from '../../print/planThemes';
import {
  blankPropertyInfo,
  buildTestContext,
  changeVertices,
  dropBlanks,
  printReport,
  type TestReportFacts,
  unmeasured,
} from '../reports.testkit';
import { buildLaudoDocDefinition } from './laudo';
import { buildLaudoConsiderationsText } from './laudoGnss';

/**
 * Facts that a test leaves out come from buildTestContext; only the layout test changes the theme.
 */
const print = (facts: TestReportFacts = {}, theme: PlanThemeKey = 'B') =>
  printReport(buildLaudoDocDefinition(buildTestContext(facts), theme));

test('a measured survey is described with the figures of the model', async () => {
  const polygon = buildTestModel(60);
  const text = joinPages(await print({ polygon, company: fullCompanyInfo }));
  // The expected area is derived from the model: 10 000 m² make one hectare.
  const area = `${formatDecimal(polygon.area / 10_000, 4)} ha (${formatDecimal(polygon.area, 2)} m²)`;
  // Blanks are dropped on both sides, so that the match does not hang on where the long sentence
  // wraps.
  expect(dropBlanks(text)).toContain(
    dropBlanks(
      `o levantamento georreferenciado do perímetro do imóvel denominado "Fazenda Boa Esperança", situado no município de Goiânia/GO, matrícula 12.345, com área de ${area} e perímetro de ${formatDistance(polygon.perimeter)}, delimitado por 60 vértices.`,
    ),
  );
  expect(text).toContain('SIRGAS 2000 / UTM fuso 22S (datum SIRGAS 2000), projeção UTM, fuso 22S');
  // The hyphen in this string is the non-breaking one that the report prints; an ordinary hyphen
  // would not match.
  expect(text).toContain('encerra‑se o presente laudo');
  // Minimum, mean and maximum are worked out afresh from the vertices, which checks the summary
  // and the order of the table's columns at once.
  const hrms = polygon.vertices.map((vertex) => vertex.hrms);
  const mean = hrms.reduce((sum, value) => sum + value, 0) / hrms.length;
  expect(text).toContain(
    `HRMS (m) ${[Math.min(...hrms), mean, Math.max(...hrms)].map((value) => formatDecimal(value, 3)).join(' ')}`,
  );
  expect(text).toContain('Goiânia, 05 de março de 2027');
  expect(text).toContain('Nenhum vértice apresentou indicadores');
});

test('a survey without measured vertices claims no precision', async () => {
  const polygon = changeVertices(buildTestModel(4), () => unmeasured);
  // A geographic system has no UTM zone, so the sentence on scale factor and convergence has to be
  // gone while the projection row still names the system.
  const text = joinPages(await print({ polygon, info: blankPropertyInfo, system: 'Geográfica' }));
  expect(text).toContain('tem por objeto o levantamento do perímetro do imóvel denominado "—"');
  expect(text).toContain('As coordenadas analisadas não acompanham metadados');
  expect(text).toContain('não é possível emitir juízo sobre a precisão');
  expect(text).not.toContain('Qualidade posicional:');
  expect(text).toContain('PROJEÇÃO / FUSO Geográfica (lat/long)');
  expect(text).not.toContain('fator de escala (k) e a convergência');
  expect(text).toContain('Responsável técnico não informado');
});

test('a total station’s own grid is said to have no reference system', async () => {
  const text = joinPages(await print({ system: '' }));
  expect(text).toContain('O sistema de referência das coordenadas não foi informado.');
  // The first two patterns would show a missing mark slipped into a sentence; the last word
  // belongs to the sentence on reductions, which needs a UTM zone.
  expect(text).not.toMatch(/sistema —|de referência —|respectivamente/);
});

test('ground that was traced is sent to no processing report', async () => {
  const polygon = changeVertices(buildTestModel(4), () => ({ ...unmeasured, source: 'traced' }));
  const text = joinPages(await print({ polygon }));
  expect(text).toContain('é necessário levantar o perímetro em campo');
  // The word could come from two places, the closing paragraph and the clause in section 2, and
  // traced ground must silence both.
  expect(text).not.toMatch(/processamento/);
});

test('corners that were only computed are told apart from the measured ones, a total station’s among them', async () => {
  // Index 2 is the corner computed by division, index 4 the one from the total station; the other
  // four keep their GNSS data.
  const polygon = changeVertices(buildTestModel(6), (_vertex, i) =>
    i === 2
      ? { ...unmeasured, source: 'divided' }
      : i === 4
        ? { solution: 'Desconhecido', positioningMethod: 'PT1' }
        : {},
  );
  const text = joinPages(await print({ polygon }));
  // Only P3 is told apart as computed. The total station's corner is surveyed too, so it is not
  // named here, yet both lack GNSS data: 6 less 2 gives the 4 below.
  expect(text).toContain(
    'levantamento georreferenciado; as do vértice P3, calculadas na divisão de uma área maior. Estão expressas',
  );
  expect(text).toContain('(GNSS) acompanham 4 dos 6 vértices.');
  expect(text).toContain('Autônomo: 0 · Sem dados GNSS: 2');
});

test('a base station on a corner is counted among the vertices, apart from the judged ones', async () => {
  const polygon = changeVertices(buildTestModel(5), (_vertex, i) => (i === 0 ? { solution: 'Base' } : {}));
  const text = joinPages(await print({ polygon }));
  expect(text).toContain('delimitado por 5 vértices');
  // The base counts towards the 5 vertices of the perimeter but not towards the 4 analysed ones.
  expect(text).toMatch(/Vértices analisados: 4 .* Base, não analisada: 1/);
});

test('points to look at are listed, and the usual solution is named', async () => {
  // Three float against three fixed is a tie on purpose, and the fixed solution has to win it. The
  // height of 0 must not count as a missing one.
  const polygon = changeVertices(buildTestModel(6), (_vertex, i) =>
    i < 3 ? { solution: 'Float', hrms: 0.06, h: 0 } : {},
  );
  const text = joinPages(await print({ polygon }));
  expect(text).toContain('soluções do tipo Fixo');
  // "Indicador" opens the table right after the counts, which proves that no further count, such
  // as "Sem altitude", was added.
  expect(text).toContain('Fixo: 3 · Float: 3 · Autônomo: 0 Indicador');
  expect(text).toContain('PT001 Solução Float · HRMS 6,0 cm PT002');
  expect(text).toContain('Qualidade posicional: Requer atenção');
});

test.each<[GnssQualitySummary['status'], RegExp]>([
  ['excellent', /faixas usualmente aceitas/],
  ['good', /faixas usualmente aceitas/],
  ['attention', /recomendam verificação/],
  ['critical', /revisão do levantamento/],
])('the considerations follow the status %s', (status, text) => {
  // These objects hold just the two fields, which is enough: an undefined unknownCount is not
  // above 0, so alertPoints is never read. Without data each status gives the same text.
  expect(buildLaudoConsiderationsText({ hasGnssData: true, status } as GnssQualitySummary)).toMatch(text);
  expect(buildLaudoConsiderationsText({ hasGnssData: false, status } as GnssQualitySummary)).toMatch(
    /não apresenta metadados/,
  );
});

test('no solution that the file keeps to itself is called a bad one', async () => {
  const textOf = async (hrms: number) => {
    // The solution is unknown and the PDOP is 0, so only the HRMS can raise an alert.
    const certified = { solution: 'Desconhecido', pdop: 0, hrms, positioningMethod: 'PG1' };
    return joinPages(await print({ polygon: changeVertices(buildTestModel(4), () => certified) }));
  };
  const precise = await textOf(0.012);
  // The lookahead makes sure that the paragraph blaming non-fixed solutions does not follow. At
  // 0.3 m the same vertices do raise alerts, and the status picks the paragraph again.
  expect(precise).toMatch(/não informa o tipo de solução GNSS(?!.*soluções não fixas)/);
  expect(precise).toContain('Qualidade posicional: Excelente');
  expect(await textOf(0.3)).toContain('recomendam verificação');
});

test.each<[PlanThemeKey, number]>([
  ['A', 4],
  ['B', 13],
  ['C', 300],
])('theme %s: with long names no text lies over another or leaves the paper', async (theme, count) => {
  const polygon = changeVertices(buildTestModel(count, { nameOf: sigefVertexName }), () => ({
    solution: 'Float',
  }));
  // Unbroken runs of 120 digits and 70 wide letters offer no blank to wrap at, the hardest case
  // for a column or a line.
  const info = { ...longPropertyInfo, matricula: '1'.repeat(120), localLaudo: 'W'.repeat(70) };
  for (const company of [plainCompanyInfo, fullCompanyInfo]) {
    const pages = await print({ polygon, info, company }, theme);
    expect(pages.flatMap(findTextFaults)).toEqual([]);
    // The closing block is unbreakable, so the declaration and the ART number must both stand on
    // the last page, however many vertices come before.
    expect(pages.at(-1)!.text).toContain('Não constitui certificação do INCRA');
    expect(pages.at(-1)!.text).toContain(testPropertyInfo.art);
  }
});
