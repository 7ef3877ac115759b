import type { Page } from 'playwright-core';
import type { Report } from '../index';
import { longestFrame } from './frames';
import { phoneSlowdown, slowDown, slowdown } from './setting';

function surveyText(count: number) {
  const rows = Array.from({ length: count }, (_, index) => {
    const angle = (-2 * Math.PI * index) / count;
    const e = (421500 + 3000 * Math.cos(angle)).toFixed(3);
    const n = (8449800 + 3000 * Math.sin(angle)).toFixed(3);
    return `V${index + 1};${e};${n};400.000`;
  });
  return ['Nome;E;N;Altitude', ...rows].join('\n');
}

async function importSurvey(page: Page, count: number) {
  await page.getByRole('button', { name: 'Importar Arquivo' }).click();
  await page.locator('input[type=file]').setInputFiles({
    name: 'pontos.csv',
    mimeType: 'text/csv',
    buffer: Buffer.from(surveyText(count)),
  });
  const use = page.getByRole('button', { name: 'Usar estes pontos' });
  await use.waitFor();
  return use;
}

const waitForList = (page: Page) => page.getByText('Pontos Encontrados').waitFor();

/** From the home screen: a large survey is imported, and its list of points scrolled. */
export async function measurePoints(page: Page, report: Report) {
  const devtools = await page.context().newCDPSession(page);
  const use = await importSurvey(page, 5000);
  await slowDown(devtools, slowdown);
  const started = Date.now();
  await use.click();
  await waitForList(page);
  report({
    name: 'points list of 5,000 points, opened',
    value: Date.now() - started,
    unit: 'ms',
    limit: 1000,
  });
  await page.waitForTimeout(2000);
  const scrolling = await longestFrame(page, async () => {
    for (let step = 0; step < 60; step += 1) {
      await page.mouse.wheel(0, 120);
      await page.waitForTimeout(33);
    }
  });
  report({
    name: 'points list of 5,000 points, longest frame scrolling',
    value: scrolling,
    unit: 'ms',
    limit: 50,
  });
  await slowDown(devtools, 1);
}

/** A stored project is opened and a point in it renamed. It stays open. */
export async function measureProject(page: Page, url: string, report: Report) {
  const devtools = await page.context().newCDPSession(page);
  await page.goto(url);
  await (await importSurvey(page, 2000)).click();
  await waitForList(page);
  await page.waitForTimeout(1500);
  await page.goto(url);
  await page.getByRole('button', { name: 'Novo Projeto', exact: true }).click();
  await page.getByRole('button', { name: 'Abrir projeto salvo no dispositivo' }).click();
  const saved = page.getByRole('button', { name: /^Abrir projeto / }).first();
  await saved.waitFor();
  await page.waitForTimeout(1000);
  await slowDown(devtools, phoneSlowdown);
  const opening = await longestFrame(page, async () => {
    await saved.click();
    await waitForList(page);
    await page.waitForTimeout(500);
  });
  report({ name: 'project of 2,000 points, longest frame opening', value: opening, unit: 'ms', limit: 50 });
  await slowDown(devtools, slowdown);
  const renaming = await longestFrame(page, async () => {
    await page.getByRole('button', { name: /^Renomear V1$/ }).click();
    await page.getByLabel('Editar nome do ponto').fill('M-01');
    await page.keyboard.press('Enter');
    await page.waitForTimeout(1200);
  });
  report({
    name: 'project of 2,000 points, longest frame renaming and saving',
    value: renaming,
    unit: 'ms',
    limit: 50,
  });
  await slowDown(devtools, 1);
}
