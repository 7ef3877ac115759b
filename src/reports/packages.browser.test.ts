/*
 * Checks what goes into two kinds of ZIP with the PDF makers replaced by mocks, so only the choice
 * of files, their names and the handling of failures are under test. A project from
 * `describeProject` goes through `buildPackage` to a list of entries, or through `openZip` to a
 * finished archive that is unpacked again. The mocks are shared by the whole module: `beforeEach`
 * makes them succeed, and a test that needs a failure overrides one before it builds. The SIGEF
 * spreadsheet is not mocked, so its template is really fetched unless a test replaces `fetch`.
 */
import { unzipSync } from 'fflate';
import { beforeEach, expect, test, vi } from 'vitest';
import { renderMemorialText } from '../core/memorial';
import type { PhotoMap, SigefData } from '../core/records';
import type { ZipEntry } from '../core/zip';
import { buildMemorialPdfWithFallback, exportMemorialSigefPdfWithFallback } from '../documents/memorialPdfs';
import { exportPlanPdf } from '../documents/planPdfs';
import {
  buildTestModel,
  plainCompanyInfo,
  testCoordinateSystem,
  testPropertyInfo,
  testSatelliteDataUrl,
} from '../documents/testSurveys';
import { buildCompleteZip } from './completeZip';
import { buildDeliveryPackage, type DeliveryPackageRequest } from './deliveryPackage';
import { type DeliveryPresetId, deliveryPackagePresets } from './deliveryPresets';
import type { ExportProject } from './exportProject';

// The real documents have tests of their own; here each is a few bytes that can be told apart, or fails.
vi.mock('../documents/planPdfs', () => ({
  captureProjectSatelliteImage: vi.fn(async () => null),
  exportPlanPdf: vi.fn(),
}));
// Vitest lifts these calls above the imports, so the builders under test receive the mocks too. A
// bare `vi.fn()` gives undefined until `beforeEach` sets its result.
vi.mock('../documents/memorialPdfs', () => ({
  buildMemorialPdfWithFallback: vi.fn(),
  exportMemorialSigefPdfWithFallback: vi.fn(),
}));

const bytes = (text: string) => new TextEncoder().encode(text);
/**
 * Answers with which the spreadsheet is expected to be included. Tests spread this and spoil one
 * field to get a pending one.
 */
const complete: SigefData = { cns: '0024237', metodoPosicionamento: 'PG3', tipoLimite: 'LA1', sncr: '' };

// A result set with `mockResolvedValue` or `mockRejectedValue` stays until it is replaced, so each
// test starts by setting all three again. Without this, a failure set up in one test would reach
// the next. `console.error` is silenced because failures are provoked on purpose.
beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.mocked(exportPlanPdf).mockResolvedValue(bytes('plan'));
  vi.mocked(buildMemorialPdfWithFallback).mockResolvedValue(bytes('memorial'));
  vi.mocked(exportMemorialSigefPdfWithFallback).mockResolvedValue(bytes('sigef'));
});

/**
 * The default name has spaces and accents, to show that files keep the accents, turn to capitals
 * and get underscores: `SÍTIO_TRÊS_IRMÃOS_2`.
 */
