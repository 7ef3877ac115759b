/*
 * Drives the export and package screens in a real browser, from a click to the file name handed
 * over. Delivery is replaced outright, while the document makers, the neighbour lookup and the
 * error log are spied on and run their real code unless a test gives them a result. All tests
 * share one complete project and change just the part they are about. `beforeEach` empties the
 * record of deliveries, on which most of the checks on file names rest.
 */
import '../../ui/tokens.css';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { renderMemorialText } from '../../core/memorial/memorialText';
import type { PhotoMap } from '../../core/records';
import { buildMemorialPdfWithFallback, renderMemorialPdf } from '../../documents/exportMemorials';
import {
  captureProjectSatelliteImage,
  exportPlanPdf,
  exportPlantaSigefPdf,
} from '../../documents/exportPlans';
import { buildSigefPlanBackground } from '../../documents/plans/sigef/sigefSurroundings';
import {
  buildTestModel,
  fullCompanyInfo,
  testCoordinateSystem,
  testPropertyInfo,
  testSatelliteDataUrl,
  testSignatureDataUrl,
} from '../../documents/surveys.testkit';
import { deliverFile } from '../../platform/device/deliverFile';
import { logClientError } from '../../platform/logs/errorLog';
import { findNeighbourParcels } from '../../registries/neighbourParcels';
import { DeliveryPackageScreen } from '../packages/DeliveryPackageScreen';
import { renderReport } from '../reportPdfs';
import { ExportScreen } from './ExportScreen';

// Replaced by a factory, so no file is ever saved and each test decides how the delivery ends.
// Vitest moves these calls above the imports, so the screens get the mocked modules too.
vi.mock('../../platform/device/deliverFile', () => ({ deliverFile: vi.fn() }));
// With `spy: true` the real functions stay in place and their calls are recorded; a test can still
// override one of them.
vi.mock('../../platform/logs/errorLog', { spy: true });
vi.mock('../reportPdfs', { spy: true });
vi.mock('../../documents/exportMemorials', { spy: true });
vi.mock('../../documents/exportPlans', { spy: true });
vi.mock('../../documents/plans/sigef/sigefSurroundings', { spy: true });
vi.mock('../../registries/neighbourParcels', { spy: true });

const polygon = buildTestModel(5);
const noop = () => {};
/**
 * A few bytes are enough for a finished document, since these tests check names and messages, not
 * the pages.
 */
const somePdf = new Uint8Array([37, 80, 68, 70]);
/**
 * The photo map is keyed by vertex id, so the photo has to belong to a vertex that the polygon
 * really has.
 */
const photographed = polygon.vertices[0]!.id;
const onePhoto: PhotoMap = new Map([
  [photographed, { pointId: photographed, dataUrl: testSatelliteDataUrl, note: '' }],
]);
/**
 * Complete on purpose: with it the checklist finds nothing missing, so each gap in a test is one
 * that the test made. `as const` keeps the format a literal type, which the screen's props would
 * not accept as a plain string.
 */
const project = {
  polygon,
  info: testPropertyInfo,
  parsedData: {
    info: { name: '', coordinateSystem: testCoordinateSystem, distanceUnit: 'm' },
    points: polygon.vertices,
    format: 'LS7' as const,
  },
  memorial: renderMemorialText(polygon, testPropertyInfo, testCoordinateSystem),
  companyInfo: fullCompanyInfo,
  photos: new Map() as PhotoMap,
};
/**
 * A string matches part of the name and ignores case, so "Baixar Laudo Técnico" also finds the
 * button that ends in "(PDF)".
 */
const button = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * Reads the calls anew each time, so it can be polled. It lists what was handed to `deliverFile`,
 * including deliveries that were then cancelled or failed.
 */
const deliveredNames = () => vi.mocked(deliverFile).mock.calls.map(([{ filename }]) => filename);

// A reset also drops the recorded calls, so the names start empty in each test. By default
// delivery succeeds and there is no satellite picture, which keeps the tests off the map service.
// `renderReport` is reset so that the results one test sets do not reach the next.
beforeEach(() => {
  vi.mocked(deliverFile).mockReset().mockResolvedValue({ ok: true, method: 'web-download' });
  vi.mocked(captureProjectSatelliteImage).mockReset().mockResolvedValue(null);
  vi.mocked(renderReport).mockReset();
});

