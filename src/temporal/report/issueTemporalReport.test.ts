/*
 * Prints whole reports from invented reviews and reads the PDF back, to check that the text stays
 * on the paper and says what the review allows. Where the facts behind a report are enough, the
 * tests ask for them directly and print nothing. Almost all of them start from the same fixture,
 * which holds one observation, one outline and one attached picture for each given year, and
 * replace only the fields they are about. Text that is compared without blanks appears in the
 * expectations as one run of letters.
 */
import { expect, test } from 'vitest';
import type { FeatureGeometry } from '../../core/earth/publicFeature';
import { findTextFaults, joinPages, readPdf } from '../../documents/pdf.testkit';
import { dropBlanks } from '../../reports/reports.testkit';
import { emptyDeterSummary } from '../deforestation/deterAlerts';
import { analyzeProdes } from '../deforestation/prodesAnalysis';
import type { ReportProperty } from '../reportParts/reportProperty';
import { analyzeTemporalForReport } from '../review/areas/areaAnalysis';
import { crossOfficialBases } from '../review/areas/officialCrosscheck';
import { emptyTemporalSurvey } from '../review/record/emptySurvey';
import { squareRing, testObservation, testVector } from '../review/survey.testkit';
import { buildTemporalReportPdfBlob } from './issueTemporalReport';
import { describeWindow } from './reviewFindings';
import { describeTemporalReport } from './temporalReportFacts';
import type { ObservationEvidence, TemporalReportInput } from './temporalReportInput';
import { issueDateCode } from './temporalReportNumber';

/**
 * The square starts at its south-west corner and has a side of 0.01 degrees, so it reaches from
 * -48.5 to -48.49 and from -2.5 to -2.49. Outlines must lie in this range to be counted.
 */
const geometry: FeatureGeometry = { type: 'Polygon', coordinates: [squareRing(-48.5, -2.5, 0.01)] };
/**
 * The label and the 32 characters at the end of the code are long, so that each printed report
 * also tests how long values wrap.
 */
const property: ReportProperty = {
  code: `PA-1500800-${'0A1B'.repeat(8)}`,
  label: 'Fazenda Nossa Senhora da Conceição Aparecida do Ribeirão das Três Barras',
  municipio: 'Porto Sereno',
  uf: 'PA',
  sourceLabel: 'CAR — imóveis rurais',
};
const pixel =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/**
 * Observation, outline and evidence of a year share the id "obs-" plus the year. The given fields
 * are spread last and replace whole values: an empty evidence list removes the pictures, and an
 * undefined campaign removes the campaign.
 */
function build(years: number[], fields: Partial<TemporalReportInput> = {}): TemporalReportInput {
  const observations = years.map((year) => testObservation({ id: `obs-${year}`, year }));
  // Eight outlines stand in a row, then the next row begins: index 19 is in column 3 of row 2, at
  // -48.497 and -2.498. The step of 0.001 is smaller than the side of 0.0015, so neighbours
  // overlap. The easternmost column ends 0.0085 from the property's west edge, still inside.
  const vectors = observations.map(({ id, year }, index) =>
    testVector({
      year,
      observationId: id,
      rings: [squareRing(-48.5 + 0.001 * (index % 8), -2.5 + 0.001 * Math.floor(index / 8), 0.0015)],
    }),
  );
  // Only the picture before the change is attached, with very long names and notes. A test that
  // needs the later picture adds it itself.
  const evidence = observations.map(
    ({ id, year }): ObservationEvidence => ({
      id,
      year,
      label: `Comparação temporal — ${year}`,
      classLabel: 'Corte raso',
      detectedAt: '2026-03-05T12:00:00Z',
      notes: 'Textura lisa, ramais e pátios. '.repeat(12),
      before: {
        dataUrl: pixel,
        acquiredAt: `${year - 1}-08-01`,
        provider: 'Esri World Imagery Wayback com um nome muito comprido',
        sceneId: 'WB_2015_R120 · release 120 · item wayback120',
        cloudCoverPct: 12.4,
        fileName: 'WhatsApp_Image_2014-08-08_at_14.32.10_lote_7_da_fazenda_anterior.jpeg',
        fileSize: 1536,
        sha256: 'AB12'.repeat(16),
        integrity: 'verified',
      },
    }),
  );
  // The analysis can be missing by its type. With this fixed square as the property it is there,
  // hence the assertion.
  return {
    analysis: analyzeTemporalForReport(geometry, { ...emptyTemporalSurvey(), observations, vectors })!,
    property,
    propertyGeometry: geometry,
    imagerySource: 'Esri World Imagery Wayback',
    issuedAt: '2026-03-05T12:00:00.000Z',
    campaign: { name: 'Série do laudo', status: 'em_revisao' },
    evidence,
    ...fields,
  };
}

