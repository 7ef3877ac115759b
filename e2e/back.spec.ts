/*
 * Checks that the browser's back gesture keeps step with the program's own screens, dialogs and
 * menus, also when loading is slow, offline or interrupted. The program adds steps to the
 * browser's history as screens open and takes them back later; a history.state of null is the sign
 * that none are left. Since history moves take effect later, the tests wait for a visible result
 * before the next gesture. Several tests slow down requests or replace history methods to bring
 * about a certain order of events.
 */
import { expect, type Page, test } from '@playwright/test';
import { boxOf, openProgram, signUp, startExampleProject, tap } from './road';

// Requests answered by a service worker can escape page.route, which tests below rely on to hold
// back files.
test.use({ serviceWorkers: 'block' });

const shows = (page: Page, name: string) =>
  expect(page.getByRole('heading', { name, level: 1 })).toBeVisible();

test('the back gesture goes the way of "Voltar", closes what lies on top, and leaves only from home', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await startExampleProject(page);
  await tap(page, 'Início');
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // The example opens far along the way, yet each gesture must lead to the screen before it, as if
  // the user had walked there. The list therefore runs backwards.
  for (const heading of [
    'Confrontantes',
    'Dados do Imóvel',
    'Ordenar Vértices',
    'Selecionar Vértices',
    'Pontos Encontrados',
    'Importar Arquivo',
    'Novo Projeto',
  ]) {
    await page.goBack();
    await shows(page, heading);
  }
  await page.goBack();
  await expect(page.getByRole('button', { name: 'Ver um exemplo pronto' })).toBeVisible();
  // A step still left here would swallow the next gesture, which is meant to reach the blank page
  // that the tab started with.
  await expect.poll(() => page.evaluate(() => history.state)).toBeNull();
  await page.goBack();
  expect(page.url()).toBe('about:blank');
});

test('a screen that can’t be loaded leaves the user in place and opens once there is a network', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await page.context().setOffline(true);
  await tap(page, 'Novo Projeto', true);
  await expect(page.getByRole('alert')).toContainText('Sem internet');
  await expect(page.getByRole('button', { name: 'Ver um exemplo pronto' })).toBeVisible();
  await page.context().setOffline(false);
  await tap(page, 'Novo Projeto', true);
  await shows(page, 'Novo Projeto');
});

test('the back gesture calls off a screen that is still being loaded', async ({ page }) => {
  await openProgram(page);
  await signUp(page);
  const asked = page.waitForRequest(/new-project-.*\.js/);
  // Set by the route handler to the function that lets the held script go, so the test decides
  // when loading ends. It may be called only after the request was seen.
  let answer = () => {};
  await page.route(/new-project-.*\.js/, async (route) => {
    await new Promise<void>((resolve) => (answer = resolve));
    await route.continue();
  });
  await tap(page, 'Novo Projeto', true);
  await asked;
  await page.goBack();
  const loaded = page.waitForResponse(/new-project-.*\.js/);
  answer();
  await loaded;
  await expect(page.getByRole('progressbar', { name: 'Abrindo…' })).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Ver um exemplo pronto' })).toBeVisible();
});

test('a double tap opens one screen, not also what the new one has under the finger', async ({ page }) => {
  await openProgram(page);
  await signUp(page);
  // Opens the screen once beforehand, so its script is already loaded and the second tap can meet
  // the new screen at once.
  await tap(page, 'Novo Projeto', true);
  await shows(page, 'Novo Projeto');
  await page.goBack();
  await expect(page.getByRole('button', { name: 'Ver um exemplo pronto' })).toBeVisible();
  const { x, y, height } = await boxOf(page.getByRole('button', { name: 'Novo Projeto', exact: true }));
  const touch = () => page.touchscreen.tap(x + 50, y + height - 5);
  // Both taps are sent without waiting in between, at the same spot near the button's lower edge.
  await Promise.all([touch(), touch()]);
  await shows(page, 'Novo Projeto');
  await tap(page, 'Abrir projeto salvo no dispositivo');
  await shows(page, 'Abrir projeto salvo');
});

test('a browser that refuses further steps in its history keeps the screen, and the gesture after the next tap', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await page.evaluate(() => {
    const push = history.pushState;
    // Stands in for a browser that limits pushState. The real function returns with the "taken"
    // event, and the next tap must then make up for the missing step.
    history.pushState = () => {
      throw new DOMException('more than 100 times per 10 seconds', 'SecurityError');
    };
    window.addEventListener('taken', () => {
      history.pushState = push;
    });
  });
  await tap(page, 'Novo Projeto', true);
  await shows(page, 'Novo Projeto');
  await page.evaluate(() => window.dispatchEvent(new Event('taken')));
  await tap(page, 'Abrir projeto salvo no dispositivo');
  await shows(page, 'Abrir projeto salvo');
  await page.goBack();
  await shows(page, 'Novo Projeto');
});

test('the back gesture closes what lies over the map before it leaves the map', async ({ page }) => {
  await openProgram(page);
  await signUp(page);
  await tap(page, 'Novo Projeto', true);
  await tap(page, 'Desenhar no satélite');
  const search = page.getByLabel('Buscar cidade, rua ou coordenadas');
  await search.click();
  await page.goBack();
  await expect(search).not.toBeFocused();
  // Three taps make a triangle, the "3 vért" expected after the subdivision closes, so the gesture
  // must not undo the drawing.
  for (const [x, y] of [
    [110, 300],
    [250, 290],
    [260, 470],
  ] as const) {
    await page.touchscreen.tap(x, y);
  }
  await tap(page, 'Baixar desenho');
  await page.goBack();
  await expect(page.getByRole('menu')).toHaveCount(0);
  await tap(page, 'Dividir a área em partes iguais');
  await expect(page.getByRole('region', { name: 'Subdividir lotes' })).toBeVisible();
  await page.goBack();
  await expect(page.getByText(/· 3 vért$/)).toBeVisible();
  await page.goBack();
  await shows(page, 'Novo Projeto');
});

test('the program gives back its steps in the history without ending the user’s reload', async ({ page }) => {
  await openProgram(page);
  const opened = page.getByRole('button', { name: 'Esqueci minha senha' });
  const openAndLeave = async () => {
    await opened.click();
    await shows(page, 'Esqueci minha senha');
    await tap(page, 'Voltar', true);
  };

  // Holds the page for 1.5 seconds, so the reload is still waiting when the program takes back its
  // steps. A move in the history at that moment could cancel it.
  await page.route('/', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1500));
    await route.continue();
  });
  await openAndLeave();
  await page.reload();

  await page.unroute('/');
  // The steps from before the reload are given back first.
  await expect.poll(() => page.evaluate(() => history.state)).toBeNull();
  await page.evaluate(() => {
    const step = history.go.bind(history);
    // Now the opposite order: the reload starts directly after the program has asked for its move,
    // and must still reach its load event.
    history.go = (steps) => {
      step(steps);
      location.reload();
    };
  });
  const reloaded = page.waitForEvent('load');
  await openAndLeave();
  await reloaded;
  await expect(opened).toBeVisible();
});
