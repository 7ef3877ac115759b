/*
 * Prints whole deforestation reports from made-up squares of land and checks the words that come
 * out on the pages. Most tests go through print, which runs clearings and embargoes through
 * analyzeProdes, builds the PDF with buildProdesReportPdfBlob and reads its text back. What varies
 * between them is mainly what the sources hold and whether they answered. Many expectations guard
 * the verdict: no full all-clear while a source is silent, an embargo stands, or a clearing has no
 * year. The last two tests need no printed page: they check the refusal, the report number and the
 * property's name.
 */
import { expect, test } from 'vitest';
import type { PolygonGeometry } from '../../core/earth/publicFeature';
import { findTextFaults, joinPages, type PrintedPage, readPdf } from '../../documents/pdf.testkit';
import { dropBlanks } from '../../reports/reports.testkit';
import { nameReportProperty, type ReportProperty } from '../reportParts/reportProperty';
import { reportNumberFor } from './describeProdesReport';
import { type DeterSummary, emptyDeterSummary } from './deterAlerts';
import { buildProdesReportPdfBlob } from './issueDeforestationReport';
import { analyzeProdes } from './prodesAnalysis';
import type { ProdesFeature } from './prodesPolygons';

/**
 * A square in degrees, drawn counter-clockwise from its south-west corner. The ring stays open, as
 * the first corner is not repeated at the end, so the code under test has to cope with unclosed
 * rings.
 */
const box = (west: number, south: number, size: number): PolygonGeometry => ({
  type: 'Polygon',
  coordinates: [
    [
      [west, south],
      [west + size, south],
      [west + size, south + size],
      [west, south + size],
    ],
  ],
});
/**
 * A tenth of a degree each way measures a little over 12,040 ha here, while print passes 12,000 ha
 * as the declared area, so the two figures can be told apart in the text.
 */
const property = box(-55, -12, 0.1);
/**
 * Nine to a row, in steps wider than the squares, so that no two overlap and their areas simply
 * add up: clearing(10) is the second of the second row. Up to i = 59 they all lie inside the
 * property. Those whose index divides by five, 0 included, are residues, the others plain
 * clearings.
 */
const clearing = (i: number, year?: number): ProdesFeature => ({
  geometry: box(-55 + 0.01 * (i % 9), -12 + 0.012 * Math.floor(i / 9), 0.008),
  properties: { year, main_class: i % 5 ? 'DESMATAMENTO' : 'RESIDUO' },
});
const identity: ReportProperty = {
  code: `MT-5107925-${'0A1B'.repeat(8)}`,
  label: 'Fazenda Nossa Senhora da Conceição Aparecida do Ribeirão das Três Barras',
  municipio: 'São José do Rio Claro',
  uf: 'MT',
  sourceLabel: 'CAR / SICAR — imóveis rurais do estado de Mato Grosso',
};

/**
 * By default the map and the embargoes count as read, but deter is null, as when the online query
 * failed. A test that expects the full all-clear must therefore pass a summary of its own.
 */
async function print(
  clearings: ProdesFeature[],
  {
    embargoes = [] as ProdesFeature[],
    wereEmbargoesRead = true,
    deter = null as DeterSummary | null,
    prodesChunks = 1,
  } = {},
): Promise<PrintedPage[]> {
  // The chunk counts tell how a source answered: -1 means that it was not read whole, while 0 is a
  // complete reading that found no data for the region. Only -1 for PRODES makes this call throw.
  const blob = await buildProdesReportPdfBlob({
    context: {
      analysis: analyzeProdes(property, clearings, embargoes, 12_000)!,
      deter,
      property: identity,
      collection: {
        prodesChunks,
        embargoChunks: wereEmbargoesRead ? 1 : -1,
        prodesCandidates: 0,
        embargoCandidates: 0,
        prodesLatestYear: 2026,
        partial: !wereEmbargoesRead,
      },
    },
    propertyGeometry: property,
    basemapSource: 'Mapbox Satellite',
  });
  return readPdf(new Uint8Array(await blob.arrayBuffer()));
}

test('a property without any record: every source says so for itself', async () => {
  const pages = await print([], { deter: emptyDeterSummary(true) });
  const text = joinPages(pages);
  expect(text).toContain('Sem desmatamento PRODES');
  // The chapter that goes year by year is left out when there are no years to show.
  expect(text).not.toContain('O imóvel ano a ano');
  // Spaced letters read back with blanks of their own.
  expect(dropBlanks(text).match(/NADACONSTA/g)).toHaveLength(2);
  expect(text).toContain('Nenhum polígono de supressão do PRODES incide sobre o imóvel no período mapeado.');
  expect(dropBlanks(text)).toContain('SEMPASSIVOIDENTIFICADO');
  expect(text).toContain(identity.code);
  expect(text).toContain('Imagens de satélite: Mapbox Satellite');
  // The last digits of the measured area are left open, so that a slight change in how areas are
  // computed doesn't break the test.
  expect(text).toMatch(/medido do mesmo modo, tem 12\.04\d,\d\d ha; o cadastro declara 12\.000,00 ha/);
  expect(pages[1]!.text).toContain(`2 / ${pages.length}`);
});

