import type { Browser, BrowserContextOptions, Locator, Page } from 'playwright-core';
import type { Report } from '../index';
import { longestFrame } from './frames';
import { phoneSlowdown, slowDown } from './setting';
import { openSlowLine } from './slowLine';

const phone = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, locale: 'pt-BR' };
const townEdge = { bytesPerSecond: 50_000, latencyMs: 400 };

/** Runs in each page before the program: no tutorial, and no way back to where the last page was. */
export function beginAtHome() {
  localStorage.setItem('velunor:tutorial:v3', 'done');
  sessionStorage.removeItem('velunor:last-place:v1');
}

async function openPhone(browser: Browser, url: string, options: BrowserContextOptions) {
  const context = await browser.newContext({ ...phone, ...options });
  await context.addInitScript(beginAtHome);
  const page = await context.newPage();
  await page.goto(url);
  return { context, page };
}

/** How long a surveyor stays where the signal is before the road to the documents works without it. */
export async function measureOfflineCopy(browser: Browser, port: number, report: Report) {
  const line = await openSlowLine(port, townEdge);
  const started = Date.now();
  const { context, page } = await openPhone(browser, line.url, { serviceWorkers: 'allow' });
  const devtools = await context.newCDPSession(page);
  await slowDown(devtools, phoneSlowdown);
  await page.evaluate(async () => {
    await navigator.serviceWorker.ready;
  });
  const [seconds, megabytes] = [(Date.now() - started) / 1000, line.sentBytes() / 1024 / 1024];
  report({ name: 'offline copy of the core road, 400 kbit/s', value: seconds, unit: 's', limit: 60 });
  report({ name: 'offline copy of the core road, sent', value: megabytes, unit: 'MB', limit: 3.5 });
  await context.close();
  await line.close();
}

/**
 * What a release costs a device that has the one before, when a word on a button of nearly every screen has changed.
 * `publish` puts the new release in the place of the old one.
 */
export async function measureRelease(browser: Browser, port: number, publish: () => void, report: Report) {
  const line = await openSlowLine(port, { bytesPerSecond: 10_000_000, latencyMs: 0 });
  const { context, page } = await openPhone(browser, line.url, { serviceWorkers: 'allow' });
  await page.evaluate(async () => {
    await navigator.serviceWorker.ready;
    const isComplete = async () =>
      (await (await caches.open('velunor-program-v1')).keys()).some(({ url }) => url.endsWith('.wasm'));
    while (!(await isComplete())) await new Promise((resolve) => setTimeout(resolve, 200));
  });
  publish();
  const sentBefore = line.sentBytes();
  await page.evaluate(async () => {
    const registration = await navigator.serviceWorker.ready;
    await registration.update();
    while (!registration.waiting) await new Promise((resolve) => setTimeout(resolve, 200));
  });
  const kilobytes = (line.sentBytes() - sentBefore) / 1024;
  report({ name: 'new release with one changed word, fetched', value: kilobytes, unit: 'KB', limit: 50 });
  await context.close();
  await line.close();
}

const tap = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();

/** From the points list with every point in the perimeter to the neighbours; a key is typed on the way. */
export async function measureTyping(page: Page, report: Report) {
  const devtools = await page.context().newCDPSession(page);
  const measure = async (name: string, field: Locator) => {
    await field.click();
    await page.waitForTimeout(1500);
    await slowDown(devtools, phoneSlowdown);
    const value = await longestFrame(page, async () => {
      for (const key of 'Fazenda') {
        await page.keyboard.type(key);
        await page.waitForTimeout(120);
      }
    });
    await slowDown(devtools, 1);
    report({
      name: `perimeter of 2,000 vertices, longest frame typing ${name}`,
      value,
      unit: 'ms',
      limit: 50,
    });
  };
  await tap(page, /Selecionar Pontos do Perímetro/);
  await tap(page, 'Todos');
  await page.locator('footer button').last().click();
  await page.getByRole('heading', { name: 'Ordenar Vértices' }).waitFor();
  await page.locator('footer button').last().click();
  await measure("the property's name", page.getByLabel('Nome do Imóvel'));
  const required = ['Nome completo', 'Nome do município', 'Engenheiro / Topógrafo', 'Nº do CREA ou CFT'];
  for (const hint of required) await page.getByPlaceholder(hint, { exact: true }).fill('Ana');
  await page.locator('footer button').last().click();
  await page.getByRole('heading', { name: 'Confrontantes' }).waitFor();
  await measure('a neighbour', page.locator('main input').first());
}

/** What a pause in typing costs an account with 200 projects. */
export async function measureEdit(browser: Browser, url: string, report: Report) {
  const { context, page } = await openPhone(browser, url, { serviceWorkers: 'block' });
  await tap(page, 'Criar conta grátis');
  await page.getByLabel('Nome').fill('Ana');
  await page.getByLabel('E-mail').fill('ana@bench.example');
  await page.getByLabel('Senha', { exact: true }).fill('terra-boa-77');
  await page.getByLabel('Confirmar senha').fill('terra-boa-77');
  await page.getByRole('button', { name: 'Criar conta grátis' }).last().click();
  await tap(page, 'Pular por enquanto');
  const upload = page.waitForRequest(/upsert_user_project_rpc/);
  await tap(page, 'Ver um exemplo pronto');
  const pattern = await upload;
  const { authorization = '', apikey = '' } = await pattern.allHeaders();
  const sample = pattern.postDataJSON();
  for (let index = 0; index < 199; index += 1) {
    const id = `bench-${index}`;
    const project = { ...sample.p_data.project, id, name: id, autoName: false };
    await page.request.post(pattern.url(), {
      headers: { authorization, apikey },
      data: { ...sample, p_client_project_id: id, p_name: id, p_data: { ...sample.p_data, project } },
    });
  }
  await page.reload();
  await tap(page, 'Novo Projeto');
  await tap(page, 'Abrir projeto salvo no dispositivo');
  await page.getByText('200 projetos salvos').waitFor();
  await page.waitForTimeout(2000);
  await tap(page, /^Abrir projeto bench/);
  await page.getByRole('navigation', { name: 'Etapas' }).getByRole('button', { name: 'Imóvel' }).click();
  await page.waitForTimeout(4000);
  const devtools = await context.newCDPSession(page);
  await devtools.send('Network.enable');
  const calls = new Set<string>();
  let bytes = 0;
  devtools.on('Network.requestWillBeSent', ({ requestId, request }) => {
    if (request.url.includes('/backend/')) calls.add(requestId);
  });
  devtools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    if (calls.has(requestId)) bytes += encodedDataLength;
  });
  await page.getByLabel('Matrícula').fill('12.345');
  await page.waitForTimeout(5000);
  report({ name: 'one edit among 200 projects, fetched', value: bytes / 1024, unit: 'KB', limit: 50 });
  await context.close();
}
