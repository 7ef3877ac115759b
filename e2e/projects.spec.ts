/*
 * Playwright tests of a project's life on the device: typed, stored, found, renamed and deleted,
 * and of the ready example. Reloads stand between the steps so that what follows has to come from
 * storage instead of the page's memory, and the first two tests also cut the network before that.
 * The last test listens for layout shifts while screens load.
 */
import { expect, test } from '@playwright/test';
import { cutNetwork, expectStored, openProgram, signUp, startExampleProject, tap } from './road';

test('a typed project is saved, found again, renamed, reopened and deleted, without a network', async ({
  page,
}) => {
  await openProgram(page);
  await signUp(page);
  await cutNetwork(page);
  await page.reload();

  await tap(page, 'Novo Projeto', true);
  await tap(page, 'Criar projeto manual digitando vértices');
  // The notations are mixed on purpose of the check: dots for thousands with a decimal comma, and
  // plain digits with a decimal dot. 421.500,25 has to come back as 421.500,250.
  for (const [e, n] of [
    ['421.500,25', '8.449.800,5'],
    ['421900.125', '8449810'],
    ['421880', '8449400'],
  ] as const) {
    await page.getByLabel('E (m)').fill(e);
    await page.getByLabel('N (m)').fill(n);
    // Enter takes the vertex in, so the next round can fill the same two fields again.
    await page.keyboard.press('Enter');
  }
  // A look at another screen costs no typed vertex.
  await tap(page, 'Voltar');
  await tap(page, 'Criar projeto manual digitando vértices');
  await tap(page, 'Criar projeto —');
  await expect(page.getByText('421.500,250')).toBeVisible();
  // Whoever goes back to correct a coordinate goes on with the same project.
  await tap(page, 'Voltar');
  await tap(page, 'Corrigir vértice 2');
  // The search stays inside the list item, so only vertex 2 gets the new value: 421900.125 becomes
  // 421900,5 and is shown as 421.900,500.
  await page.getByRole('listitem', { name: 'Vértice 2' }).getByLabel('E (m)').fill('421900,5');
  await page.keyboard.press('Enter');
  await tap(page, 'Continuar — 3');
  await expect(page.getByText('421.900,500')).toBeVisible();

  // Whoever leaves at once loses nothing.
  await page.reload();
  await tap(page, 'Novo Projeto', true);
  await tap(page, 'Abrir projeto salvo no dispositivo');
  // Still one: the correction changed the stored project instead of adding a second.
  await expect(page.getByText('1 projeto salvo')).toBeVisible();
  await tap(page, /Renomear/);
  await page.getByRole('textbox').fill('Sítio da Divisa');
  await page.keyboard.press('Enter');
  await page.reload();
  await tap(page, 'Novo Projeto', true);
  await tap(page, 'Abrir projeto salvo no dispositivo');
  await tap(page, /Abrir.*Sítio da Divisa|Sítio da Divisa/);
  await expect(page.getByText('Pontos Encontrados')).toBeVisible();
  await expect(page.getByText('8.449.800,500')).toBeVisible();

  await page.reload();
  await tap(page, 'Novo Projeto', true);
  await tap(page, 'Abrir projeto salvo no dispositivo');
  await tap(page, 'Excluir');
  await tap(page, 'Confirmar');
  await expect(page.getByText('Sítio da Divisa')).toHaveCount(0);
});

test('the example opens finished, and the tutorial shows itself only once', async ({ page }) => {
  // Opens the page directly, because this test has to meet the tutorial and close it by hand.
  await page.goto('/');
  await tap(page, 'Pular');
  await signUp(page);
  await cutNetwork(page);
  await page.reload();
  await expect(page.getByRole('button', { name: 'Pular', exact: true })).toHaveCount(0);
  // Makes every write to web storage fail as if it were full. It has to come after the reload,
  // which would bring the real `setItem` back. The example must still open, with a warning.
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  await tap(page, 'Ver um exemplo pronto');
  await expect(page.getByText('Fazenda Modelo (exemplo)').first()).toBeVisible();
  await expect(page.getByText('289,4721 ha').first()).toBeVisible();
  await tap(page, 'Voltar');
  await expect(page.getByText('este projeto não está sendo salvo')).toBeVisible();
});

test('nothing moves away from a finger once a screen is drawn', async ({ page }) => {
  await openProgram(page, true);
  await signUp(page);
  await startExampleProject(page);
  // The reload below opens the project from storage, so it has to be there first.
  await expectStored(page, 'Fazenda Modelo (exemplo)');
  // Runs before the page's own scripts on each later load, so the observer is there from the
  // start. `buffered` also hands over shifts that came before it was set up.
  await page.addInitScript(() => {
    const moved: unknown[] = [];
    Object.assign(window, { moved });
    new PerformanceObserver((list) => moved.push(...list.getEntries())).observe({
      type: 'layout-shift',
      buffered: true,
    });
  });
  const expectStill = async () => {
    await page.waitForLoadState('networkidle');
    expect(await page.evaluate(() => (window as unknown as { moved: unknown[] }).moved)).toEqual([]);
  };
  await page.reload();
  await expect(page.getByText('289,4721 ha').first()).toBeVisible();
  await expectStill();

  await tap(page, 'Início', true);
  await tap(page, 'Sair do projeto');
  await expect(page.getByRole('button', { name: 'Novo Projeto', exact: true })).toBeVisible();
  // A new load starts with a new, empty `moved`, so shifts from leaving the project don't count
  // here.
  await page.reload();
  await expect(page.getByRole('button', { name: 'Continuar: Fazenda Modelo (exemplo)' })).toBeVisible();
  await expectStill();
});
