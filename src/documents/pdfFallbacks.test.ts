/*
 * Checks what a reader still gets when a themed document can't be made, and how the plain layouts
 * break their pages. The fallback tests replace single entries of `documentMakers` with failing
 * ones, then read the finished PDF back as text to tell which version came out. Console errors are
 * caught before each test, so a test can compare the exact complaints. The last tests call the
 * plain layouts directly and look at their items, without making a PDF.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buildDocumentContext } from '../core/memorial/documentContext';
import { renderMemorialText } from '../core/memorial/memorialText';
import type { CompanyInfo } from '../core/records';
import { MemoryStorage } from '../platform/store/memoryStorage.testkit';
import { saveProfileSignature } from '../project/signature';
import { documentMakers } from './documentMakers';
import { buildMemorialPdfWithFallback, exportMemorialSigefPdfWithFallback } from './exportMemorials';
import { buildPlanRenderOptions, exportPlanPdf } from './exportPlans';
import { layoutPlainMemorial } from './memorials/memorialPlain';
import { layoutPlainSigefMemorial } from './memorials/sigef/memorialSigefPlain';
import { MemorialSigefPendingError } from './memorials/sigef/memorialSigefReadiness';
import { joinPages, readPdf } from './pdf.testkit';
import {
  buildTestCapture,
  buildTestModel,
  fullCompanyInfo,
  longPropertyInfo,
  plainCompanyInfo,
  testCoordinateSystem,
  testPropertyInfo,
} from './surveys.testkit';

const model = buildTestModel(5);
const facts = [model, testPropertyInfo, testCoordinateSystem] as const;
/**
 * Stands for a picture that can't be read: the tests expect documents to come out in spite of it.
 */
const brokenPicture = 'data:image/png;base64,AAAA';

let complaints: ReturnType<typeof vi.spyOn>;

beforeEach(() => {
  complaints = vi.spyOn(console, 'error').mockImplementation(() => undefined);
});

// This also gives `documentMakers` its real makers back; otherwise a maker broken in one test
// would fail in the next.
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * The memorial text is made from the same facts as the document, so both versions tell of one
 * property.
 */
function buildMemorial(company: CompanyInfo) {
  return buildMemorialPdfWithFallback(...facts, company, renderMemorialText(...facts));
}

// 'Resumo Técnico' tells the two versions apart: it must be in the themed memorial and missing
// from the plain one.
test('a letterhead that cannot be read counts as none, and a themed memorial that fails gives the plain one', async () => {
  const company = { ...fullCompanyInfo, timbreA4DataUrl: brokenPicture };
  const themed = joinPages(await readPdf(await buildMemorial(company)));
  expect(themed).toContain('Resumo Técnico');
  expect(complaints).not.toHaveBeenCalled();
  vi.spyOn(documentMakers, 'memorial').mockRejectedValue(new Error('engine broke'));
  const plain = joinPages(await readPdf(await buildMemorial(company)));
  expect(plain).not.toContain('Resumo Técnico');
  expect(plain).toContain('Quadro de Alinhamentos');
  // The whole list of calls is compared, so the failed engine must be reported exactly once and
  // the unreadable letterhead must add no complaint of its own.
  expect(complaints.mock.calls).toEqual([
    ['[premium] memorial falhou, usando fallback antigo:', expect.any(Error)],
  ]);
});

test('a themed plan that fails is replaced by the classic one', async () => {
  const capture = buildTestCapture(model.vertices);
  const themed = joinPages(await readPdf(await exportPlanPdf(...facts, fullCompanyInfo, capture)));
  vi.spyOn(documentMakers, 'premiumPlan').mockRejectedValue(new Error('engine broke'));
  // The classic plan gets an unreadable stamp as well, so the fallback has to cope with a bad
  // picture while it stands in for the themed plan.
  const company = { ...plainCompanyInfo, carimboDataUrl: brokenPicture };
  const classic = joinPages(await readPdf(await exportPlanPdf(...facts, company, capture)));
  expect(classic).not.toBe(themed);
  expect(classic).toContain('Fazenda Boa Esperança');
  expect(complaints.mock.calls).toEqual([
    ['[premium] planta falhou, usando fallback antigo:', expect.any(Error)],
  ]);
});

test('the SIGEF memorial falls back to plain type, but never hides what is pending', async () => {
  const context = buildDocumentContext({
    polygon: model,
    info: testPropertyInfo,
    companyInfo: fullCompanyInfo,
    parsedData: {
      info: { name: 'Levantamento', coordinateSystem: testCoordinateSystem, distanceUnit: 'm' },
      points: model.vertices,
      format: 'LS7',
    },
  });
  const typeset = vi.spyOn(documentMakers, 'memorialSigef');
  // Only the first call fails. The spy stays in place after it and goes on counting for the check
  // at the end.
  typeset.mockRejectedValueOnce(new Error('engine broke'));
  const plain = joinPages(await readPdf(await exportMemorialSigefPdfWithFallback(context)));
  expect(plain).toContain('Padrão INCRA/SIGEF');
  // An empty `art` is enough to leave the memorial pending. The error has to reach the caller
  // instead of turning into a plain document.
  const pending = { ...context, imovel: { ...testPropertyInfo, art: '' } };
  await expect(exportMemorialSigefPdfWithFallback(pending)).rejects.toThrow(MemorialSigefPendingError);
  // Still the one call from the first export: the pending memorial was refused before the
  // typesetter was asked.
  expect(typeset).toHaveBeenCalledTimes(1);
});

