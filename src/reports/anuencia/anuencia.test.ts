/*
 * Prints the consent form through the report builder and checks the text of its pages. Most cases
 * build a polygon with one neighbour per side, print it, and compare the pages with the groups
 * that groupConfrontantes makes from the same polygon, so the expected cards follow from the data.
 * Some cases test grouping, the watercourse rule or fitsOnPage directly. Where a printed line may
 * wrap, blanks are dropped on both sides before comparing.
 */
import { expect, test } from 'vitest';
import { formatDistance, formatSegmentLine } from '../../core/format/format';
import { buildMemorialModel } from '../../core/memorial/memorialModel';
import { findTextFaults, joinPages } from '../../documents/pdf.testkit';
import {
  buildTestModel,
  buildTestVertices,
  fullCompanyInfo,
  longPropertyInfo,
  plainCompanyInfo,
  sigefVertexName,
  testStampDataUrl,
} from '../../documents/surveys.testkit';
import type { PlanThemeKey } from '../../print/planThemes';
import { groupConfrontantes, isWatercourse } from '../confrontanteGroups';
import {
  buildTestContext,
  changeVertices,
  dropBlanks,
  printReport,
  type TestReportFacts,
  unmeasured,
} from '../reports.testkit';
import { buildAnuenciaDocDefinition } from './anuencia';
import { fitsOnPage } from './anuenciaCards';

const print = (facts: TestReportFacts = {}, theme: PlanThemeKey = 'B') =>
  printReport(buildAnuenciaDocDefinition(buildTestContext(facts), theme));

/**
 * One vertex is made per neighbour, so side i belongs to neighbours[i]; the tests rely on that
 * order when they slice or index the segments.
 */
const buildPolygon = (neighbours: string[], nameOf = sigefVertexName) =>
  buildMemorialModel(buildTestVertices(neighbours.length, { nameOf }), neighbours, true);

test('a neighbour signs once for all shared sides, and no two blank ones are taken for one', () => {
  const { segments } = buildTestContext({
    polygon: buildPolygon(['Fazenda São José', '', 'FAZENDA  SÃO JOSÉ '.normalize('NFD'), ' ', 'Rio']),
  });
  // Sides 0 and 2 merge although letter case, blanks and Unicode form differ, and the group keeps
  // the spelling met first. The blank names of sides 1 and 3 stay two groups, since they may be
  // two different people.
  const groups = groupConfrontantes(segments);
  expect(groups.map(({ nome, informado, segmentos }) => [nome, informado, segmentos.length])).toEqual([
    ['Fazenda São José', true, 2],
    ['Confrontante não informado', false, 1],
    ['Confrontante não informado', false, 1],
    ['Rio', true, 1],
  ]);
  expect(groups[0]!.extensao).toBeCloseTo(segments[0]!.distance + segments[2]!.distance, 9);
});

test('each card lists the shared sides and stays on one page', async () => {
  // Sides 0 to 58 cycle through twelve names and side 59 is blank, which gives twelve named cards
  // and one unnamed, 13 in all.
  const polygon = buildPolygon(Array.from({ length: 60 }, (_, i) => (i === 59 ? '' : `Vizinho ${i % 12}`)));
  const pages = await print({ polygon, company: fullCompanyInfo });
  const groups = groupConfrontantes(buildTestContext({ polygon }).segments);
  expect(joinPages(pages)).toContain(
    '13 quadro(s) de anuência · 12 confrontante(s) informado(s) · 1 trecho(s) sem confrontante informado',
  );
  const texts = pages.map(({ text }) => dropBlanks(text));
  groups.forEach(({ nome, informado, extensao, segmentos }, i) => {
    // An unnamed card prints forty underscores behind the placeholder name; they must match those
    // in buildCardBody.
    const toFillIn = informado ? '' : '_'.repeat(40);
    const head = dropBlanks(
      `CONFRONTANTE ${String(i + 1).padStart(2, '0')} Extensão total: ${formatDistance(extensao)} · ${segmentos.length} trecho(s) Nome do confrontante: ${nome} ${toFillIn} Trecho(s) de divisa:`,
    );
    // If no page holds the head, the text falls back to an empty string and the checks on the card
    // below fail.
    const page = texts.find((text) => text.includes(head)) ?? '';
    // Cutting at the date caption, the last text of a card, keeps sides of a later card on the
    // same page from passing for this one's. The signature caption comes before it and so survives
    // the cut.
    const [card] = page.slice(page.indexOf(head)).split('Datadaassinatura');
    for (const side of segmentos) expect(card).toContain(dropBlanks(formatSegmentLine(side)));
    expect(card).toContain('Assinaturado(a)confrontante');
  });
});