function describeProject(name = 'Sítio Três Irmãos 2', hasPhoto = true): ExportProject {
  const polygon = buildTestModel(4);
  const info = { ...testPropertyInfo, nomeImovel: name };
  const { id } = polygon.vertices[0]!;
  // The photo belongs to the first vertex: the map key and `pointId` must be the same id. With
  // `hasPhoto` false the map is empty, not absent.
  const photos: PhotoMap = new Map(
    hasPhoto ? [[id, { pointId: id, dataUrl: testSatelliteDataUrl, note: '' }]] : [],
  );
  // The memorial text is rendered from the same polygon and info, so the documents of one project
  // agree with each other.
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
 * Matching the end of the name lets a test leave out the folder. The cast hides a missing entry
 * from the type checker; `toContain` then fails on undefined.
 */
const textOf = (entries: readonly ZipEntry[], name: string) =>
  entries.find((entry) => entry.name.endsWith(name))?.content as string;

/**
 * `more` is spread last, so it can replace the preset or any part of the default project, as the
 * naming tests do with a whole other project.
 */
function buildPackage(id: DeliveryPresetId, more: Partial<DeliveryPackageRequest> = {}) {
  const pkg = deliveryPackagePresets.find((preset) => preset.id === id)!;
  return buildDeliveryPackage({ ...describeProject(), pkg, ...more });
}

// `toEqual` compares arrays in order, so this fixes the sequence of the entries as well as their
// folders.
test('the complete package holds every file in its place', async () => {
  const shares: number[] = [];
  const { entries, sigefError, failedFiles } = await buildPackage('completo', {
    sigefProvided: complete,
    onProgress: (share) => shares.push(share),
  });
  expect(namesOf(entries)).toEqual([
    'SÍTIO_TRÊS_IRMÃOS_2_PLANTA.pdf',
    'SÍTIO_TRÊS_IRMÃOS_2_MEMORIAL.pdf',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_PLANTA.html',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_MEMORIAL.html',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_MEMORIAL.txt',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_PERIMETRO.csv',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_PONTOS.csv',
    'extras/SÍTIO_TRÊS_IRMÃOS_2.kml',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_DIAGNOSTICO.html',
    'extras/SÍTIO_TRÊS_IRMÃOS_2_GNSS.html',
    'SÍTIO_TRÊS_IRMÃOS_2_FOTOS.pdf',
    'documentos/planilha-sigef-SÍTIO_TRÊS_IRMÃOS_2.ods',
  ]);
  expect([sigefError, failedFiles]).toEqual([undefined, []]);
  // Four steps are reported, each after another quarter: 1/4, 2/4, 3/4, and 1 at the end.
  expect(shares).toEqual([0.25, 0.5, 0.75, 1]);
});

// Two fallbacks are told apart. A blank name gives `PROJETO`, while `***` is not blank but leaves
// nothing usable in a file name and gives `IMOVEL`. The prefix goes in front unchanged, so its
// slash makes a folder.
test.each<[string, DeliveryPresetId, Partial<DeliveryPackageRequest>, string[]]>([
  ['a lot of a subdivision', 'cliente', { prefix: 'Lote-3/' }, ['Lote-3/SÍTIO_TRÊS_IRMÃOS_2_PLANTA.pdf']],
  ['a blank property name', 'cliente', { ...describeProject(' ') }, ['PROJETO_PLANTA.pdf']],
  ['a name of symbols alone', 'cliente', { ...describeProject('***') }, ['IMOVEL_PLANTA.pdf']],
])('names of %s', async (_, id, more, [first]) => {
  expect(namesOf((await buildPackage(id, more)).entries)[0]).toBe(first);
});

test('a package says what its SIGEF spreadsheet lacks', async () => {
  const unanswered = await buildPackage('rural-sigef');
  expect(textOf(unanswered.entries, 'PENDENCIAS-SIGEF.txt')).toContain(
    '  • Dados SIGEF não informados — acesse a tela de Exportação e preencha a seção SIGEF\n\nComplete',
  );
  const incomplete = await buildPackage('rural-sigef', { sigefProvided: { ...complete, tipoLimite: 'X' } });
  expect(textOf(incomplete.entries, 'PENDENCIAS-SIGEF.txt')).toContain(
    '  • tipoLimite: código SIGEF inválido: "X"',
  );
  // A code that is not accepted counts as something to complete, not as an error, so `sigefError`
  // stays unset.
  expect(incomplete.sigefError).toBeUndefined();
  // This preset has no SIGEF part, so not even a note on pending data may appear in it.
  expect(namesOf((await buildPackage('cartorio')).entries).join()).not.toContain('documentos/');
});

test('a package goes out without what failed, and names it', async () => {
  // An empty result counts as a failure even though the promise resolves. The 503 below makes the
  // spreadsheet template fail in the same run.
  vi.mocked(exportPlanPdf).mockResolvedValue(new Uint8Array());
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response('', { status: 503 }));
  const { entries, sigefError, failedFiles } = await buildPackage('rural-sigef', { sigefProvided: complete });
  // Restored ahead of the assertions, so that one that fails does not leave the 503 to later
  // tests.
  vi.mocked(window.fetch).mockRestore();
  expect(failedFiles).toEqual(['Planta Topográfica (PDF)']);
  // The memorial moves up to first place: a failed file leaves no empty entry behind.
  expect(namesOf(entries)[0]).toBe('SÍTIO_TRÊS_IRMÃOS_2_MEMORIAL.pdf');
  expect(sigefError).toBe('Falha ao carregar template SIGEF (HTTP 503)');
  expect(textOf(entries, 'PENDENCIAS-SIGEF.txt')).toContain(`Erro ao gerar: ${sigefError}\n\nComplete`);
});