test('a plan that nobody answers for yet carries no stored signature', () => {
  // Restoring mocks doesn't remove a stubbed global, hence the separate call at the end of this
  // test.
  vi.stubGlobal('localStorage', new MemoryStorage());
  saveProfileSignature('data:image/png;base64,AAAA');
  expect(buildPlanRenderOptions(null, null).assinaturaDataUrl).toBeUndefined();
  expect(buildPlanRenderOptions(plainCompanyInfo, null).assinaturaDataUrl).toBeDefined();
  vi.unstubAllGlobals();
});

test('two dozen heirs can be read on the plain memorial', () => {
  const heirs = Array.from({ length: 24 }, (_, i) => `José Antônio da Silva Pereira ${i + 1}`);
  const info = { ...testPropertyInfo, proprietario: heirs.join(', ') };
  const [page] = layoutPlainMemorial(model, info, testCoordinateSystem, '');
  const texts = page!.filter((item) => item.kind === 'text');
  const lines = texts.filter(({ text }) => text.includes('José'));
  // Joined again, the lines must give the whole list, so no heir is cut off. Only lines with
  // 'José' are collected, so a line holding just the rest of a name would break the match too.
  expect(lines.map(({ text }) => text).join(' ')).toBe(info.proprietario);
  expect(Math.min(...lines.map(({ size }) => size))).toBe(9);
  // The next caption must come more than 3 units after the last line of heirs, so the long list
  // has to push it along instead of running into it.
  expect(texts.find(({ text }) => text === 'CPF/CNPJ')!.y).toBeGreaterThan(lines.at(-1)!.y + 3);
});

const nothingMeasured = { solution: '', pdop: 0, hrms: 0, vrms: 0 };

test('no page of the plain SIGEF memorial parts the signature from its title', () => {
  // Each further vertex moves what follows the table, so the run from 3 to 80 brings the end of
  // the text to many different heights on the page.
  for (let count = 3; count <= 80; count += 1) {
    const { vertices, ...polygon } = buildTestModel(count);
    const traced = vertices.map((vertex) => ({ ...vertex, ...nothingMeasured, source: 'traced' as const }));
    const context = buildDocumentContext({
      polygon: { ...polygon, vertices: traced },
      info: longPropertyInfo,
      companyInfo: fullCompanyInfo,
      parsedData: {
        info: { name: '', coordinateSystem: testCoordinateSystem, distanceUnit: 'm' },
        points: traced,
        format: 'LS7',
      },
    });
    const lastTexts = layoutPlainSigefMemorial(context, { metodoPosicionamento: 'PB2' })
      .at(-1)!
      .flatMap((item) => (item.kind === 'text' ? [item.text] : []));
    // Both texts must be on the last page, in whatever order. If a page break came between them,
    // one would be missing here.
    expect(lastTexts).toEqual(expect.arrayContaining(['RESPONSÁVEL TÉCNICO', 'Responsável Técnico']));
  }
});

test('no page of a plain memorial ends with a title or a table head', () => {
  for (let count = 3; count <= 80; count += 1) {
    const polygon = buildTestModel(count);
    const text = renderMemorialText(polygon, testPropertyInfo, testCoordinateSystem);
    const info = { name: '', coordinateSystem: testCoordinateSystem, distanceUnit: 'm' };
    const context = buildDocumentContext({
      polygon,
      info: testPropertyInfo,
      companyInfo: fullCompanyInfo,
      parsedData: { info, points: polygon.vertices, format: 'LS7' },
    });
    for (const pages of [
      layoutPlainMemorial(polygon, testPropertyInfo, testCoordinateSystem, text, fullCompanyInfo),
      layoutPlainSigefMemorial(context),
    ]) {
      // The last page is left out, as nothing follows it. Texts at a `y` of 280 or more don't
      // count, so what stands at the foot of the page can't hide a title above it.
      const lastTexts = pages.slice(0, -1).map((page) => {
        const texts = page.filter((item) => item.kind === 'text').filter(({ y }) => y < 280);
        return texts.at(-1)!.text;
      });
      // 'Confrontante' must match as a whole text, the others only as a beginning. Comparing the
      // matches with an empty list shows the offending titles when the test fails.
      expect(lastTexts.filter((last) => /^(Quadro|QUADRO|Vértice|Alt\.|Confrontante$)/.test(last))).toEqual(
        [],
      );
    }
  }
});
