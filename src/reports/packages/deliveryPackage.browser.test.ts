/*
 * Checks the contents, names and reported outcome of delivery packages, with plans, memorials,
 * reports and the neighbour search replaced by mocks. `describeProject` supplies a survey,
 * `buildPackage` turns it into entries and an outcome, and the tests of the archive itself call
 * `buildPackageZip` and unpack the result. `beforeEach` puts the PDF mocks back to success, so a
 * test sets only the failure it is about. The SIGEF spreadsheet is built from its real template,
 * fetched over `window.fetch`.
 */
import { unzipSync } from 'fflate';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ZipEntry } from '../../core/files/zip';
import { buildMemorialModel } from '../../core/memorial/memorialModel';
import { renderMemorialText } from '../../core/memorial/memorialText';
import type { PhotoMap, SigefData } from '../../core/records';
import {
  buildMemorialPdfWithFallback,
  exportMemorialSigefPdfWithFallback,
} from '../../documents/exportMemorials';
import { exportPlanPdf, exportPlantaSigefPdf } from '../../documents/exportPlans';
import {
  buildTestModel,
  plainCompanyInfo,
  testCoordinateSystem,
  testPropertyInfo,
  testSatelliteDataUrl,
} from '../../documents/surveys.testkit';
import type { ExportProject } from '../exportProject';
import { buildDeliveryPackage, buildPackageZip, type DeliveryPackageRequest } from './deliveryPackage';
import { completePackage, type DeliveryPresetId, deliveryPackagePresets } from './deliveryPresets';

// The real documents have tests of their own; here each is a few bytes that can be told apart, or fails.
vi.mock('../../documents/exportPlans', () => ({
  captureProjectSatelliteImage: vi.fn(async () => null),
  exportPlanPdf: vi.fn(),
  exportPlantaSigefPdf: vi.fn(),
}));
// The background is left undefined, which does no harm here because the plan exporter that would
// draw it is a mock as well.
vi.mock('../../documents/plans/sigef/sigefSurroundings', () => ({ buildSigefPlanBackground: vi.fn() }));
// The search finds no parcels and reports one source as unread, so making a SIGEF plan always adds
// the warning that names CAR.
vi.mock('../../registries/neighbourParcels', () => ({
  findNeighbourParcels: vi.fn(async () => ({ parcels: [], unread: ['CAR'] })),
}));
// One byte is enough, but not none: an empty result would count as a failed document.
vi.mock('../reportPdfs', () => {
  const makeReport = async () => new Uint8Array([1]);
  return { renderReport: makeReport, renderPhotoReport: makeReport };
});
// These give undefined until `beforeEach` sets their results.
vi.mock('../../documents/exportMemorials', () => ({
  buildMemorialPdfWithFallback: vi.fn(),
  exportMemorialSigefPdfWithFallback: vi.fn(),
}));

const bytes = (text: string) => new TextEncoder().encode(text);
/**
 * The answers that let the spreadsheet in. Tests that need it held back spread this and change one
 * code.
 */
const complete: SigefData = { cns: '0024237', metodoPosicionamento: 'PG3', tipoLimite: 'LA1', sncr: '' };

// Results set on a mock outlive the test that set them, so all four are set anew each time. Errors
// are expected in several tests, hence the silent `console.error`.
beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.mocked(exportPlanPdf).mockResolvedValue(bytes('plan'));
  vi.mocked(exportPlantaSigefPdf).mockResolvedValue(bytes('sigef plan'));
  vi.mocked(buildMemorialPdfWithFallback).mockResolvedValue(bytes('memorial'));
  vi.mocked(exportMemorialSigefPdfWithFallback).mockResolvedValue(bytes('sigef'));
});

/**
 * By default a project with a photo and a name that has spaces, accents and a digit; the tests of
 * naming pass another name, and `hasPhoto` false gives an empty photo map.
 */
