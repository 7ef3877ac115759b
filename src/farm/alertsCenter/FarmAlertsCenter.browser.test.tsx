/*
 * Runs the alerts centre in a real browser on real localStorage, with the farm check mocked so
 * that each test decides what a check answers and when it ends. Two watched farms, a and b, are
 * stored before every test; a helper then opens the centre with spies for its callbacks. The tests
 * compare what the screen says with what the stores hold, and a table of cases covers the wording
 * of check results without rendering anything.
 */
import '../../ui/tokens.css';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { checkAllWatchedFarms, type FarmCheckSummary } from '../check/farmCheck';
import type { FarmAlert } from '../farmRecords';
import { describeCheck } from '../farmTexts';
import { watchFarm } from '../watchFarm';
import { countUnseenAlerts, loadWatchedFarms, saveFarmAlerts } from '../watchlist';
import { FarmAlertsCenter } from './FarmAlertsCenter';

// Vitest hoists this above the imports and replaces the module's functions with mocks that return
// undefined, so a test that presses the check button has to supply an answer first.
vi.mock('../check/farmCheck');

const geometry = {
  type: 'Polygon' as const,
  coordinates: [
    [
      [-48.5, -2.5],
      [-48.4, -2.5],
      [-48.4, -2.4],
      [-48.5, -2.5],
    ] as [number, number][],
  ],
};
/**
 * The base for the other alerts here, which spread it and change single fields. It is unseen and
 * belongs to farm a.
 */
const alert: FarmAlert = {
  id: 'al_1',
  farmId: 'a',
  kind: 'desmatamento',
  severity: 'critico',
  titulo: 'Desmatamento detectado: 3.3 ha',
  detalhe: 'Desmatamento validado',
  detectedAt: Date.now() - 5 * 3_600_000,
  seen: false,
};

beforeEach(() => {
  // Must come before the farms are stored, or alerts and farms left by the test before would be
  // counted too.
  localStorage.clear();
  for (const id of ['a', 'b']) {
    watchFarm({ id, titulo: `Fazenda ${id}`, codigo: '', sourceLabel: 'CAR', areaHa: 12.34, geometry });
  }
});
afterEach(() => vi.useRealTimers());

async function open() {
  const actions = { onClose: vi.fn(), onShowOnMap: vi.fn(), onChecked: vi.fn() };
  // The sources can be empty because the mocked check never reads them.
  const screen = await render(<FarmAlertsCenter monitorSources={{}} {...actions} />);
  return { ...actions, screen };
}

test('a farm with an alert is at risk, one never checked gets no all-clear, one removed takes its alerts along', async () => {
  // The first alert has a place of its own to show on the map. The second names farm x, which
  // isn't watched, so its card has to fall back on the text for a removed farm.
  saveFarmAlerts([
    { ...alert, local: geometry },
    { ...alert, id: 'al_2', farmId: 'x' },
  ]);
  const { onShowOnMap } = await open();
  await expect.element(page.getByRole('img', { name: 'Risco 40 de 100' })).toBeVisible();
  await expect.element(page.getByText('AINDA NÃO VERIFICADA')).toBeVisible();
  expect(page.getByText('✓ TUDO OK').query()).toBeNull();
  await expect.element(page.getByText('Fazenda removida · Desmatamento')).toBeInTheDocument();
  // Both farm cards have this button; the first one is farm a's.
  await page.getByRole('button', { name: '🛰 VER NO MAPA' }).first().click();
  // Only the listed properties are compared, but array lengths must agree: the farm's outline,
  // then its one alert, and nothing of farm x.
  expect(onShowOnMap.mock.calls).toMatchObject([
    [
      [
        { sanitizedProperties: { nome_area: 'Fazenda a' }, geometry },
        { sanitizedProperties: { nome_area: alert.titulo }, sourceLabel: alert.detalhe, geometry },
      ],
    ],
  ]);
  // First the way back, which must leave both farms stored, then the same dialog again to go
  // through with it.
  await page.getByRole('button', { name: 'Parar de monitorar Fazenda a' }).click();
  await page.getByRole('button', { name: 'Continuar monitorando' }).click();
  expect(loadWatchedFarms()).toHaveLength(2);
  await page.getByRole('button', { name: 'Parar de monitorar Fazenda a' }).click();
  await expect.element(page.getByText('O alerta dela é apagado.')).toBeVisible();
  // Without the exact match the name would also fit the buttons that begin with "Parar de
  // monitorar".
  await page.getByRole('button', { name: 'Parar', exact: true }).click();
  expect(loadWatchedFarms().map(({ id }) => id)).toEqual(['b']);
  await expect.element(page.getByText('Fazenda a · Desmatamento')).not.toBeInTheDocument();
});

