/*
 * Builds dossiers through the same entry point as the program and reads the finished PDF back.
 * Checks of wording go through `print`, which yields the text by page; checks of colour and height
 * go through `findTallest`, which walks the drawing operations of page one. Most inputs are copies
 * of the shared `whole` with one source replaced, so that object must not be changed by a test.
 * The tables at the end call the naming and mining-phase helpers directly, without a PDF.
 */
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, test } from 'vitest';
import type { PublicFeature } from '../../core/earth/publicFeature';
import { findTextFaults, joinPages, readPdf } from '../../documents/pdf.testkit';
import { pulsePalette } from '../../print/pulseKit';
import { dropBlanks } from '../../reports/reports.testkit';
import { nameProperty } from '../farmTexts';
import { summarizeClimate } from '../sources/climate';
import { anmPhaseShortLabel, anmPhaseTone, type MiningProcess } from '../sources/mining';
import { buildFarmDossierPdfBlob, type FarmDossierInput } from './farmDossier';

/**
 * Without an offset this is local time, so the printed day is 24/12/2026 in whatever time zone the
 * tests run.
 */
const fetchedAt = Date.parse('2026-12-24T12:00:00');
/**
 * The index goes into the number alone: process(3) is 850.103/2014. The long holder and substance
 * put the fitting of cells to the test.
 */
const process = (index: number, facts: Partial<MiningProcess> = {}): MiningProcess => ({
  processo: `850.${100 + index}/2014`,
  ano: 2014,
  fase: 'REQUERIMENTO DE LAVRA GARIMPEIRA',
  faseLeigo: 'Pedido de garimpo em análise',
  substancia: 'MINÉRIO DE OURO E PEDRAS PRECIOSAS DIVERSAS',
  familia: 'Ouro',
  titular: 'Cooperativa de Mineração e Extração dos Garimpeiros do Rio das Antas',
  areaHa: 50,
  uso: '',
  ...facts,
});
/**
 * Month 10 is November, and days past its end roll over: day 33 is 23 December, one day before
 * fetchedAt. UTC in and out keeps the dates the same in all time zones. Every fourth day is wet
 * except day 0, where 0 * 1.7 is 0; the peak is day 32 with 54.4 mm.
 */
const days = Array.from({ length: 34 }, (_, day) => ({
  date: new Date(Date.UTC(2026, 10, 20 + day)).toISOString().slice(0, 10),
  tMax: 33.2,
  tMin: 21.4,
  chuvaMm: day % 4 === 0 ? day * 1.7 : 0,
}));

/**
 * Holds more than the pages list: 8 warehouses for 5 rows, and 8 mining processes of which 2 end
 * up in the line about further ones. The warehouses run from 6.2 to 49.6 km, and the first has no
 * capacity, which prints a dash.
 */
const whole: FarmDossierInput = {
  titulo: 'Fazenda Nossa Senhora da Conceição Aparecida do Ribeirão das Três Barras',
  codigo: 'PA-1501782-00AA11BB22CC33DD44EE55FF66AA77BB',
  fonteCamada: 'CAR / SICAR — imóveis rurais',
  areaHa: 1234.5,
  mineracao: { data: Array.from({ length: 8 }, (_, i) => process(i)), fetchedAt },
  clima: { data: summarizeClimate(days), fetchedAt },
  solo: {
    data: { clayPct: 26, sandPct: 47, siltPct: 27, wrb: 'Plinthosols', wrbProbabilidade: 43 },
    fetchedAt,
  },
  aptidao: {
    data: {
      legenda: '4p — Plintossolo Argilúvico distrófico típico de textura média',
      legendaAptidao: '',
      solo: 'Plintossolo Argilúvico',
      aptidao: '4p',
      aptidaoLeigo: 'Restrita para PASTAGEM PLANTADA',
      simbolo: '4p',
    },
    fetchedAt,
  },
  queimadas: {
    data: { focos48h: 12, focosProximos: Array(12).fill({ lat: 0, lon: 0, data: null }) },
    fetchedAt,
  },
  armazens: {
    data: Array.from({ length: 8 }, (_, i) => ({
      nome: `Cooperativa Agroindustrial dos Produtores do Alto da Serra Azul ${i}`,
      municipio: 'São José do Rio Claro',
      uf: 'MT',
      lat: 0,
      lon: 0,
      capacidadeT: i ? 12_500.5 : null,
      distanciaKm: 6.2 * (i + 1),
    })),
    fetchedAt,
  },
};

