import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { buildMemorialModel } from '../../core/memorial/memorialModel';
import { emptyPropertyInfo } from '../../core/memorial/propertyInfo';
import {
  buildTestModel,
  fullCompanyInfo,
  testCoordinateSystem,
  testPropertyInfo,
} from '../../documents/surveys.testkit';
import type { DeliveryResult, FileDelivery } from '../../platform/device/deliverFile';
import {
  AnalyticTableTab,
  buildAnalyticTablePdfFileName,
  buildMemorialPdfFileName,
  MemorialPremiumTab,
} from './DocumentTabs';

type Bytes = Uint8Array<ArrayBuffer>;

const renderMemorialPdf = vi.hoisted(() => vi.fn<() => Promise<Bytes>>());
const deliverFile = vi.hoisted(() => vi.fn<(file: FileDelivery) => Promise<DeliveryResult>>());
vi.mock('../../documents/exportPlans', () => ({ captureProjectSatelliteImage: async () => null }));
vi.mock('../../documents/exportMemorials', () => ({ renderMemorialPdf }));
vi.mock('../../platform/device/deliverFile', async (original) => ({
  ...(await original<typeof import('../../platform/device/deliverFile')>()),
  deliverFile,
}));

const { vertices } = buildTestModel(4);
const polygon = buildMemorialModel(vertices, ['', 'Estrada', 'Rio', 'Ana']);
const pdf = new TextEncoder().encode('%PDF-1.3');

beforeEach(() => {
  renderMemorialPdf.mockReset();
  deliverFile.mockReset();
});
afterEach(() => vi.unstubAllGlobals());

function memorialTab(info = testPropertyInfo) {
  return (
    <MemorialPremiumTab
      polygon={polygon}
      info={info}
      coordSystem={testCoordinateSystem}
      companyInfo={fullCompanyInfo}
    />
  );
}

test('a browser shows the newest PDF and lets go of its address', async () => {
  let finishOld: (bytes: Bytes) => void = () => {};
  renderMemorialPdf.mockReturnValueOnce(new Promise((resolve) => (finishOld = resolve)));
  renderMemorialPdf.mockResolvedValue(pdf);
  const tab = await render(memorialTab());
  await expect.element(page.getByText('Gerando prévia do Memorial Premium…')).toBeVisible();
  await vi.waitFor(() => expect(renderMemorialPdf).toHaveBeenCalledOnce());
  await tab.rerender(memorialTab({ ...testPropertyInfo }));

  const frame = page.getByTitle('Memorial Premium');
  await expect.element(frame).toBeInTheDocument();
  const address = (frame.element() as HTMLIFrameElement).src;
  const shown = await fetch(address);
  expect(shown.headers.get('content-type')).toBe('application/pdf');
  expect(await shown.text()).toBe('%PDF-1.3');

  finishOld(new Uint8Array([1]));
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect((frame.element() as HTMLIFrameElement).src).toBe(address);
  await tab.unmount();
  await expect(fetch(address)).rejects.toThrow();
});

test('when the PDF fails the document is shown as a page', async () => {
  renderMemorialPdf.mockRejectedValue(new Error('no engine'));
  await render(memorialTab());
  await expect.element(page.getByText('— prévia (o PDF pode ser gerado em Exportar).')).toBeVisible();
  const text = document.body.textContent;
  expect(text).toContain('situado no imóvel denominado "Fazenda Boa Esperança", no município de Goiânia/GO.');
  expect(text).toContain('confrontando com [confrontante], com azimute de');
  expect(text).toContain('confrontando com Ana, com azimute de');
  expect(text?.match(/, ponto inicial desta descrição, .*?, encerrando o perímetro\./)).not.toBeNull();
});

test('the phone hands the PDF over and says what went wrong', async () => {
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true });
  renderMemorialPdf.mockResolvedValue(pdf);
  await render(memorialTab());
  const open = page.getByRole('button', { name: 'Abrir Memorial Premium (PDF)' });
  deliverFile.mockResolvedValueOnce({ ok: false, error: 'Sem espaço no aparelho' });
  await open.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Sem espaço no aparelho');
  expect(deliverFile).toHaveBeenCalledWith({
    filename: 'memorial-fazenda-boa-esperanca.pdf',
    mimeType: 'application/pdf',
    data: pdf,
  });
  deliverFile.mockResolvedValueOnce({ ok: false, canceled: true, error: 'Compartilhamento cancelado' });
  await open.click();
  await expect.element(open).toBeEnabled();
  expect(page.getByRole('alert').query()).toBeNull();
});

test('the phone asks for no tap where there is no PDF', async () => {
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true });
  renderMemorialPdf.mockRejectedValueOnce(new Error('no engine'));
  const tab = await render(memorialTab());
  await expect.element(page.getByRole('button', { name: 'PDF indisponível — use Exportar' })).toBeDisabled();
  await expect
    .element(page.getByText('Abaixo, a prévia do Memorial Premium.', { exact: true }))
    .toBeVisible();
  renderMemorialPdf.mockResolvedValue(pdf);
  await tab.rerender(memorialTab({ ...testPropertyInfo }));
  await expect.element(page.getByText('Memorial Premium. Toque acima para abrir o PDF')).toBeVisible();
});

test.each([
  ['a browser without a PDF view', 'pdfViewerEnabled', false],
  ['an iPhone, whose browser would show the first page only,', 'standalone', false],
])('%s hands the PDF over too', async (_, property, value) => {
  Object.defineProperty(navigator, property, { value, configurable: true });
  onTestFinished(() => {
    Reflect.deleteProperty(navigator, property);
  });
  renderMemorialPdf.mockResolvedValue(pdf);
  await render(memorialTab());
  await expect.element(page.getByRole('button', { name: 'Abrir Memorial Premium (PDF)' })).toBeEnabled();
  await expect.element(page.getByRole('heading', { name: 'MEMORIAL DESCRITIVO' })).toBeVisible();
});

test.each([
  [testCoordinateSystem, '22S · MC -51°', /\d+°\d\d'\d\d\.\d{3}"S/],
  ['Sistema local', '—', /^—$/],
])('the analytic table of a survey in "%s"', async (coordinateSystem, zone, latitude) => {
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true });
  const info = { name: '', coordinateSystem, distanceUnit: 'm' };
  await render(
    <AnalyticTableTab
      polygon={polygon}
      info={testPropertyInfo}
      parsedData={{ info, points: vertices, format: 'LS7' }}
      companyInfo={fullCompanyInfo}
    />,
  );
  await expect.element(page.getByRole('button', { name: 'Abrir Tabela Analítica (PDF)' })).toBeEnabled();
  expect(page.getByText('Fuso / MC').element().nextSibling?.textContent).toBe(zone);
  expect(page.getByRole('row').nth(1).element().children[4]?.textContent).toMatch(latitude);
  await expect.element(page.getByRole('cell', { name: 'Confrontante não informado' })).toBeVisible();
});

test('file names take the letters of the property name', () => {
  const names = (nomeImovel: string) => {
    const info = { ...emptyPropertyInfo, nomeImovel };
    return [buildMemorialPdfFileName(info), buildAnalyticTablePdfFileName(info)];
  };
  expect(names('Fazenda Santa Fé')).toEqual([
    'memorial-fazenda-santa-fe.pdf',
    'tabela-analitica-fazenda-santa-fe.pdf',
  ]);
  expect(names('')).toEqual(['memorial-memorial.pdf', 'tabela-analitica-tabela.pdf']);
  expect(names('…')).toEqual(names(''));
});