/**
 * Goes through the same function that issues the report in the app, so the tests read the finished
 * file and not a separate layout.
 */
const print = async (input: TemporalReportInput) =>
  readPdf(new Uint8Array(await (await buildTemporalReportPdfBlob(input)).arrayBuffer()));

test('twenty reviewed years stay on the paper, each observation with its pictures', async () => {
  const years = Array.from({ length: 20 }, (_, index) => 2004 + index);
  const emitente = { nome: 'Ana Souza', registro: 'CREA-PA 1234', art: 'PA2026', empresa: '' };
  // Null stands for an official consultation that gave nothing. All three sources must then be
  // called unavailable, which is why the phrase is counted three times below.
  const officialCrosscheck = crossOfficialBases(geometry, build(years).analysis, null);
  const interpretationMethod = emptyTemporalSurvey().campaign.method;
  const pages = await print(build(years, { emitente, officialCrosscheck, interpretationMethod }));
  expect(pages.flatMap(findTextFaults)).toEqual([]);
  const text = joinPages(pages);
  const dense = dropBlanks(text);
  for (const year of years) expect(text).toContain(`Comparação temporal — ${year}`);
  expect(text).toContain('Fotointerpretação visual. Cada geometria');
  expect(dense).toContain('RESPONSABILIDADETÉCNICAINFORMADA');
  expect(text).toContain('Conselho profissional / registro: CREA-PA 1234 · Documento de RT: PA2026');
  expect(dense).toContain('CONSULTAPARCIAL');
  expect(dense.match(/CONSULTAINDISPONÍVEL/g)).toHaveLength(3);
  // The fixture gives the checksum in capitals; the report prints it in small letters.
  expect(dense).toContain(dropBlanks('SHA-256: ab12ab12'));
  expect(pages[1]!.text).toContain(`2 / ${pages.length}`);
});

test('the expert’s words are printed to the last, over as many pages as they take', async () => {
  const input = build([2015]);
  const [observation] = input.evidence!;
  // 2500 different words make a lost one traceable, and the address adds 180 characters without a
  // blank at which a line could break.
  const words = Array.from({ length: 2500 }, (_, index) => `palavra${index}`);
  const address = `https://exemplo/${'a1'.repeat(90)}`;
  const notes = [...words, address, 'CONCLUSÃO: corte raso.'].join(' ');
  const pages = await print({ ...input, evidence: [{ ...observation!, notes }] });
  expect(pages.flatMap(findTextFaults)).toEqual([]);
  // Notes that run over several pages have the running page texts between their words. These are
  // cut out up to the page count, or a phrase split by a page break would not be found.
  const dense = dropBlanks(joinPages(pages).replace(/Velunor · \S+ Relatório preliminar.*?\d+ \/ \d+/g, ''));
  for (const text of [words[0]!, words[1234]!, words.at(-1)!, 'CONCLUSÃO: corte raso.', address]) {
    expect(dense).toContain(dropBlanks(text));
  }
});

test('notes that just fill a page leave no empty page after it', async () => {
  const input = build([2018, 2021]);
  // The exact count that fills the page depends on the layout, so the notes grow line by line
  // across the page's end.
  for (let count = 9; count <= 15; count += 1) {
    const notes = Array.from({ length: count }, (_, index) => `Linha ${index + 1}`).join('\n');
    const evidence = input.evidence!.map((pair) => ({ ...pair, after: pair.before, notes }));
    const pages = await print({ ...input, evidence });
    expect(pages.flatMap(findTextFaults)).toEqual([]);
    // Heights grow downwards, so text below this one belongs to the footer. A page with nothing
    // above it counts as empty, and so does a page without any text.
    const footerTop = 806;
    const empty = pages.filter(({ items }) => items.every(({ y }) => y > footerTop));
    expect(empty, `${count} lines`).toEqual([]);
  }
});

test('a sum over five years names the years that somebody looked at', () => {
  // Only the years passed in are reviewed. In the second case the window runs from 2018 to 2022,
  // so 2012 lies before it and 2022 is the only year left to name.
  const windowOf = (years: number[]) => describeWindow(build(years).analysis);
  expect(windowOf([2018, 2019, 2020, 2021, 2022])).toBe('de 2018 a 2022');
  expect(windowOf([2012, 2022])).toBe('só de 2022: os outros anos não foram revisados');
});

test('the summary says in which years how much was found', () => {
  // The years are given out of order and must come back sorted. A side of 0.0015 degrees is about
  // 167 m by 166 m here, hence 2.77 ha; the non-breaking spaces keep number and unit on one line.
  const { yearSummary } = describeTemporalReport(build([2019, 2015])).findings;
  expect(yearSummary).toBe('2015\u00a0(2,77\u00a0ha), 2019\u00a0(2,77\u00a0ha)');
});