test('the card of a neighbour around the whole property goes on over the pages', async () => {
  // Two hundred sides exceed what fitsOnPage accepts, so the card is allowed to break and its head
  // repeats.
  const polygon = buildPolygon(Array(200).fill('União'));
  const pages = await print({ polygon });
  const text = joinPages(pages);
  for (const side of buildTestContext({ polygon }).segments) expect(text).toContain(formatSegmentLine(side));
  expect(pages.flatMap(findTextFaults)).toEqual([]);
});

/** With such names two sides fill a line but for the mark behind them. */
const fillingName = (i: number) => `ABCDEFG${i}`;

/**
 * About 740 characters, so the name itself takes several lines and the share of the name in the
 * counted height is tested too.
 */
const manyOwners = `União e ${'Espólio de Antônio Albuquerque e Vasconcelos, '.repeat(16)}`;

test.each([
  [1, sigefVertexName, 'União'],
  [2, sigefVertexName, 'União'],
  [1, fillingName, 'União'],
  [2, fillingName, 'União'],
  [2, fillingName, manyOwners],
])('the longest card that is kept whole has room on a page: card %d', async (number, nameOf, neighbour) => {
  // For card 2 a single side of another neighbour comes first, which makes the tested group the
  // second one and applies the limit for later cards.
  const buildNeighbours = (count: number) =>
    buildPolygon([...Array(number - 1).fill('Sítio das Antas'), ...Array(count).fill(neighbour)], nameOf);
  const isWhole = (count: number) => {
    const { segments } = buildTestContext({ polygon: buildNeighbours(count) });
    return fitsOnPage(groupConfrontantes(segments)[number - 1]!, number);
  };
  // Counts down to the largest number of sides that fitsOnPage still accepts. The start must be
  // too long to fit, or the loop stops at once and the limit itself goes untested.
  let count = 120;
  while (!isWhole(count)) count -= 1;
  const polygon = buildNeighbours(count);
  // The limits were counted on pages with a letterhead, so the card is printed on one.
  const pages = await print({ polygon, company: { ...fullCompanyInfo, timbreA4DataUrl: testStampDataUrl } });
  const cards = pages.map(({ text }) => dropBlanks(text)).filter((text) => text.includes('União'));
  // The name could stand on the first of two pages, so the tag, the signature and each side are
  // then sought on this same page.
  expect(cards).toHaveLength(1);
  expect(cards[0]).toContain(`CONFRONTANTE0${number}`);
  expect(cards[0]).toMatch(/Assinaturado\(a\)confrontante/);
  for (const side of buildTestContext({ polygon }).segments.slice(number - 1)) {
    expect(cards[0]).toContain(dropBlanks(formatSegmentLine(side)));
  }
  expect(pages.flatMap(findTextFaults)).toEqual([]);
});

test.each([34, 60, 80])(
  'a neighbour of %d sides signs below name and declaration, on one page',
  async (count) => {
    // The first half of the sides goes to one neighbour and the second half to the other, so a
    // first and a later card of equal length are both printed.
    const neighbours = Array.from({ length: 2 * count }, (_, i) => (i < count ? 'União' : 'Sítio das Antas'));
    for (const timbreA4DataUrl of [undefined, testStampDataUrl]) {
      const pages = await print({
        polygon: buildPolygon(neighbours),
        company: { ...fullCompanyInfo, timbreA4DataUrl },
      });
      for (const { text } of pages) {
        const signatures = text.match(/Assinatura do\(a\) confrontante/g) ?? [];
        // Declaration and signature line form one unbreakable block, so their counts agree on each
        // page, including pages where both are zero.
        expect(text.match(/Declaro, na condição/g) ?? []).toHaveLength(signatures.length);
        if (signatures.length > 0) expect(dropBlanks(text)).toMatch(/União|SítiodasAntas/);
        // The section's title must not be left at the foot of a page without the beginning of the
        // first card.
        if (text.includes('Quadros de Anuência')) expect(text).toContain('Nome do confrontante');
      }
    }
  },
);

test('a whole description pasted as a neighbour stands in its card, and every page names its beginning', async () => {
  const words = Array.from({ length: 700 }, (_, i) => `divisa${i}`);
  const pages = await print({ polygon: buildPolygon([words.join(' '), 'Sítio das Antas', 'B', 'C']) });
  // A word counts only with a blank behind it, which proves that it was not cut; the last word may
  // have none and is left out. The repeated head holds a shortened name, so the full list has to
  // come from the card's body.
  expect(joinPages(pages).match(/divisa\d+(?= )/g)).toEqual(expect.arrayContaining(words.slice(0, -1)));
  const signed = pages.find(({ text }) => text.includes('Assinatura do(a) confrontante'))!;
  expect(dropBlanks(signed.text)).toContain('divisa0divisa1');
});

