/*
 * Runs the report exports end to end and reads the text back out of the PDF bytes. One table of
 * exports drives the two tests that hold for all its rows: a damaged picture must not cost the
 * document, and a failure must answer empty bytes. The remaining tests look at photo pages, emoji
 * and line ends within vertex codes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CompanyInfo, PhotoMap } from '../core/records';
import { findTextFaults, joinPages, readPdf } from '../documents/pdf.testkit';
import {
  buildTestModel,
  fullCompanyInfo,
  plainCompanyInfo,
  sigefVertexName,
  testCoordinateSystem,
  testPropertyInfo,
  testSatelliteDataUrl,
} from '../documents/surveys.testkit';
import {
  exportAnuenciaPdf,
  exportGnssReportPdf,
  exportLaudoTecnicoPdf,
  exportPhotoReportPdf,
  exportRequerimentoPdf,
} from './reportExports';
import { buildTestParsedData, changeVertices, unmeasured } from './reports.testkit';

const polygon = buildTestModel(5);
const parsedData = buildTestParsedData(polygon);
/**
 * One photo, keyed by the same id as its `pointId`, so the report counts "Fotografia 1 de 1".
 */
const photos: PhotoMap = new Map([['2', { pointId: '2', dataUrl: testSatelliteDataUrl, note: 'Cerca' }]]);

const exportPhotos = (company: CompanyInfo, map = photos) =>
  exportPhotoReportPdf(polygon.vertices, map, testPropertyInfo, company, testCoordinateSystem, polygon);

/**
 * Each row holds the name that the console message must carry, a text that the finished document
 * must contain, and the call. The first has to equal the document name given in `reportExports`.
 */
const exports: [string, string, (company: CompanyInfo) => Promise<Uint8Array>][] = [
  [
    'relatório GNSS',
    'RELATÓRIO DE QUALIDADE GNSS / RTK',
    (company) => exportGnssReportPdf(polygon, testPropertyInfo, parsedData, company),
  ],
  [
    'laudo técnico',
    'predominando soluções do tipo Fixo',
    (company) => exportLaudoTecnicoPdf(polygon, testPropertyInfo, parsedData, company),
  ],
  [
    'anuência de confrontantes',
    'Termo de Anuência de Confrontantes',
    (company) => exportAnuenciaPdf(polygon, testPropertyInfo, parsedData, company),
  ],
  [
    'requerimento/ofício',
    'Nestes termos, pede deferimento.',
    (company) => exportRequerimentoPdf(polygon, testPropertyInfo, parsedData, company),
  ],
  ['relatório fotográfico', 'Fotografia 1 de 1', (company) => exportPhotos(company)],
];

// The mock keeps expected failures out of the test output and lets a test count them; restoring it
// afterwards starts each count at zero.
beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
});

test.each(exports)('%s: a damaged company image is left out of the document', async (_name, text, make) => {
  const company = { ...fullCompanyInfo, assinaturaDataUrl: 'data:image/png;base64,AAAA' };
  expect(joinPages(await readPdf(await make(company)))).toContain(text);
  // An unused console shows that the document was made without reaching the catch in
  // `answerBytes`.
  expect(console.error).not.toHaveBeenCalled();
});

test.each(exports)(
  '%s: a failure answers empty bytes and names the document in the console',
  async (name, _text, make) => {
    // An object where text belongs makes the building throw; `as never` gets it past the type
    // check.
    const company = { ...plainCompanyInfo, nomeEmpresa: { broken: true } as never };
    expect((await make(company)).length).toBe(0);
    expect(console.error).toHaveBeenCalledExactlyOnceWith(`[premium] ${name} falhou:`, expect.any(Error));
  },
);

test('a photo that cannot be read keeps its page', async () => {
  const damaged = { pointId: '1', dataUrl: 'data:image/jpeg;base64,AAAA', note: '' };
  // The damaged photo is entered last but expected first, so the pages do not follow the order of
  // the map.
  const pages = await readPdf(await exportPhotos(plainCompanyInfo, new Map([...photos, ['1', damaged]])));
  expect(pages[1]!.text).toContain('Fotografia 1 de 2');
  expect(pages[1]!.text).toContain('Fotografia não disponível para exibição.');
  expect(pages[2]!.text).toContain('LEGENDA / OBSERVAÇÃO Cerca');
});

test('an emoji is one box, and the words after it stand beside it', async () => {
  const info = { ...testPropertyInfo, nomeImovel: 'Sítio 🌱👩‍🌾' };
  const pages = await readPdf(await exportRequerimentoPdf(polygon, info, parsedData, plainCompanyInfo));
  // Two emoji in a row, the second joined from several code points, come out as a single box.
  expect(joinPages(pages)).toContain('denominado "Sítio □", matrícula');
  expect(pages.flatMap(findTextFaults)).toEqual([]);
});

test.each([
  ['report', exportLaudoTecnicoPdf],
  ['request', exportRequerimentoPdf],
  ['consent form', exportAnuenciaPdf],
])('a sentence on how vertices came about ends no line within a code: %s', async (_, make) => {
  const named = buildTestModel(30, { nameOf: sigefVertexName });
  // Changes nine of the thirty vertices, those at 1, 4, 7 and so on up to 25; 28 would fit the
  // pattern but is held back by the limit.
  const mixed = changeVertices(named, (_, i) =>
    i % 3 === 1 && i < 28 ? { ...unmeasured, source: 'traced' } : {},
  );
  const pages = await readPdf(
    await make(mixed, testPropertyInfo, buildTestParsedData(mixed), plainCompanyInfo),
  );
  const lines = pages.flatMap(({ items }) => items.map(({ text }) => text.trim()));
  expect(lines.join(' ')).toContain('DMW7-P-0127');
  // A code such as DMW7-P-0127 broken after a hyphen would leave a line ending in "-"; a dash
  // standing alone is let through by the length check.
  expect(lines.filter((line) => line.length > 1 && line.endsWith('-'))).toEqual([]);
});