function describeProject(name = 'Sítio Três Irmãos 2', hasPhoto = true): ExportProject {
  const polygon = buildTestModel(4);
  const info = { ...testPropertyInfo, nomeImovel: name };
  const { id } = polygon.vertices[0]!;
  // The vertex id is both the key and the `pointId`, which ties the picture to a point that exists
  // in the polygon.
  const photos: PhotoMap = new Map(
    hasPhoto ? [[id, { pointId: id, dataUrl: testSatelliteDataUrl, note: '' }]] : [],
  );
  // The points of the survey are the polygon's own vertices, so both describe the same land.
  return {
    polygon,
    info,
    parsedData: {
      info: { name: '', coordinateSystem: testCoordinateSystem, distanceUnit: 'm' },
      points: polygon.vertices,
      format: 'LS7',
    },
    memorial: renderMemorialText(polygon, info, testCoordinateSystem),
    companyInfo: plainCompanyInfo,
    photos,
  };
}

const namesOf = (entries: readonly ZipEntry[]) => entries.map(({ name }) => name);
/**
 * Looks for the end of the name, so neither folder nor prefix matters. If nothing matches, the
 * cast lets undefined through and the assertion on the text fails.
 */
const textOf = (entries: readonly ZipEntry[], name: string) =>
  entries.find((entry) => entry.name.endsWith(name))?.content as string;

/**
 * What is in `more` wins over the defaults, the preset included: one test passes `cliente` as the
 * id and replaces it with `completePackage`.
 */
function buildPackage(id: DeliveryPresetId, more: Partial<DeliveryPackageRequest> = {}) {
  const pkg = deliveryPackagePresets.find((preset) => preset.id === id)!;
  return buildDeliveryPackage({ ...describeProject(), pkg, ...more });
}

test('the complete package holds every document in its place', async () => {
  const shares: number[] = [];
  // Everything except the entries is gathered in `outcome`, so the comparison below would also
  // notice a field that was not expected.
  const { entries, ...outcome } = await buildPackage('completo', {
    sigefProvided: complete,
    onProgress: (share) => shares.push(share),
  });
  // The order counts: the PDFs at the root come first, then `extras/`, then `documentos/`.
  expect(namesOf(entries)).toEqual([
    'SÍTIO_TRÊS_IRMÃOS_2_PLANTA.pdf',
    'SÍTIO_TRÊS_IRMÃOS_2_MEMORIAL.pdf',
    'SÍTIO_TRÊS_IRMÃOS_2_PLANTA_SIGEF.pdf',
    'SÍTIO_TRÊS_IRMÃOS_2_RELATORIO_GNSS.pdf',
    'SÍTIO_TRÊS_IRMÃOS_2_LAUDO_TECNICO.pdf',
    'SÍTIO_TRÊS_IRMÃOS_2_ANUENCIA.pdf',
    'SÍTIO_TRÊS_IRMÃOS_2_REQUERIMENTO.pdf',
    'SÍTIO_TRÊS_IRMÃOS_2_FOTOS.pdf',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_PLANTA.html',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_MEMORIAL.html',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_MEMORIAL.txt',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_PERIMETRO.csv',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_PONTOS.csv',
    'extras/SÍTIO_TRÊS_IRMÃOS_2.kml',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_DIAGNOSTICO.html',
    'documentos/planilha-sigef-SÍTIO_TRÊS_IRMÃOS_2.ods',
    'documentos/memorial-sigef-incra-SÍTIO_TRÊS_IRMÃOS_2.html',
    'documentos/memorial-sigef-incra-SÍTIO_TRÊS_IRMÃOS_2.txt',
    'documentos/memorial-sigef-incra-SÍTIO_TRÊS_IRMÃOS_2.pdf',
  ]);
  // Nothing failed, yet there is a warning and a gap. Vertices without an INCRA code are reported
  // as a gap but do not keep the spreadsheet out.
  expect(outcome).toEqual({
    failedFiles: [],
    warnings: [
      expect.stringContaining('Podem faltar confrontantes na Planta SIGEF: não foi possível ler CAR'),
    ],
    sheetStatus: { type: 'included', gaps: ['Código do INCRA, como ABCD-M-0001: todos os vértices'] },
    memorialStatus: { type: 'included' },
  });
  // The picture, eight PDFs, and both documents for SIGEF.
  expect(shares).toHaveLength(11);
  // The steps add up as 1 + 8 + 2 = 11, and the last one must reach exactly 1 for the bar to fill.
  expect(shares.at(-1)).toBe(1);
});