test('a farm that the device won’t take off the list stays on it, and the user hears so', async () => {
  await open();
  await page.getByRole('button', { name: 'Parar de monitorar Fazenda a' }).click();
  // Set up only after the farms are stored and the dialog is open, so the refused write is the one
  // that removes the farm. The method lives on the prototype, which is why the spy goes there.
  const refusal = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('blocked', 'SecurityError');
  });
  // Restores storage even when an expectation below fails; otherwise the next test couldn't store
  // its farms.
  onTestFinished(() => refusal.mockRestore());
  await page.getByRole('button', { name: 'Parar', exact: true }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('continua sendo monitorada');
  // Now the second try in the same, still open dialog can succeed.
  refusal.mockRestore();
  await page.getByRole('button', { name: 'Parar', exact: true }).click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  expect(loadWatchedFarms().map(({ id }) => id)).toEqual(['b']);
});

/**
 * A check without news or gaps; the cases below each change a few facts of it.
 */
const summary: FarmCheckSummary = {
  farms: 2,
  novos: [],
  semResposta: [],
  loginRecusado: [],
  semDesmatamento: false,
  semEspaco: false,
};
// A silent source or a refused login takes the tick away and makes the check partial, whereas a
// missing account keeps the tick and adds a sentence. In the last case two farms were checked but
// the text says one: beside new alerts, the number is that of the farms that have them.
test.each([
  [summary, '✓ 2 fazenda(s) verificada(s) — nenhuma novidade.'],
  [{ ...summary, farms: 0 }, ''],
  [
    { ...summary, farms: 1, novos: [alert], semResposta: ['ANM/SIGMINE', 'INPE TerraBrasilis'] },
    '⚠ 1 alerta(s) novo(s) em 1 fazenda(s). Sem resposta: ANM/SIGMINE, INPE TerraBrasilis.',
  ],
  [
    { ...summary, semResposta: ['ANM/SIGMINE'] },
    '2 fazenda(s) verificada(s) em parte: nenhuma novidade até aqui. Sem resposta: ANM/SIGMINE.',
  ],
  [
    { ...summary, loginRecusado: ['MapBiomas Alerta'] },
    '2 fazenda(s) verificada(s) em parte: nenhuma novidade até aqui. MapBiomas Alerta recusou o seu login: entre de novo abaixo.',
  ],
  [
    { ...summary, semDesmatamento: true },
    '✓ 2 fazenda(s) verificada(s) — nenhuma novidade. O desmatamento não foi verificado: conecte o MapBiomas Alerta abaixo.',
  ],
  [
    { ...summary, novos: [alert], semEspaco: true },
    '⚠ 1 alerta(s) novo(s) em 1 fazenda(s). O aparelho está sem espaço para guardar o resultado: libere espaço e verifique de novo.',
  ],
])('a check that answers %j', (facts, text) => {
  expect(describeCheck(facts)).toBe(text);
});

test('a check that nobody answered is none', async () => {
  vi.mocked(checkAllWatchedFarms).mockRejectedValue(new Error('No source answered.'));
  await open();
  await page.getByRole('button', { name: '⟳ Verificar agora' }).click();
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent('Não foi possível verificar agora — nenhuma fonte respondeu.');
});

test('a check that ends after the centre was closed is told all the same', async () => {
  // The test holds the promise open, so the check can end at a chosen moment after the unmount.
  const check = Promise.withResolvers<Awaited<ReturnType<typeof checkAllWatchedFarms>>>();
  vi.mocked(checkAllWatchedFarms).mockReturnValue(check.promise);
  const { screen, onChecked } = await open();
  await page.getByRole('button', { name: '⟳ Verificar agora' }).click();
  await screen.unmount();
  expect(onChecked).not.toHaveBeenCalled();
  check.resolve({ ...summary, novos: [alert] });
  // Polled, since the code behind the awaited check runs only after resolve has returned.
  await expect.poll(() => onChecked.mock.calls.length).toBe(1);
});

test('alerts count as seen once the centre was open for a moment', async () => {
  saveFarmAlerts([alert]);
  const { screen } = await open();
  await screen.unmount();
  // Longer than the 1200 ms after which the centre marks alerts as seen, so a timer that outlived
  // the unmount would show up in the count.
  await new Promise((resolve) => setTimeout(resolve, 1300));
  expect(countUnseenAlerts()).toBe(1);
  await open();
  await expect.poll(countUnseenAlerts).toBe(0);
  // Those that a check brings meanwhile are read as well.
  vi.mocked(checkAllWatchedFarms).mockImplementation(async () => {
    // Saving the first alert again also resets it to unseen, so both must be marked once more. The
    // new list restarts the centre's timer, which does that.
    const news = { ...alert, id: 'al_2' };
    saveFarmAlerts([alert, news]);
    return { ...summary, novos: [news] };
  });
  await page.getByRole('button', { name: '⟳ Verificar agora' }).click();
  await expect.element(page.getByText('⚠ 1 alerta(s) novo(s)')).toBeVisible();
  await expect.poll(countUnseenAlerts).toBe(0);
});