test('the checklist names what is missing and leads to the neighbours', async () => {
  const onEditConfrontantes = vi.fn();
  // A single space has to count as blank, so the first two sides lose their neighbour without
  // being empty strings.
  const segments = polygon.segments.map((side, i) => (i < 2 ? { ...side, confrontante: ' ' } : side));
  const screen = await render(
    <ExportScreen
      {...project}
      polygon={{ ...polygon, segments }}
      info={{ ...testPropertyInfo, nomeImovel: '' }}
      onEditConfrontantes={onEditConfrontantes}
      onBack={noop}
      onHome={noop}
    />,
  );
  await expect.element(page.getByText('Imóvel — 5 vértices')).toBeVisible();
  // Two items fail, the property name and the neighbours; the two blank sides together are one of
  // them.
  await expect.element(page.getByText('2 pendências encontradas')).toBeVisible();
  await button('Ir para Confrontantes (2 em branco)').click();
  expect(onEditConfrontantes).toHaveBeenCalledOnce();
  // With the name back, just the neighbours are blank. The cards then say they are ready and
  // mention the blanks, as neighbours alone hold nothing up.
  await screen.rerender(
    <ExportScreen {...project} polygon={{ ...polygon, segments }} onBack={noop} onHome={noop} />,
  );
  await expect.element(page.getByText('Pronto para gerar, com 2 confrontantes em branco')).toBeVisible();
  await screen.rerender(<ExportScreen {...project} onBack={noop} onHome={noop} />);
  await expect.element(page.getByText('Pronto para exportação')).toBeVisible();
});

test('what the documents lack is one list, each line with the way to its field', async () => {
  const onEditInfo = vi.fn();
  const info = { ...testPropertyInfo, matricula: '', cpfCnpj: '' };
  await render(<ExportScreen {...project} info={info} onEditInfo={onEditInfo} onBack={noop} onHome={noop} />);
  // This line stands in the general list, while CPF/CNPJ is found after the way to what is missing
  // has been followed.
  await button('Matrícula Ausente').click();
  await button('Ver o que falta').first().click();
  await button('CPF/CNPJ').click();
  // Compares all calls, so a line that led to a wrong field or fired twice would show up here.
  expect(onEditInfo.mock.calls).toEqual([['matricula'], ['cpfCnpj']]);
  // The CNS is asked for on this same screen, so its line moves the focus there and does not call
  // `onEditInfo`.
  await button('CNS do cartório').click();
  await expect.element(page.getByLabelText('CNS do Cartório')).toHaveFocus();
});

test('the way to what is missing leads to the first field also where SIGEF asks for nothing of its own', async () => {
  const info = { ...testPropertyInfo, matricula: '' };
  // With these answers SIGEF has no open line of its own, which leaves the registration number as
  // the one thing to lead to.
  const sigef = { cns: '0024237', metodoPosicionamento: 'PG3', tipoLimite: 'LA1', sncr: '' };
  // `onEditInfo` has to be given even though it does nothing: without it the missing line is plain
  // text and could not take the focus.
  await render(
    <ExportScreen
      {...project}
      info={info}
      initialSigefProvided={sigef}
      onEditInfo={noop}
      onBack={noop}
      onHome={noop}
    />,
  );
  await button('Ver o que falta').first().click();
  await expect.element(button('Matrícula Ausente')).toHaveFocus();
});

