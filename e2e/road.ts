import { expect, type Locator, type Page } from '@playwright/test';

/** The way through the program as a user's finger finds it, shared by the journeys. */
export const tap = (page: Page, name: string | RegExp, exact = false) =>
  page.getByRole('button', { name, exact }).click();

/** Where an element stands on the page. */
export async function boxOf(element: Locator) {
  const box = await element.boundingBox();
  if (!box) throw new Error(`${element} is not shown`);
  return box;
}

let accounts = 0;

export function newEmail(): string {
  accounts += 1;
  return `ana${process.pid}-${accounts}-${Date.now()}@example.com`;
}

export const password = 'terra-boa-77';

export async function signUp(page: Page, email = newEmail()): Promise<string> {
  await tap(page, 'Criar conta grátis');
  await page.getByLabel('Nome').fill('Ana Souza');
  await page.getByLabel('E-mail').fill(email);
  await page.getByLabel('Senha', { exact: true }).fill(password);
  await page.getByLabel('Confirmar senha').fill(password);
  await page.getByRole('button', { name: 'Criar conta grátis' }).last().click();
  await tap(page, 'Pular por enquanto');
  await expect(page.getByRole('button', { name: 'Novo Projeto', exact: true })).toBeVisible();
  return email;
}

export async function signIn(page: Page, email: string, secret = password) {
  await page.getByLabel('E-mail').fill(email);
  await page.getByLabel('Senha', { exact: true }).fill(secret);
  await tap(page, 'Entrar', true);
}

/**
 * Opens the program as somebody who has seen the tutorial. Each reload stands for a start of the program by its
 * user, which begins at home, unless the journey is about a page that goes on where it was.
 */
export async function openProgram(page: Page, goesOn = false) {
  await page.addInitScript((isContinued) => {
    localStorage.setItem('velunor:tutorial:v3', 'done');
    if (!isContinued) sessionStorage.removeItem('velunor:last-place:v1');
  }, goesOn);
  await page.goto('/');
}

/** Waits until the installed application has put everything by, then takes the network away. */
export async function cutNetwork(page: Page) {
  await page.evaluate(async () => {
    await navigator.serviceWorker.ready;
    if (!navigator.serviceWorker.controller) {
      await new Promise((resolve) => {
        navigator.serviceWorker.addEventListener('controllerchange', resolve, { once: true });
      });
    }
    // The reader of DWG drawings comes last.
    const isComplete = async () =>
      (await (await caches.open('velunor-program-v1')).keys()).some(({ url }) => url.endsWith('.wasm'));
    while (!(await isComplete())) await new Promise((resolve) => setTimeout(resolve, 200));
  });
  await page.context().setOffline(true);
}

/** The finished example, saved as a project of its own. */
export async function startExampleProject(page: Page) {
  await tap(page, 'Ver um exemplo pronto');
  await expect(page.getByText('289,4721 ha').first()).toBeVisible();
}

/** From the result of the open project to its property and company data. */
export async function openPropertyInfo(page: Page) {
  await tap(page, 'Voltar');
  await expect(page.getByRole('heading', { name: 'Confrontantes' })).toBeVisible();
  await tap(page, 'Voltar');
  await expect(page.getByRole('heading', { name: 'Dados do Imóvel' })).toBeVisible();
}

/** From the home screen to the saved projects. */
export async function openProjectList(page: Page) {
  await tap(page, 'Novo Projeto', true);
  await tap(page, 'Abrir projeto salvo no dispositivo');
}

/** Waits until the list of saved projects shows these names and no others. */
export async function expectProjects(page: Page, names: string[]) {
  const titles = page.getByRole('button', { name: /^Abrir projeto / }).locator('strong');
  await expect.poll(async () => (await titles.allTextContents()).sort()).toEqual(names.toSorted());
}

/** Has the list of saved projects brought in step with the account, and waits until that is done. */
export async function syncProjects(page: Page) {
  const button = page.getByRole('button', { name: 'Sincronizar projetos' });
  await button.click();
  await expect(button).toBeEnabled();
}

/** Waits until the device holds a project whose record has all these texts: a word that was typed, a step, a status. */
export async function expectStored(page: Page, ...texts: string[]) {
  const isStored = () =>
    page.evaluate(
      (wanted) =>
        Object.entries(localStorage).some(
          ([key, record]) =>
            key.startsWith('velunor:project:') && wanted.every((text) => record.includes(text)),
        ),
      texts,
    );
  await expect.poll(isStored, `a stored project with ${texts.join(' and ')}`).toBe(true);
}

/** From the home screen out of the account. */
export async function signOut(page: Page) {
  await tap(page, 'Abrir conta');
  await tap(page, /Sair da conta/);
  await expect(page.getByRole('heading', { name: 'Entrar no Velunor' })).toBeVisible();
}