const pairOf2019 = (from: string, to: string): ObservationEvidence => ({
  year: 2019,
  before: { acquiredAt: from },
  after: { acquiredAt: to },
});

// The first case starts on 10 February and misses the weeks before it. The second misses March to
// September. In the third the pairs meet on 1 March 2019 and cover the whole year, though the
// later pair is listed first.
test.each([
  [
    'with a gap before them',
    [pairOf2019('2019-02-10', '2019-06-10'), pairOf2019('2019-06-10', '2019-12-20')],
    true,
  ],
  [
    'with a gap between them',
    [pairOf2019('2018-08-01', '2019-03-01'), pairOf2019('2019-09-01', '2020-02-01')],
    true,
  ],
  [
    'that go on from each other',
    [pairOf2019('2019-03-01', '2020-02-01'), pairOf2019('2018-08-01', '2019-03-01')],
    false,
  ],
])('two pairs of pictures of one year %s are judged together', (_, evidence, isInPart) => {
  const { partNote } = describeTemporalReport(build([2019], { evidence })).evidence;
  expect(partNote).toBe(isInPart ? 'As imagens de 2019 mostram só parte do ano.' : undefined);
});

test('a review without findings and without a technician claims nothing', async () => {
  const pages = await print(build([], { evidence: [], campaign: undefined }));
  const text = joinPages(pages);
  const dense = dropBlanks(text);
  expect(pages).toHaveLength(8);
  expect(pages.flatMap(findTextFaults)).toEqual([]);
  expect(text).toContain('Evidência histórica não anexada');
  expect(text).toContain('Nenhuma área-observação positiva registrada');
  expect(text).toContain('Não foram fornecidos pares históricos nem polígonos manuais auditáveis.');
  expect(dense).toContain('ASSINATURA/EMISSÃO');
  expect(dense).toContain('NÃOCONSULTADO');
  expect(text).toContain('Nenhuma destas fontes respondeu nesta emissão');
  expect(text).not.toContain('não está disponível nesta versão');
});

test('an outline beside the property gives no all-clear', async () => {
  const input = build([2015]);
  // This square lies a tenth of a degree west of the property and doesn't touch it. The shared
  // fixture places its outlines inside, so the analysis is made anew here.
  const beside: FeatureGeometry = { type: 'Polygon', coordinates: [squareRing(-48.6, -2.5, 0.01)] };
  const vectors = [testVector({ year: 2015, observationId: 'obs-2015', rings: beside.coordinates })];
  const observations = [testObservation({ id: 'obs-2015', year: 2015 })];
  const analysis = analyzeTemporalForReport(geometry, { ...emptyTemporalSurvey(), observations, vectors })!;
  const text = joinPages(await print({ ...input, analysis }));
  // The note must stand in two places, so that nobody who reads only one of them takes the missing
  // finding for a clear result.
  expect(text.match(/1 polígono fora do imóvel não foi contado/g)).toHaveLength(2);
});

test('a picture without metadata says so in whole words', async () => {
  const input = build([2015]);
  const [observation] = input.evidence!;
  const evidence = [{ ...observation!, before: { dataUrl: pixel } }];
  expect(joinPages(await print({ ...input, evidence }))).toContain('Metadados complementares não informados');
});

test('the same review keeps its number; another picture or day gives another', () => {
  const input = build([2015]);
  // Everything except the given fields stays equal, so a different number can only come from them.
  const numberOf = (fields: Partial<TemporalReportInput>) =>
    describeTemporalReport({ ...input, ...fields }).printedNumber;
  expect(numberOf({})).toMatch(/^VL-260305-[0-9A-F]{8}$/);
  expect(numberOf({})).toBe(numberOf({}));
  const [observation] = input.evidence!;
  // Only the checksum changes, which is enough to make it another picture for the number.
  const before = { ...observation!.before, sha256: '0'.repeat(64) };
  expect(numberOf({ evidence: [{ ...observation!, before }] })).not.toBe(numberOf({}));
  expect(numberOf({ issuedAt: '2026-03-06' })).not.toBe(numberOf({}));
  expect(numberOf({ reportNumber: 'X-1' })).toBe('X-1');
  expect(issueDateCode('2025-03-07T23:59:59Z')).toBe('250307');
  // Shortly after midnight UTC it is still the day before in Brazil. The test doesn't settle which
  // day counts, only that the printed date and the number use the same one: 05/03/2026 goes with
  // 260305.
  for (const hour of ['00', '12', '23']) {
    const report = describeTemporalReport(build([], { issuedAt: `2026-03-05T${hour}:30:00.000Z` }));
    const [day, month, year] = report.issueDate.split('/');
    expect(report.printedNumber).toContain(`VL-${year!.slice(2)}${month}${day}-`);
  }
});