test('each document shows its own way: a failed one is told and never delivered', async () => {
  // Holds the resolver of the pending report, so the test decides when it is finished. The empty
  // function gives the variable a value before the mock has run.
  let finishReport = (_: Uint8Array<ArrayBuffer>) => {};
  vi.mocked(renderReport).mockImplementation((name) =>
    name === 'laudo'
      ? Promise.reject(new Error('carimbo ilegível'))
      : new Promise((resolve) => {
          finishReport = resolve;
        }),
  );
  await render(<ExportScreen {...project} onBack={noop} onHome={noop} />);

  // Started first and left unfinished, so the failure of the second report happens while this one
  // is still at work.
  await button('Baixar Relatório de Qualidade GNSS').click();
  await button('Baixar Laudo Técnico').click();
  const alert = page.getByRole('dialog', { name: 'Laudo Técnico (PDF)' });
  await expect.element(alert).toHaveTextContent('Não foi possível gerar este PDF agora.');
  // The user reads a general sentence; the cause goes to the log.
  expect(logClientError).toHaveBeenLastCalledWith('exportação falhou: carimbo ilegível');
  await button('Entendi').click();
  await expect.element(page.getByText('Não foi gerado')).toBeVisible();
  // The other report is still being made, which holds up nothing else.
  await expect.element(button('Baixar Pacote Completo ZIP')).toBeEnabled();
  // One report has failed and the other is still pending, so nothing may have been delivered yet.
  expect(deliveredNames()).toEqual([]);

  finishReport(somePdf);
  // The KML row lies in the folded group, which must be opened before its button can be clicked.
  await page.getByText('Planilhas, KML e outros formatos').click();
  await button('Baixar Polígono (KML)').click();
  // The order shows that the slow report arrives after the other one has failed, and that the
  // failed one never appears.
  await expect
    .poll(deliveredNames)
    .toEqual(['FAZENDA_BOA_ESPERANÇA_RELATORIO_GNSS.pdf', 'FAZENDA_BOA_ESPERANÇA.kml']);
  // `nth` counts from zero, so this waits for a second row that says it was downloaded.
  await expect.element(page.getByText('Baixado').nth(1)).toBeVisible();
});

test('a plan whose neighbours could not be looked up says so beside its download', async () => {
  vi.mocked(exportPlantaSigefPdf).mockResolvedValue(somePdf);
  vi.mocked(buildSigefPlanBackground).mockResolvedValue(undefined);
  // Holds for one lookup only, so the second download can be given a different answer.
  vi.mocked(findNeighbourParcels).mockResolvedValueOnce({ parcels: [], unread: ['CAR', 'SIGEF'] });
  await render(<ExportScreen {...project} onBack={noop} onHome={noop} />);
  const warning = page.getByText(
    'Podem faltar confrontantes na Planta SIGEF: não foi possível ler CAR e SIGEF.',
  );
  await button('Baixar Planta SIGEF (PDF)').click();
  await expect.element(warning).toBeVisible();
  // Nobody borders the property here either, but both registries were read, so an empty list is
  // now a real answer and needs no warning.
  vi.mocked(findNeighbourParcels).mockResolvedValueOnce({ parcels: [], unread: [] });
  await button('Baixar Planta SIGEF (PDF)').click();
  // Two deliveries prove that the warning did not hold back the first sheet. Waiting for the
  // second also makes sure the new lookup is over before the warning is looked for.
  await expect.poll(deliveredNames).toHaveLength(2);
  await expect.element(warning).not.toBeInTheDocument();
});

test('a share that the user closes is no failure, one that the phone refuses is', async () => {
  await render(<ExportScreen {...project} onBack={noop} onHome={noop} />);
  await page.getByText('Planilhas, KML e outros formatos').click();
  // `canceled` is what separates this from the failure below; both have `ok: false` and an error
  // text.
  vi.mocked(deliverFile).mockResolvedValue({ ok: false, canceled: true, error: 'cancelado' });
  await button('Baixar Todos os Pontos (CSV)').click();
  // Waits until the cancelled delivery has been tried; the row must then show its usual
  // description again.
  await expect.poll(deliveredNames).toHaveLength(1);
  await expect.element(page.getByText('Tabela completa com qualidade GNSS')).toBeVisible();
  // Without `canceled` the same result counts as a failure and opens a dialog.
  vi.mocked(deliverFile).mockResolvedValue({ ok: false, error: 'disk full' });
  await button('Baixar Todos os Pontos (CSV)').click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('não pôde ser salvo neste aparelho');
});