// A blank name becomes `PROJETO`; a name that has characters, but none fit for a file, becomes
// `IMOVEL`. The prefix is put in front as given, so `Lote-3/` becomes a folder. Only the first
// entry is compared.
test.each<[string, DeliveryPresetId, Partial<DeliveryPackageRequest>, string[]]>([
  ['a lot of a subdivision', 'cliente', { prefix: 'Lote-3/' }, ['Lote-3/SÍTIO_TRÊS_IRMÃOS_2_PLANTA.pdf']],
  ['a blank property name', 'cliente', { ...describeProject(' ') }, ['PROJETO_PLANTA.pdf']],
  ['a name of symbols alone', 'cliente', { ...describeProject('***') }, ['IMOVEL_PLANTA.pdf']],
])('names of %s', async (_, id, more, [first]) => {
  expect(namesOf((await buildPackage(id, more)).entries)[0]).toBe(first);
});

test('a package says what its SIGEF spreadsheet lacks', async () => {
  const unanswered = await buildPackage('rural-sigef');
  expect(textOf(unanswered.entries, 'PENDENCIAS-SIGEF.txt')).toContain('CNS do cartório');
  // `X` is filled in but is not a valid code, so the note quotes it back instead of calling the
  // field missing.
  const incomplete = await buildPackage('rural-sigef', { sigefProvided: { ...complete, tipoLimite: 'X' } });
  expect(textOf(incomplete.entries, 'PENDENCIAS-SIGEF.txt')).toContain(
    '  • Tipo de limite: código SIGEF inválido: "X"',
  );
  expect(incomplete.sheetStatus?.type).toBe('pending');
  // A preset without SIGEF documents must not carry a note about them either.
  expect(namesOf((await buildPackage('cartorio')).entries).join()).not.toContain('documentos/');
});

test('a package goes out without what failed, and names it', async () => {
  // The plan resolves, but with no bytes, and must be treated as failed all the same. The 503
  // makes the spreadsheet fail for a different reason, so both kinds appear in one outcome.
  vi.mocked(exportPlanPdf).mockResolvedValue(new Uint8Array());
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response('', { status: 503 }));
  const { entries, sheetStatus, failedFiles } = await buildPackage('rural-sigef', {
    sigefProvided: complete,
  });
  // Done before the assertions, so a failing one cannot leave the broken `fetch` in place for the
  // tests that follow.
  vi.mocked(window.fetch).mockRestore();
  expect(failedFiles).toEqual(['Planta Topográfica (PDF)']);
  expect(namesOf(entries)[0]).toBe('SÍTIO_TRÊS_IRMÃOS_2_MEMORIAL.pdf');
  const msg = 'Falha ao carregar template SIGEF (HTTP 503)';
  // A failed SIGEF document is told through its status and its note in the ZIP, not through
  // `failedFiles`, which holds only the plan.
  expect(sheetStatus).toEqual({ type: 'error', msg });
  expect(textOf(entries, 'PENDENCIAS-SIGEF.txt')).toContain(`Erro ao gerar: ${msg}\n\nComplete`);
});