test('a zone is called by the word that registries use, in whichever language it came', async () => {
  const text = joinPages(await print({ system: 'SIRGAS 2000 / UTM zona 22S' }));
  expect(text).toContain('SISTEMA SIRGAS 2000 / UTM fuso 22S');
});

test('a perimeter without sides leaves the form without cards', async () => {
  // Only the segments are emptied, so the other facts still print. With no watercourses either,
  // the note about missing segments is chosen.
  const context = { ...buildTestContext(), segments: [] };
  const text = joinPages(await printReport(buildAnuenciaDocDefinition(context, 'B')));
  expect(text).toContain('Não há divisas com confrontantes que assinem. Nenhum segmento');
  expect(text).toContain('4 Responsável Técnico');
});

test.each<PlanThemeKey>(['A', 'B', 'C'])(
  'theme %s: with long names no text lies over another or leaves the paper',
  async (theme) => {
    // The 120 letters without a blank offer no place to wrap. The polygon also brings a merged
    // card, an unnamed card and a watercourse onto one form.
    const neighbour = `${longPropertyInfo.proprietario} ${'x'.repeat(120)}`;
    const polygon = buildPolygon([neighbour, neighbour, '', 'Rio']);
    for (const company of [plainCompanyInfo, fullCompanyInfo]) {
      const pages = await print({ polygon, info: longPropertyInfo, company }, theme);
      expect(pages.flatMap(findTextFaults)).toEqual([]);
    }
  },
);

const rivers = [
  'Rio',
  'Rio das Antas',
  'Rio Doce',
  'CÓRREGO DO MEIO',
  'Córrego sem denominação',
  'Córrego Olho d’Água',
  'Ribeirão Santa Rita',
  'Rio Pardo  Pequeno',
  'Margem direita do Ribeirão Grande',
];
/**
 * These begin like a river or contain its word, but a company, person, number or other term shows
 * that someone can sign.
 */
const signers = [
  'Rio Doce Agropecuária Ltda',
  'Rio Paranapanema Energia S.A.',
  'Rio Canoas Energia',
  'Rio Claro Mineração',
  'Rio Branco Alimentos',
  'Rio Energia',
  'Arroio Grande Condomínio',
  'Ribeirão Preto (Prefeitura Municipal)',
  'Córrego Fundo e José Pereira da Silva',
  'Córrego Fundo / José Pereira',
  'Córrego da Onça; Espólio de Antônio Dias',
  'Rio Acará, João',
  'Rio Acará - João Alves',
  'Córrego do Meio 123.456',
  'Fazenda Rio Verde',
  'Riobaldo Tatarana',
  'Estrada Municipal',
];

test('who is nothing but a river has no card to sign, who only begins like one has', async () => {
  // No name occurs twice, so each of the 17 signers gets a card of its own, and the rivers come
  // out of the filter in their listed order.
  const polygon = buildPolygon([...signers, ...rivers]);
  const groups = groupConfrontantes(buildTestContext({ polygon }).segments);
  expect(groups.filter(isWatercourse).map(({ nome }) => nome)).toEqual(rivers);
  const text = joinPages(await print({ polygon }));
  expect(text.match(/Assinatura do\(a\) confrontante/g)).toHaveLength(signers.length);
  expect(text).toContain('sem confrontante que assine por elas: Rio');
});

test('behind a registration number stands a neighbour, whatever the name', () => {
  const [side] = buildTestContext({ polygon: buildPolygon(['Rio Verde', 'B', 'C', 'D']) }).segments;
  // The name alone would read as a river; the registration number is what turns the answer.
  const segmentos = [{ ...side!, neighborMatricula: '501' }];
  expect(isWatercourse({ nome: 'Rio Verde', segmentos })).toBe(false);
});

test('a neighbour reads before signing that nobody measured the line', async () => {
  // Each vertex is marked as traced, so the form has to state the origin of the coordinates; the
  // default facts below must not bring up that sentence.
  const polygon = changeVertices(buildTestModel(4), () => ({ ...unmeasured, source: 'traced' }));
  const warning =
    'As coordenadas dos vértices foram traçadas sobre imagem de satélite, sem medição em campo.';
  expect(joinPages(await print({ polygon }))).toContain(warning);
  expect(joinPages(await print())).not.toContain('As coordenadas dos vértices');
});