test('photo documents are offered when there are photos', async () => {
  const screen = await render(<ExportScreen {...project} onPhotoReport={noop} onBack={noop} onHome={noop} />);
  await expect.element(button('Adicionar Fotos aos Vértices')).toBeVisible();
  // Stands after a check that waits for the screen, so the absence is not just that of a page
  // still empty.
  await expect.element(button(/Fotográfico/)).not.toBeInTheDocument();
  await screen.rerender(
    <ExportScreen {...project} photos={onePhoto} onPhotoReport={noop} onBack={noop} onHome={noop} />,
  );
  await expect.element(button('Gerenciar Fotos (1)')).toBeVisible();
  // The singular form for a count of one.
  await expect.element(page.getByText('1 foto vinculada aos vértices')).toBeVisible();
});

test('SIGEF answers reach the project, the spreadsheet and the complete ZIP', async () => {
  const onSigefProvided = vi.fn();
  await render(
    <ExportScreen
      {...project}
      initialSigefProvided={{ cns: '', metodoPosicionamento: 'PG3', tipoLimite: 'LA1', sncr: '7' }}
      onSigefProvided={onSigefProvided}
      onBack={noop}
      onHome={noop}
    />,
  );
  // The CNS is the one blank among the answers that the spreadsheet depends on; filling it in
  // below enables the button.
  await expect.element(button('Baixar Planilha SIGEF')).toBeDisabled();
  await page.getByLabelText('CNS do Cartório').fill('0024237');
  // The callback gets the full set of answers, with those not touched on the screen kept as they
  // were.
  expect(onSigefProvided).toHaveBeenLastCalledWith({
    cns: '0024237',
    metodoPosicionamento: 'PG3',
    tipoLimite: 'LA1',
    sncr: '7',
  });
  await button('Baixar Planilha SIGEF').click();
  await expect.poll(deliveredNames).toEqual(['planilha-sigef-FAZENDA_BOA_ESPERANÇA.ods']);

  await button('Baixar Pacote Completo ZIP').click();
  await expect.element(page.getByText('Planilha SIGEF incluída no ZIP')).toBeVisible();
  await expect.element(page.getByText('Memorial SIGEF/INCRA incluído no ZIP')).toBeVisible();
  // The last name is read because the spreadsheet was delivered before it in the same test.
  await expect.poll(() => deliveredNames().at(-1)).toBe('FAZENDA_BOA_ESPERANÇA_COMPLETO.zip');
});

test('SIGEF answers that the project gets from elsewhere replace those on the screen', async () => {
  const answers = { cns: '0024237', metodoPosicionamento: 'PG3', tipoLimite: 'LA1', sncr: '' };
  // Makes a new answers object for each render; between the two calls only the CNS differs.
  const show = (cns: string) => (
    <ExportScreen {...project} initialSigefProvided={{ ...answers, cns }} onBack={noop} onHome={noop} />
  );
  const screen = await render(show('0024237'));
  // An answer typed on the screen comes first, to show that later answers from outside still get
  // through.
  await page.getByLabelText('SNCR').fill('7');
  await screen.rerender(show('0063864'));
  await expect.element(page.getByLabelText('CNS do Cartório')).toHaveValue('0063864');
});