// A rejected promise has the same effect as an empty result: the document is named and the rest
// goes out.
test('one document that cannot be made does not cost the others', async () => {
  vi.mocked(exportPlanPdf).mockRejectedValue(new Error('sem memória'));
  const { entries, failedFiles } = await buildPackage('cliente');
  expect(failedFiles).toEqual(['Planta Topográfica (PDF)']);
  expect(namesOf(entries)).toEqual(['SÍTIO_TRÊS_IRMÃOS_2_MEMORIAL.pdf']);

  // The plan still rejects from above, so now both PDFs fail. `buildPackageZip` then rejects
  // rather than hand over a ZIP with nothing in it.
  vi.mocked(buildMemorialPdfWithFallback).mockRejectedValue(new Error('sem memória'));
  const pkg = deliveryPackagePresets[0]!;
  await expect(buildPackageZip({ ...describeProject(), pkg })).rejects.toThrow();
});

// The vertices get small local coordinates in place of real ones. The square keeps them off one
// straight line: (1000, 5000), (1009, 5001), (1018, 5004).
test('a package has no KML of a survey that is placed nowhere, and says why', async () => {
  const placed = describeProject();
  const vertices = placed.polygon.vertices.map((vertex, i) => ({
    ...vertex,
    e: 1000 + 9 * i,
    n: 5000 + i * i,
  }));
  // The polygon is rebuilt from the moved vertices, so its derived values match them. The complete
  // preset replaces `cliente` because the KML is expected in it.
  const { entries, warnings, failedFiles } = await buildPackage('cliente', {
    polygon: buildMemorialModel(vertices, []),
    pkg: completePackage,
  });
  expect(namesOf(entries).filter((name) => name.endsWith('.kml'))).toEqual([]);
  expect(warnings.join()).toContain('Não há KML');
  // These would be said to be worth another try.
  expect(failedFiles).toEqual([]);
});

// The blank name shows in three ways: `PROJETO` for the archive and the plan, `IMOVEL` for the
// spreadsheet, and a memorial left pending because the name is required there.
test('the ZIP of an unnamed property lists what the SIGEF memorial lacks', async () => {
  const project = describeProject(' ', false);
  const { file, memorialStatus } = await buildPackageZip({
    ...project,
    pkg: completePackage,
    sigefProvided: complete,
  });
  const files = unzipSync(new Uint8Array(await (file.data as Blob).arrayBuffer()));
  expect(file.filename).toBe('PROJETO_COMPLETO.zip');
  expect(Object.keys(files)).toEqual(
    expect.arrayContaining(['PROJETO_PLANTA.pdf', 'documentos/planilha-sigef-IMOVEL.ods']),
  );
  expect(memorialStatus).toEqual({ type: 'pending', pendentes: ['Imóvel (denominação)'] });
  // Compared whole, line breaks included, as this text is what the recipient reads in place of the
  // memorial.
  expect(new TextDecoder().decode(files['documentos/PENDENCIAS-MEMORIAL-SIGEF.txt'])).toBe(
    `MEMORIAL SIGEF/INCRA — PENDÊNCIAS

Preencha os campos obrigatórios para incluir o Memorial SIGEF/INCRA no próximo ZIP:

• Imóvel (denominação)
`,
  );
});

// Only the PDF fails, but the HTML and the text of the memorial must not go out without it. The
// two statuses stay independent: the spreadsheet is pending for its missing method, the memorial
// is an error.
test('a SIGEF memorial that fails leaves none of its files', async () => {
  vi.mocked(exportMemorialSigefPdfWithFallback).mockRejectedValue(new Error('sem fontes'));
  const { entries, sheetStatus, memorialStatus } = await buildPackage('completo', {
    sigefProvided: { ...complete, metodoPosicionamento: '' },
  });
  expect(sheetStatus).toEqual({
    type: 'pending',
    pendentes: ['Método de posicionamento: obrigatório (código SIGEF, ex.: PG6)'],
  });
  expect(memorialStatus).toEqual({ type: 'error', msg: 'sem fontes' });
  // Each document that is left out has its own note in the folder, and nothing else may be there.
  expect(namesOf(entries).filter((name) => name.startsWith('documentos/'))).toEqual([
    'documentos/PENDENCIAS-SIGEF.txt',
    'documentos/PENDENCIAS-MEMORIAL-SIGEF.txt',
  ]);
});
