/*
 * Prints the letter from test facts and checks the text and layout of the finished pages. Some
 * tests look for exact wording, with and without letter options; others vary the amount of text
 * and check that the closing keeps its page and that no text overlaps or leaves the paper. All go
 * through `print`, which runs the builder and reads the PDF back.
 */
import { expect, test } from 'vitest';
import { formatArea, formatDistance } from '../../core/format/format';
import { handwritingLine } from '../../core/format/formatText';
import { findTextFaults, joinPages } from '../../documents/pdf.testkit';
import {
  buildTestModel,
  fullCompanyInfo,
  longPropertyInfo,
  plainCompanyInfo,
  testPropertyInfo,
} from '../../documents/surveys.testkit';
import type { PlanThemeKey } from '../../print/planThemes';
import { blankPropertyInfo, buildTestContext, printReport, type TestReportFacts } from '../reports.testkit';
import { buildRequerimentoDocDefinition } from './requerimento';
import type { RequerimentoOptions } from './requerimentoLetter';

const print = (facts: TestReportFacts = {}, options: RequerimentoOptions = {}, theme: PlanThemeKey = 'B') =>
  printReport(buildRequerimentoDocDefinition(buildTestContext(facts), theme, options));

test('without letter options the request leaves its lines to be filled by hand', async () => {
  const polygon = buildTestModel(13);
  const pages = await print({ polygon });
  const text = joinPages(pages);
  // Eight pieces mean seven blank lines: the number on the cover, the addressee, the public body,
  // the subject, the type of act, the protocol and the process.
  expect(text.split(handwritingLine)).toHaveLength(8);
  expect(text).toContain(
    'Maria Aparecida de Souza, na qualidade de proprietário(a)/requerente do imóvel abaixo identificado',
  );
  expect(text).toContain(
    `O imóvel possui área de ${formatArea(polygon.area)} e perímetro de ${formatDistance(polygon.perimeter)}, no sistema SIRGAS 2000 / UTM fuso 22S,`,
  );
  expect(text).toContain('Goiânia, 05 de março de 2027');
  // The pattern is anchored at the start, so it also proves that the first section opens a new
  // page.
  expect(pages[1]!.text).toMatch(
    /^1 Identificação do Imóvel .* 2 Encerramento e Responsabilidade Técnica Nestes termos, pede deferimento\./,
  );
  expect(pages[1]!.text).toContain(
    'Maria Aparecida de Souza Proprietário(a)/Requerente · CPF/CNPJ: 123.456.789-09',
  );
});

test('each of several owners has a line to sign, on the page that says what for', async () => {
  // The first entry names two people joined by "e" and still counts as one owner; only the
  // semicolon parts them.
  const owners = [
    'Ana Lima e José Lima',
    'Pedro Lima',
    'Rita Lima',
    'Espólio de João Lima',
    'Agro Lima S.A.',
  ];
  // Numbers ending in 00 to 04, one for each owner and in the same order.
  const numbers = owners.map((_, i) => `529.982.247-0${i}`);
  const info = { ...testPropertyInfo, proprietario: owners.join('; '), cpfCnpj: numbers.join('; ') };
  const last = (await print({ info })).at(-1)!;
  expect(last.text).toContain('Encerramento e Responsabilidade Técnica Nestes termos, pede deferimento.');
  expect(last.text.match(/Proprietário\(a\)\/Requerente · CPF\/CNPJ/g)).toHaveLength(5);
  expect(findTextFaults(last)).toEqual([]);
});

test('an ofício forwards the documents', async () => {
  // The spaces around the number test the trimming: the footer below expects 12/2027 between
  // single spaces.
  const options: RequerimentoOptions = {
    docType: 'oficio',
    numeroDocumento: ' 12/2027 ',
    destinatario: 'Oficial do 2º Registro de Imóveis',
    corpoAdicional: 'Seguem duas vias.',
  };
  const text = joinPages(await print({}, options));
  expect(text).toContain('Ao(À) Oficial do 2º Registro de Imóveis');
  expect(text).toContain(
    '"Fazenda Boa Esperança", matrícula 12.345, situado no município de Goiânia/GO, comarca de Goiânia, de Maria Aparecida de Souza, abaixo identificado',
  );
  expect(text).toContain('Seguem duas vias.');
  expect(text).toContain('colocamo-nos à disposição');
  // The left and centre parts of the footer are read as one run of text.
  expect(text).toContain('Velunor Engenharia · Nº 12/2027 OFÍCIO · 05 de março de 2027');
});

test('a date that fills the footer several times over does not hold the document up', async () => {
  // The date is free text and also stands in the footer of each page, so a long one takes room
  // from the content.
  const dataLaudo = 'conforme levantamento iniciado em março e concluído em agosto de 2027, '.repeat(4);
  const pages = await print({ info: { ...testPropertyInfo, dataLaudo } });
  expect(pages.flatMap(findTextFaults)).toEqual([]);
  expect(pages[0]!.text).toContain('Página 1 de');
});

test('what is missing prints as its placeholder', async () => {
  // The empty system is passed on purpose; leaving it out would bring in the test system.
  const text = joinPages(await print({ info: blankPropertyInfo, system: '' }));
  expect(text).toContain('O(a) requerente, na qualidade');
  expect(text).toContain('"Não informado", situado em município não informado.');
  // The unit is followed directly by the comma, so the phrase about the system is gone and not
  // merely empty.
  expect(text).toMatch(/ m, conforme o memorial descritivo/);
  expect(text).toContain('PROPRIETÁRIO/REQUERENTE Não informado');
  expect(text).toContain('______, 05 de março de 2027');
  expect(text).toContain('Responsável técnico não informado Velunor Engenharia');
});

test('the signatures stand on the page that says what they are for, and no page is empty', async () => {
  // Twelve letters, with 0 to 44 added lines, move the end of the letter down the page and over
  // its edge. With 0 the addition is empty and no paragraph is printed.
  for (let lines = 0; lines < 48; lines += 4) {
    const pages = await print({}, { corpoAdicional: 'Linha\n'.repeat(lines) });
    const closing = pages.findIndex(({ text }) => text.includes('Encerramento e Responsabilidade'));
    // The closing must be on the last page, so neither an empty page nor a spilled signature may
    // follow it.
    expect(closing).toBe(pages.length - 1);
    expect(pages[closing]!.text).toContain('Identificação do Imóvel');
    // Header and footer alone are six.
    for (const page of pages) expect(page.items.length).toBeGreaterThan(6);
  }
});

test.each<PlanThemeKey>(['A', 'B', 'C'])(
  'theme %s: with long names no text lies over another or leaves the paper',
  async (theme) => {
    const options = { destinatario: longPropertyInfo.comarca, assunto: longPropertyInfo.tipoServico };
    const nomeEmpresa = `${fullCompanyInfo.nomeEmpresa} — Escritório de Engenharia Rural do Planalto Central, do Vale do Araguaia e da Região dos Lagos`;
    for (const company of [plainCompanyInfo, fullCompanyInfo, { ...fullCompanyInfo, nomeEmpresa }]) {
      // Three companies and two properties make six documents for each theme. Seventy letters W
      // without a space give the layout a wide word with no natural place to break.
      for (const info of [{ ...longPropertyInfo, localLaudo: 'W'.repeat(70) }, testPropertyInfo]) {
        const pages = await print({ info, company }, options, theme);
        expect(pages.flatMap(findTextFaults)).toEqual([]);
      }
    }
  },
);