test('a number is a report’s only with name, registration and document of responsibility', () => {
  // The document of responsibility is a single blank and counts as missing. The name is still
  // printed, but the report stays a preliminary one.
  const emitente = { nome: 'Ana', registro: '12', art: ' ' };
  expect(describeTemporalReport(build([2015], { emitente })).authorship).toMatchObject({
    isLaudo: false,
    issuerName: 'Ana',
    reportKind: 'Relatório preliminar',
  });
  // Evidence is ordered by year and then by id, whatever the order of input: 2019 x, then 2021 a
  // and 2021 b.
  const order = [
    { year: 2021, id: 'b' },
    { year: 2019, id: 'x' },
    { year: 2021, id: 'a' },
  ];
  const { observations } = describeTemporalReport(build([2015], { evidence: order })).evidence;
  expect(observations.map(({ id }) => id)).toEqual(['x', 'a', 'b']);
});

test('official bases that answered stand on one page; an alert service that did not is told', async () => {
  const input = build([2015]);
  const analysis = analyzeProdes(geometry, [], [])!;
  const collection = { prodesChunks: 1, prodesPublishedAt: '2026-11-04', embargoChunks: 1, partial: false };
  // When the alert service answered only in part, one alert is known and others may exist. The
  // cast lets the test pass just the fields that the comparison needs.
  const cross = (isWhole: boolean) =>
    crossOfficialBases(geometry, input.analysis, {
      analysis,
      deter: { ...emptyDeterSummary(isWhole), totalAlerts: isWhole ? 0 : 1 },
      collection: { ...collection, embargoPublishedAt: collection.prodesPublishedAt },
    } as never);
  const pages = await print({ ...input, officialCrosscheck: cross(true) });
  expect(pages).toHaveLength(8);
  expect(dropBlanks(joinPages(pages))).toContain('CONSULTASINFORMADAS');
  // Each source that is clear prints this phrase once. An incomplete alert service must lose it,
  // so the count falls from three to two.
  const countClear = (printed: typeof pages) =>
    dropBlanks(joinPages(printed)).match(/SEMCOINCIDÊNCIACOMOLEVANTAMENTO/g)?.length;
  expect(countClear(pages)).toBe(3);
  expect(countClear(await print({ ...input, officialCrosscheck: cross(false) }))).toBe(2);
  expect(cross(false)).toMatchObject({
    partial: true,
    deter: { note: expect.stringContaining('pode haver outros') },
  });
});

test('compares the review with an official base on the same ground', () => {
  const { analysis } = build([2015]);
  // The ring starts 0.00075 degrees east of the reviewed outline, half its side, and so covers
  // exactly its eastern half. Overlap and remainder must both be half of the reviewed area, about
  // 1.38 ha.
  const ring = squareRing(-48.49925, -2.5, 0.0015);
  const base = {
    analysis: {
      supressaoPolygons: 1,
      totalDeforestedHa: 2.79,
      clippedByYear: new Map(),
      // A clearing without a year lies on the ground all the same.
      clippedUndated: [ring],
      years: [{ year: 2015, areaHa: 2.79 }],
      embargos: [],
      embargoAreaHa: 0,
      clippedEmbargo: [],
    },
    deter: null,
    collection: {
      prodesChunks: 1,
      prodesPublishedAt: '2026-11-04T12:00:00Z',
      embargoChunks: -1,
      partial: true,
    },
  };
  const { prodes, deter, ibama, partial } = crossOfficialBases(geometry, analysis, base as never);
  // Compared to three decimals, because areas cut out of polygons carry rounding errors.
  const halfHa = expect.closeTo(analysis.uniqueAffectedHa / 2, 3);
  expect(prodes).toMatchObject({
    status: 'intersection',
    count: 1,
    years: [2015],
    manualOverlapAreaHa: halfHa,
    manualOnlyAreaHa: halfHa,
  });
  expect(prodes.source).toContain('publicada em 04/11/2026');
  // The missing alerts and the negative count of embargo chunks both have to read as unavailable,
  // never as a source without findings.
  expect([deter.status, ibama.status, partial]).toEqual(['unavailable', 'unavailable', true]);
  // Where nothing can be compared, nothing is cleared.
  const noGround: FeatureGeometry = { type: 'Polygon', coordinates: [] };
  expect(crossOfficialBases(noGround, analysis, base as never).prodes.status).toBe('unavailable');
});
