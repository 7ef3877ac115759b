/*
 * Mounts the alerts screen in a real browser and checks what a user would read and click there.
 * The watchlist is the real one and keeps its records in localStorage, while the check of the
 * farms is replaced by a mock whose answer a test sets itself. Each test starts from the same two
 * farms, stores alerts if it needs them, and then opens the screen, since the screen reads the
 * stores as it mounts.
 */
import '../ui/tokens.css';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FarmAlertsCenter } from './FarmAlertsCenter';
import { checkAllWatchedFarms } from './farmCheck';
import { countUnseenAlerts, type FarmAlert, loadWatchedFarms, saveFarmAlerts, watchFarm } from './watchlist';

// Without a factory the module's functions become stubs. Vitest lifts this call above the imports,
// so the screen gets the stubs as well.
vi.mock('./farmCheck');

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
 * Five hours old and unseen, so it counts for `countUnseenAlerts`. Tests spread it to make
 * variants under another id or farm.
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

// The stores outlive a test, so they are emptied before the two farms are written again.
beforeEach(() => {
  localStorage.clear();
  for (const id of ['a', 'b']) {
    watchFarm({ id, titulo: `Fazenda ${id}`, codigo: '', sourceLabel: 'CAR', areaHa: 12.34, geometry });
  }
});
afterEach(() => vi.useRealTimers());

/**
 * The spies come back along with the screen, so that a test can close it with `unmount` and still
 * see what was called.
 */
async function open() {
  const actions = { onClose: vi.fn(), onFlyToFarm: vi.fn(), onChecked: vi.fn() };
  const screen = await render(<FarmAlertsCenter monitorSources={{}} {...actions} />);
  return { ...actions, screen };
}

test('a farm with an alert is at risk, one never checked gets no all-clear, one removed takes its alerts along', async () => {
  // No watched farm has the id `x`, so the second alert stands for a farm that was removed.
  saveFarmAlerts([alert, { ...alert, id: 'al_2', farmId: 'x' }]);
  const { onFlyToFarm } = await open();
  await expect.element(page.getByRole('img', { name: 'Risco 40 de 100' })).toBeVisible();
  await expect.element(page.getByText('AINDA NÃO VERIFICADA')).toBeVisible();
  // `query` answers at once without waiting. It proves something here because the awaited lines
  // above have already seen the cards.
  expect(page.getByText('✓ TUDO OK').query()).toBeNull();
  await expect.element(page.getByText('Fazenda removida · Desmatamento')).toBeInTheDocument();
  await page.getByRole('button', { name: '🛰 VER NO MAPA' }).first().click();
  expect(onFlyToFarm).toHaveBeenCalledOnce();
  expect(JSON.parse(localStorage.getItem('velunor:map:flyto:v1')!)).toMatchObject({ lat: -2.45, zoom: 14 });
  await page.getByRole('button', { name: 'Parar de monitorar Fazenda a' }).click();
  expect(loadWatchedFarms().map(({ id }) => id)).toEqual(['b']);
  await expect.element(page.getByText('Fazenda a · Desmatamento')).not.toBeInTheDocument();
});

test.each([
  [{ farms: 2, novos: [], semResposta: [] }, '✓ 2 fazenda(s) verificada(s) — nenhuma novidade.'],
  [
    { farms: 1, novos: [alert], semResposta: ['ANM/SIGMINE', 'INPE TerraBrasilis'] },
    '⚠ 1 alerta(s) novo(s) em 1 fazenda(s). Sem resposta: ANM/SIGMINE, INPE TerraBrasilis.',
  ],
  [undefined, 'Não foi possível verificar agora — tente com internet.'],
])('a check that answers %j says what came of it', async (summary, text) => {
  vi.mocked(checkAllWatchedFarms).mockImplementation(async () => {
    // A row without a summary makes the check reject, which leads the screen into its `catch`
    // branch.
    if (!summary) throw new Error('offline');
    return summary;
  });
  await open();
  await page.getByRole('button', { name: '⟳ Verificar agora' }).click();
  await expect.element(page.getByRole('status')).toHaveTextContent(text);
});

test('a check that ends after the centre was closed is told all the same', async () => {
  // Settled by hand, so that the check is still running when the screen is unmounted.
  const check = Promise.withResolvers<Awaited<ReturnType<typeof checkAllWatchedFarms>>>();
  vi.mocked(checkAllWatchedFarms).mockReturnValue(check.promise);
  const { screen, onChecked } = await open();
  await page.getByRole('button', { name: '⟳ Verificar agora' }).click();
  await screen.unmount();
  expect(onChecked).not.toHaveBeenCalled();
  check.resolve({ farms: 2, novos: [alert], semResposta: [] });
  await expect.poll(() => onChecked.mock.calls.length).toBe(1);
});

test('alerts count as seen once the centre was open for a moment', async () => {
  saveFarmAlerts([alert]);
  const { screen } = await open();
  await screen.unmount();
  // Longer than the 1200 ms after which the screen marks alerts as seen, so a timer that outlived
  // the unmount would have fired by now.
  await new Promise((resolve) => setTimeout(resolve, 1300));
  expect(countUnseenAlerts()).toBe(1);
  await open();
  // The marking takes 1200 ms, more than the one second that `expect.poll` waits by default.
  await expect.poll(countUnseenAlerts, { timeout: 3000 }).toBe(0);
});