test('a visual signature is printed with its own time, and only on the facts it was given for', async () => {
  vi.mocked(renderMemorialPdf).mockResolvedValue(somePdf);
  // Clears the calls first, since otherwise the poll would be satisfied by an earlier download.
  // `mockClear` keeps the result set above, which `mockReset` would drop. Returned are the
  // arguments from the fifth on: a letter and the signature with its time.
  const download = async () => {
    vi.mocked(renderMemorialPdf).mockClear();
    await button('Baixar Memorial Premium').click();
    await expect.poll(() => vi.mocked(renderMemorialPdf).mock.lastCall).toBeDefined();
    return vi.mocked(renderMemorialPdf).mock.lastCall!.slice(4);
  };
  const screen = await render(<ExportScreen {...project} onBack={noop} onHome={noop} />);
  // Nobody knows when the stored one was given.
  expect(await download()).toEqual(['B', { assinaturaDataUrl: testSignatureDataUrl, signedAt: undefined }]);
  // Only `Date` is faked: the polls need real timers to go on. The month counts from zero, so 0 is
  // January.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 2, 8, 15) });
  await button('Refazer').click();
  // The click leaves a mark on the canvas, so there is a signature to save.
  await page.elementLocator(document.querySelector('canvas')!).click();
  await button('Salvar neste documento').click();
  // The clock moves on to 9:00 of the next day before the download, so the expected 08:15 can only
  // be the time of signing.
  vi.setSystemTime(new Date(2027, 0, 3, 9, 0));
  expect(await download()).toEqual([
    'B',
    { assinaturaDataUrl: expect.stringMatching(/^data:image\/png/), signedAt: '02/01/2027, 08:15:00' },
  ]);
  // The real clock is back before the rest, which no longer depends on a time.
  vi.useRealTimers();
  // A changed owner is enough to make the signature void. The next download then carries an empty
  // image and no time.
  await screen.rerender(
    <ExportScreen
      {...project}
      info={{ ...project.info, proprietario: 'Outro' }}
      onBack={noop}
      onHome={noop}
    />,
  );
  await expect.element(page.getByText(/O documento foi alterado após a assinatura/)).toBeVisible();
  // Also changes the letter that is passed on, from "B" to "C".
  await button('Perícia').click();
  expect(await download()).toEqual(['C', { assinaturaDataUrl: '', signedAt: undefined }]);
  await expect.poll(() => deliveredNames()[0]).toBe('memorial-premium-fazenda-boa-esperanca.pdf');
});

test('a package of which nothing could be made is called no PDF', async () => {
  // Both documents fail, once each, which leaves this package with nothing to put in.
  vi.mocked(exportPlanPdf).mockRejectedValueOnce(new Error('sem memória'));
  vi.mocked(buildMemorialPdfWithFallback).mockRejectedValueOnce(new Error('sem memória'));
  await render(<DeliveryPackageScreen {...project} onBack={noop} />);
  await button(/Para o Cliente/).click();
  await button('Gerar pacote').click();
  const alert = page.getByRole('dialog', { name: 'Para o Cliente' });
  // The words must speak of a package: the message for a single document, tested above, says
  // "PDF".
  await expect.element(alert).toHaveTextContent('Não foi possível gerar este pacote agora.');
});

test('a package is chosen, made and handed over', async () => {
  // Lets the test hold the package in the making for as long as it wants to look at the screen.
  let finishPicture = (_: null) => {};
  // Every request for the picture gets this same promise, so a single call of `finishPicture`
  // releases them all.
  vi.mocked(captureProjectSatelliteImage).mockReturnValue(
    new Promise((resolve) => {
      finishPicture = resolve;
    }),
  );
  vi.mocked(exportPlantaSigefPdf).mockResolvedValue(somePdf);
  vi.mocked(buildSigefPlanBackground).mockResolvedValue(undefined);
  vi.mocked(findNeighbourParcels).mockResolvedValue({ parcels: [], unread: [] });
  await render(<DeliveryPackageScreen {...project} photos={onePhoto} onBack={noop} />);
  // `exact` is needed because a plain text match would also accept longer texts that contain "1
  // foto".
  await expect.element(page.getByText('1 foto', { exact: true })).toBeVisible();
  await expect.element(page.getByText('Dados GNSS')).toBeVisible();
  await button(/Rural \/ SIGEF.*10 arquivos/).click();
  await expect.element(page.getByText('sem SIGEF')).toBeVisible();
  await button('Gerar pacote').click();
  // Clicks another package while the first is being made. The name delivered below shows that this
  // does not change what was started.
  await button(/Para o Cliente/).click();
  await expect.element(button('Gerando ZIP…')).toBeDisabled();
  // Null means there is no picture; the package must be finished without it.
  finishPicture(null);
  await expect.element(button('Gerar pacote')).toBeEnabled();
  await expect.poll(deliveredNames).toEqual(['FAZENDA_BOA_ESPERANÇA_RURAL_SIGEF.zip']);
  // Below all packages, beyond a phone's screen.
  await expect.element(page.getByText('Planilha SIGEF não incluída no ZIP')).toBeInViewport({ ratio: 1 });
});