/**
 * Builds the file anew for each reading, since pdf.js can take over the array it is handed.
 */
const makeBytes = async (input: FarmDossierInput) =>
  new Uint8Array(await (await buildFarmDossierPdfBlob(input)).arrayBuffer());

const print = async (input: FarmDossierInput) => readPdf(await makeBytes(input));

/** How high the first page's highest shape of a colour is; none where nothing has that colour. */
async function findTallest(input: FarmDossierInput, color: string): Promise<number | undefined> {
  // Page one alone is read: the certificates card on page two carries a chip of tone ok, which has
  // no part in the question whether a tile is green.
  const pdf = await getDocument({ data: await makeBytes(input), verbosity: 0 }).promise;
  const { fnArray, argsArray } = await (await pdf.getPage(1)).getOperatorList();
  // Colours are state in a PDF: a path is painted with the one set last, so both are carried along
  // while the operations are walked in order.
  let [fill, stroke] = ['', ''];
  const heights = fnArray.flatMap((operation, index) => {
    const args = argsArray[index];
    if (operation === OPS.setFillRGBColor) fill = args[0];
    if (operation === OPS.setStrokeRGBColor) stroke = args[0];
    if (operation !== OPS.constructPath) return [];
    // The first argument is the way of painting, the third the bounding box as left, bottom,
    // right, top; its height is therefore box[3] - box[1].
    const [way, , box] = args;
    // What is not a plain stroke is judged by its fill. The palette's colour is lowered in case to
    // compare with the hex text that pdf.js gives.
    return (way === OPS.stroke ? stroke : fill) === color.toLowerCase() ? box[3] - box[1] : [];
  });
  await pdf.destroy();
  // Math.max of an empty list would be -Infinity, which reads like a height; undefined says that
  // the colour is absent.
  return heights.length > 0 ? Math.max(...heights) : undefined;
}

test('a full dossier stands on two pages, each figure with its day', async () => {
  const pages = await print(whole);
  // Two empty lists also fix the number of pages at two: a third page would add a third list.
  expect(pages.map(findTextFaults)).toEqual([[], []]);
  // Spaced letters are read as letters with blanks.
  const text = dropBlanks(joinPages(pages));
  // 1.235 is the area of 1234.5 ha, printed without decimals from 1000 up. The capital in
  // "Consultado" belongs to a card's footnote, the small letter to the list of sources, so both
  // places are checked.
  for (const part of [
    whole.titulo.toUpperCase(),
    whole.codigo,
    '1.235',
    '8 PROCESSO(S)',
    '+ 2 processos adicionais',
    'PEDIDO DE GARIMPO',
    'Franco Argilo Arenosa',
    'PLINTOSSOLO · 43%',
    '12 FOCO(S) EM ~5 KM',
    'Consultado em 24/12/2026',
    'consultado em 24/12/2026',
    'Página 2 de 2',
  ]) {
    expect(text).toContain(dropBlanks(part));
  }
});

test('a night just below 0 °C is no −0,0', async () => {
  // At one decimal -0.04 rounds to zero but can keep its sign.
  const month = days.map((day) => ({ ...day, tMin: -0.04 }));
  const text = joinPages(await print({ ...whole, clima: { data: summarizeClimate(month), fetchedAt } }));
  expect(text).toMatch(/(?<!-)0,0 °C/);
});

test('the chart of the soil has the clay that its legend has', async () => {
  // 25.45 % of what adds up to 99.8 %.
  const data = { clayPct: 25.4, sandPct: 47, siltPct: 27.4, wrb: null, wrbProbabilidade: null };
  const text = joinPages(await print({ ...whole, solo: { data, fetchedAt } }));
  expect(text.match(/\b2[56]%/g)).toEqual(['26%', '26%']);
});