/**
 * Reads the archive back from its Blob into a map from path to bytes, so the tests see what a
 * recipient would unpack. What the builder returns besides the file is passed on as it is.
 */
async function openZip(project: ExportProject, sigef: SigefData) {
  const { file, ...statuses } = await buildCompleteZip(project, sigef);
  const files = unzipSync(new Uint8Array(await (file.data as Blob).arrayBuffer()));
  return { name: file.filename, files, ...statuses };
}

test('the complete ZIP of an unnamed property, its SIGEF documents included', async () => {
  const project = describeProject(' ', false);
  // `***` counts as a filled-in name, so the memorial can be included, while the blank name
  // further down leaves it pending.
  const named = { ...project, info: { ...project.info, nomeImovel: '***' } };
  const { name, files, sheetStatus, memorialStatus } = await openZip(named, complete);
  expect(name).toBe('IMOVEL_COMPLETO.zip');
  expect([sheetStatus.type, memorialStatus.type]).toEqual(['included', 'included']);
  // The first eight entries are skipped; those after them must be exactly these four.
  expect(Object.keys(files).slice(8)).toEqual([
    'documentos/planilha-sigef-IMOVEL.ods',
    'documentos/memorial-sigef-incra-IMOVEL.html',
    'documentos/memorial-sigef-incra-IMOVEL.txt',
    'documentos/memorial-sigef-incra-IMOVEL.pdf',
  ]);
  // With a blank name the fallbacks differ within one ZIP: the archive and the plan use `PROJETO`,
  // the spreadsheet uses `IMOVEL`.
  const unnamed = await openZip(project, complete);
  expect(unnamed.name).toBe('PROJETO_COMPLETO.zip');
  expect(Object.keys(unnamed.files)).toEqual(
    expect.arrayContaining(['PROJETO_PLANTA.pdf', 'documentos/planilha-sigef-IMOVEL.ods']),
  );
  expect(unnamed.memorialStatus).toEqual({ type: 'pending', pendentes: ['Imóvel (denominação)'] });
  expect(new TextDecoder().decode(unnamed.files['documentos/PENDENCIAS-MEMORIAL-SIGEF.txt'])).toBe(
    `MEMORIAL SIGEF/INCRA — PENDÊNCIAS

Preencha os campos obrigatórios para incluir o Memorial SIGEF/INCRA no próximo ZIP:

• Imóvel (denominação)
`,
  );
});

// Only the PDF of the SIGEF memorial is made to fail, yet its HTML and text must be gone too: the
// three go in together or not at all. The missing positioning method holds back the spreadsheet on
// its own account.
test('a SIGEF memorial that fails leaves none of its files, a missing plan stops the ZIP', async () => {
  vi.mocked(exportMemorialSigefPdfWithFallback).mockRejectedValue(new Error('sem fontes'));
  const { files, sheetStatus, memorialStatus } = await openZip(describeProject(), {
    ...complete,
    metodoPosicionamento: '',
  });
  expect(sheetStatus).toEqual({
    type: 'pending',
    pendentes: ['Método de posicionamento: obrigatório (código SIGEF, ex.: PG3)'],
  });
  expect(memorialStatus).toEqual({ type: 'error', msg: 'sem fontes' });
  expect(Object.keys(files).filter((name) => name.startsWith('documentos/'))).toEqual([
    'documentos/PENDENCIAS-SIGEF.txt',
    'documentos/PENDENCIAS-MEMORIAL-SIGEF.txt',
  ]);

  // `buildDeliveryPackage` goes on without an empty plan, but here the same empty result rejects
  // the whole ZIP, with `planta-pdf` in the message.
  vi.mocked(exportPlanPdf).mockResolvedValue(new Uint8Array());
  await expect(buildCompleteZip(describeProject(), complete)).rejects.toThrow('planta-pdf');
});