test('a list that is cut says so, and how far the yearly map goes', async () => {
  // The rows lack the colour and the municipality that the table reads, hence the cast. With 14
  // rows and a total of 20, the note on the cut list has to appear.
  const alerts = Array.from({ length: 14 }, () => ({ date: '2025-03-01', label: 'Degradação', areaHa: 1 }));
  const deter = { ...emptyDeterSummary(true), totalAlerts: 20, alerts: alerts as never };
  const text = joinPages(await print([clearing(1, 2015)], { deter }));
  expect(text).toContain('Listados os 14 alertas mais recentes de 20');
  expect(text).toContain('A base PRODES consultada tem registros até 2026 nesta região.');
  expect(text).toContain('O capítulo 02 compara anos entre si');
  // Of no clearing after the date nothing is said to need a permit.
  expect(joinPages(await print([clearing(1, 2005)]))).not.toContain('Sujeito a regularização');
});

// Neither the embargoes nor the alerts were read here, so both chapters must say so instead of
// NADA CONSTA.
test('what was not consulted is never called clean', async () => {
  const text = dropBlanks(joinPages(await print([], { wereEmbargoesRead: false })));
  expect(text).not.toContain('NADACONSTA');
  expect(text).toContain('BASENÃOCONSULTADA');
  expect(text).toContain('CONSULTAONLINEINDISPONÍVEL');
  expect(text).toContain('nadaseafirmasobreembargosnesteimóvel');
});

test('what the yearly map doesn’t have yet, alerts may: no all-clear beside them', async () => {
  const deter = { ...emptyDeterSummary(true), totalAlerts: 1, desmatamentoHa: 31.5 };
  const old = joinPages(await print([clearing(1, 2005)], { deter }));
  const none = joinPages(await print([], { deter }));
  // A period of a single year is printed as that year alone, directly before the label of the next
  // figure.
  expect(dropBlanks(old)).toContain('PERÍODO2005EMBARGOS');
  for (const text of [old, none]) {
    expect(text).toContain('Alertas DETER a verificar');
    // On the cover, and beside the sentence on the forest code's date.
    expect(text.match(/alertas DETER de supressão no imóvel \(31,50 ha\)/g)).toHaveLength(2);
    expect(text).not.toContain('Não foi identificado desmatamento posterior');
    expect(dropBlanks(text)).not.toContain('SEMPASSIVO');
  }
});

test('a region of which the base has nothing at all is not called free of clearings', async () => {
  // Zero chunks pass the check that refuses unread maps, so the report is made, but an empty base
  // proves nothing about the property.
  const text = joinPages(await print([], { deter: emptyDeterSummary(true), prodesChunks: 0 }));
  expect(text).toContain('não tem nenhum registro nesta região');
  expect(dropBlanks(text)).not.toContain('SEMPASSIVO');
});

test('nothing is called free of liabilities under an embargo, nor while a source is silent or alerts', async () => {
  // Lies in the south-west corner of the property, well above the least area that counts. Its
  // number is under the key of IBAMA's data, which readEmbargo accepts too.
  const embargo = { geometry: box(-55, -12, 0.02), properties: { num_tad: '1' } };
  const text = joinPages(await print([], { embargoes: [embargo], deter: emptyDeterSummary(true) }));
  expect(dropBlanks(text)).toContain('EMBARGOAREGULARIZAR');
  // Nor beside alerts of degradation or logging, which aren't clearings.
  const degraded = { ...emptyDeterSummary(true), totalAlerts: 1, degradacaoHa: 12 };
  // With no answer on alerts, or with alerts that are no clearings, the verdict shrinks to what
  // PRODES alone can tell.
  for (const deter of [null, degraded]) {
    expect(dropBlanks(joinPages(await print([], { deter })))).toContain('SEMPASSIVONOPRODES');
  }
});

test('a clearing without a year is never taken for none, nor for an old one', async () => {
  const text = joinPages(await print([clearing(1)]));
  expect(text).not.toMatch(/Nenhum polígono|é anterior a|Não foi identificado desmatamento posterior/);
  expect(dropBlanks(text)).not.toContain('SEMPASSIVO');
  // The square has sides of 0.008°, or 0.08 of the property's, so its area is 0.0064 of some
  // 12,045 ha, about 77.1 ha. It must enter the total even though no year can claim it.
  expect(text).toContain('77,12 ha de supressão sem ano informado na base entram no total');
  expect(text).toContain('TOTAL 1 77,12');
});