test('what could not be asked is said to be so; an empty answer of last week keeps its date', async () => {
  // The empty title calls for the general heading. Climate, soil, aptitude and fires are left out,
  // which means no answer, while the empty lists of mining and warehouses are answers.
  const pages = await print({
    titulo: '',
    codigo: '',
    fonteCamada: 'SIGEF',
    mineracao: { data: [], fetchedAt },
    armazens: { data: [], fetchedAt },
  });
  const text = joinPages(pages);
  expect(pages).toHaveLength(2);
  expect(text).toContain('IMÓVEL RURAL');
  expect(text).toContain('Nenhum processo minerário incidente sobre o imóvel.');
  // Nine days later it is no answer about today.
  expect(text).toContain('Mineração em 24/12/2026. Consulte-a de novo.');
  expect(text).not.toMatch(/nada consta$/m);
  expect(text).toContain('Nenhum armazém CONAB num raio de 50 km.');
  // One for each of the four absent sources. The tiles use a shorter wording with a small first
  // letter, which this pattern does not count.
  expect(text.match(/Fonte indisponível no momento da emissão\./g)).toHaveLength(4);
  // Mining and warehouses in the list of sources; the silent ones get no date there.
  expect(text.match(/consultado em 24\/12\/2026/g)).toHaveLength(2);
  expect(text).toContain(
    'sem resposta até a emissão: NASA POWER; ISRIC SoilGrids; Embrapa GeoInfo; INPE TerraBrasilis.',
  );
});

test('only a fresh answer without fires and mining is green', async () => {
  // Both calls get the same empty answers, so the time of asking is all that can change the
  // colour.
  const answerOf = (time: number): FarmDossierInput => ({
    titulo: '',
    codigo: '',
    fonteCamada: 'SIGEF',
    mineracao: { data: [], fetchedAt: time },
    queimadas: { data: { focos48h: 0, focosProximos: [] }, fetchedAt: time },
  });
  expect(await findTallest(answerOf(Date.now()), pulsePalette.ok)).toBeGreaterThan(0);
  expect(await findTallest(answerOf(fetchedAt), pulsePalette.ok)).toBeUndefined();
});

test('the drizzle of a dry month does not fill the chart as rain does', async () => {
  // All the rain falls on one day, so its bar is the one in the peak colour. The label beside it
  // has that colour too, but is text and not a path.
  const findPeakHeight = (wettestMm: number) => {
    const month = days.map((day, index) => ({ ...day, chuvaMm: index === 20 ? wettestMm : 0 }));
    return findTallest(
      { ...whole, clima: { data: summarizeClimate(month), fetchedAt } },
      pulsePalette.rainPeak,
    );
  };
  expect(await findPeakHeight(20)).toBeCloseTo(56, 0);
  expect(await findPeakHeight(0.3)).toBeCloseTo(0.3 * 56, 0);
});

test.each([
  ['sigef-snci', { nome_imove: 'Sítio Açaizal', cod_imovel: '272' }, 'Sítio Açaizal', '272'],
  ['sigef-parcela', { nome_area: 'Boa Vista', parcela_co: '80c6' }, 'Boa Vista', '80c6'],
  ['sigef-parcela', { nome_area: '' }, 'Registro', ''],
])('a property of %s with %j is called as on the map', (sourceId, shown, titulo, codigo) => {
  // The same properties stand in both fields, so these rows do not tell which one is read. The
  // last row has no usable name and falls back to the label of its source, with an empty code.
  const feature = { sourceId, sourceLabel: 'Registro', sanitizedProperties: shown, properties: shown };
  expect(nameProperty(feature as unknown as PublicFeature)).toMatchObject({ titulo, codigo });
});

test('the surveyor’s own project has its name, the code of its registry, and no name in the place of a source', () => {
  const feature = {
    sourceId: 'imported-survey',
    sourceLabel: 'Sítio Ana',
    properties: { cod_imovel: 'PA-1' },
    sanitizedProperties: {},
  };
  // The code is given in `properties` alone, so it has to be read from there. The label holds the
  // name of the project here; it moves to the title, and a fixed text takes its place as the
  // source.
  expect(nameProperty(feature as unknown as PublicFeature)).toEqual({
    titulo: 'Sítio Ana',
    codigo: 'PA-1',
    sourceLabel: 'Perímetro informado pelo usuário',
  });
});

// Case must not matter, as the first row shows. An unknown phase is printed in capitals, cut to 22
// characters, and warns rather than passing as harmless.
test.each([
  ['concessão de lavra', 'LAVRA ATIVA', 'danger'],
  ['REQUERIMENTO DE LICENCIAMENTO', 'PEDIDO DE LICENÇA', 'warn'],
  ['Apto para disponibilidade', 'ÁREA LIBERADA', 'neutro'],
  ['uma fase que ninguém conhece ainda', 'UMA FASE QUE NINGUÉM C', 'warn'],
])('the phase %s is labelled %s', (phase, label, tone) => {
  expect([anmPhaseShortLabel(phase), anmPhaseTone(phase)]).toEqual([label, tone]);
});