test('of what was mapped late nobody knows on which side of the date it lies', async () => {
  const late = 'a supressão pode ser anterior ao marco';
  // Index 0 gives a residue and index 1 a plain clearing, both of 2010. The doubt comes from the
  // residue: moved to 2006, before the date, it takes the sentence away although the clearing of
  // 2010 stays.
  const [residue, clear] = [clearing(0, 2010), clearing(1, 2010)];
  expect(joinPages(await print([residue, clear]))).toContain(late);
  expect(
    joinPages(await print([{ ...residue, properties: { ...residue.properties, year: 2006 } }, clear])),
  ).not.toContain(late);
});

test('a burn alone is neither a clearing nor consolidated use', async () => {
  // The spread keeps the geometry and replaces all properties, so only the class sets this apart
  // from a clearing of 2015.
  const burn = { ...clearing(1), properties: { year: 2015, main_class: 'CICATRIZ DE QUEIMADA' } };
  const text = joinPages(await print([burn]));
  expect(text).toContain('Sem desmatamento PRODES');
  expect(text).not.toContain('é anterior a 22/07/2008');
});

test('sixty clearings and many embargoes stay on the paper, every year with its area', async () => {
  // The years run from 1996 to 2023 and then start again: 60 is twice 28 and 4 more, so 1996 to
  // 1999 get three clearings each and the other years two.
  const clearings = Array.from({ length: 60 }, (_, i) => clearing(i, 1996 + (i % 28)));
  const embargoes = Array.from({ length: 40 }, (_, i) => ({
    geometry: box(-55 + 0.002 * i, -12, 0.001),
    properties: {
      num_tad: `${7000 + i}`,
      nome_embargado: 'Agropecuária '.repeat(8),
      des_tad: 'Destruir '.repeat(90),
    },
  }));
  const pages = await print(clearings, { embargoes });
  expect(pages.flatMap(findTextFaults)).toEqual([]);
  const text = joinPages(pages);
  // Computed again without the embargoes, which must not change the figures by year or the total.
  const { years, totalDeforestedHa } = analyzeProdes(property, clearings, [])!;
  const format = (value: number) =>
    value.toLocaleString('pt-BR', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
  for (const { year, count, areaHa } of years) expect(text).toContain(`${year} ${count} ${format(areaHa)}`);
  expect(text).toContain(`TOTAL 60 ${format(totalDeforestedHa)}`);
  // Every embargo must be listed, with its number directly before the name, however long the texts
  // in the rows are.
  for (let i = 0; i < 40; i += 1) expect(text).toContain(`${7000 + i} Agropecuária`);
});

test('the report is refused where the deforestation map was not read whole', async () => {
  // The empty analysis is enough, because the refusal comes before anything in it is used.
  const context = { analysis: {}, deter: null, property: identity, collection: { prodesChunks: -1 } };
  await expect(
    buildProdesReportPdfBlob({ context: context as never, propertyGeometry: property, basemapSource: '' }),
  ).rejects.toThrow('PRODES');
});

test('the same content keeps its number but for the day, and a registry code is no name', () => {
  // Months count from 0, so this is 5 March 2026, printed as 260305. A fixed day keeps the numbers
  // comparable whenever the test runs.
  const day = new Date(2026, 2, 5);
  const numberOfAnalysis = (analysis: object, date = day) =>
    reportNumberFor({ analysis, deter: null, property: identity } as never, date);
  const numberOf = (clearings: ProdesFeature[], date?: Date) =>
    numberOfAnalysis(analyzeProdes(property, clearings, [])!, date);
  expect(numberOf([])).toMatch(/^VL-260305-[0-9A-F]{8}$/);
  expect(numberOf([])).toBe(numberOf([]));
  // The same figures with their keys in reverse order must give the same number: it depends on the
  // content, not on the order in which the analysis was put together.
  const figures = Object.entries(analyzeProdes(property, [], [])!);
  expect(numberOfAnalysis(Object.fromEntries(figures.reverse()))).toBe(numberOf([]));
  expect(numberOf([clearing(1, 2015)])).not.toBe(numberOf([]));
  expect(numberOf([], new Date(2026, 2, 6))).toMatch(/^VL-260306-/);
  expect(nameReportProperty(identity)).toBe(identity.label);
  // A label that only repeats the code, blanks around it aside, is passed over for the
  // municipality and state. Without a municipality the state isn't named either.
  expect(nameReportProperty({ ...identity, label: ` ${identity.code} ` })).toBe(
    'Imóvel Rural — São José do Rio Claro/MT',
  );
  expect(nameReportProperty({ ...identity, label: '', municipio: '' })).toBe('Imóvel Rural');
});
