import { mkdtempSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Browser, Page } from 'playwright-core';
import { projectFolder, run, runTool } from '../../scripts/ensure.mjs';
import { startServer } from '../../scripts/serve.ts';
import type { Report } from '../index';
import { measureCad } from './cad';
import { longestFrame } from './frames';
import { measureMap } from './map';
import { measureParcels } from './parcels';
import { phoneSlowdown, slowDown, slowdown } from './setting';
import { beginAtHome, measureEdit, measureOfflineCopy, measureRelease, measureTyping } from './slowPhone';
import { measureTimeline } from './timeline';

/** What a first visit loads before the home screen answers, as a server that compresses would send it. */
async function measureFirstLoad(page: Page, url: string, report: Report) {
  const html = await (await fetch(url)).text();
  // Other parts follow once the screen stands, on a quick machine sooner than anybody looks.
  const files = new Set(html.match(/\/assets\/[^"]+\.(?:js|css)/g));
  const sizes = [...files].map(async (file) => {
    const body = await (await fetch(new URL(file, url))).arrayBuffer();
    return gzipSync(new Uint8Array(body)).length;
  });
  const kilobytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1024;
  report({ name: 'home screen, compressed script and style', value: kilobytes, unit: 'KB', limit: 118 });
  await page.goto(url);
  await page.getByRole('button', { name: 'Novo Projeto', exact: true }).waitFor();
}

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

async function measurePoints(page: Page, url: string, report: Report) {
  const devtools = await page.context().newCDPSession(page);
  const opened = page.getByText('Pontos Encontrados');

  const use = await importSurvey(page, 5000);
  await slowDown(devtools, slowdown);
  const started = Date.now();
  await use.click();
  await opened.waitFor();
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
  await page.goto(url);
  await (await importSurvey(page, 2000)).click();
  await opened.waitFor();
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
    await opened.waitFor();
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

const fieldStart = { latitude: -2.478755, longitude: -48.48614 };
const metresPerDegree = 111_195;

/** Where a surveyor stands who walks up and down a field, so many steps after the start. */
function stepOfDay(step: number) {
  const row = Math.floor(step / 100);
  const along = row % 2 ? 99 - (step % 100) : step % 100;
  return {
    latitude: fieldStart.latitude + (row * 10) / metresPerDegree,
    longitude: fieldStart.longitude + (along * 15) / metresPerDegree,
  };
}

/** Recording on at the end of a long day, with all of it in view. */
async function measureTrack(page: Page, url: string, report: Report) {
  const context = page.context();
  const dayPoints = 20_000;
  const points = Array.from({ length: dayPoints }, (_, step) => {
    const { latitude: lat, longitude: lon } = stepOfDay(step);
    return { lat, lon, t: Date.now() - (dayPoints - step) * 1500, accuracy: 4 };
  });
  await context.grantPermissions(['geolocation']);
  await context.setGeolocation({ ...stepOfDay(dayPoints), accuracy: 4 });
  await page.goto(url);
  await page.evaluate((track) => {
    localStorage.setItem('velunor:track:v1', track);
    localStorage.setItem('velunor:bgloc:disclosed', '1');
  }, JSON.stringify(points));
  await page.getByRole('button', { name: 'Abrir mapa e satélite' }).click();
  await page.getByText(/pts$/).waitFor();
  await page.waitForTimeout(2000);
  const devtools = await context.newCDPSession(page);
  // What the pages measured before left behind would be swept in the middle of this one.
  await devtools.send('HeapProfiler.collectGarbage');
  await slowDown(devtools, slowdown);
  await page.getByRole('button', { name: 'Gravar trilha (GPS)' }).click();
  await page.waitForTimeout(3000);
  const recording = await longestFrame(page, async () => {
    for (let step = 1; step <= 20; step += 1) {
      await context.setGeolocation({ ...stepOfDay(dayPoints + step), accuracy: 4 });
      await page.waitForTimeout(300);
    }
  });
  report({
    name: 'track of 20,000 points, longest frame recording on',
    value: recording,
    unit: 'ms',
    limit: 50,
  });
  await slowDown(devtools, 1);
  // A recording goes on after a reload, and would draw the next maps to the surveyor.
  await page.getByRole('button', { name: 'Parar gravação da trilha' }).first().click();
  await page.getByRole('button', { name: 'Gravar trilha (GPS)' }).waitFor();
  await page.waitForTimeout(1000);
}

/** Builds the program once more, with accounts. */
async function measureAccount(browser: Browser, folder: string, report: Report) {
  const distDir = join(folder, 'withAccounts');
  runTool('vite', ['build', '--logLevel', 'error', '--outDir', distDir], {
    env: { ...process.env, NODE_ENV: 'production' },
  });
  const server = await startServer({ port: 0, distDir, dataDir: join(folder, 'accounts'), log: () => {} });
  await measureEdit(browser, `http://127.0.0.1:${server.port}/`, report);
  await server.close();
}

/** Builds the program without accounts and measures it as a user meets it. */
export async function measureProgram(browser: Browser, report: Report) {
  const folder = mkdtempSync(join(tmpdir(), 'velunor-bench-'));
  const distDir = join(folder, 'dist');
  const env = { ...process.env, NODE_ENV: 'production', VITE_BACKEND_URL: 'none' };
  runTool('vite', ['build', '--logLevel', 'error', '--outDir', distDir], { env });
  const server = await startServer({ port: 0, distDir, dataDir: join(folder, 'data'), log: () => {} });
  const url = `http://127.0.0.1:${server.port}/`;
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    serviceWorkers: 'block',
  });
  await context.addInitScript(beginAtHome);
  const page = await context.newPage();
  await measureFirstLoad(page, url, report);
  await measurePoints(page, url, report);
  await measureTyping(page, report);
  await measureTrack(page, url, report);
  await measureMap(page, url, report);
  await measureParcels(page, url, report);
  await measureCad(page, url, report);
  await measureTimeline(page, url, report);
  const bytes = readdirSync(distDir, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .reduce(
      (sum, entry) => sum + gzipSync(readFileSync(join(entry.parentPath ?? entry.path, entry.name))).length,
      0,
    );
  report({ name: 'whole program, compressed', value: bytes / 1024 / 1024, unit: 'MB' });
  await context.close();
  await measureOfflineCopy(browser, server.port, report);
  const nextDir = join(folder, 'next');
  const changing = join(projectFolder, 'bench', 'program', 'buildChangedWord.ts');
  run(process.execPath, ['--import', '@oxc-node/core/register', changing, nextDir], { env });
  const publish = () => {
    renameSync(distDir, join(folder, 'before'));
    renameSync(nextDir, distDir);
  };
  await measureRelease(browser, server.port, publish, report);
  await server.close();
  await measureAccount(browser, folder, report);
  rmSync(folder, { recursive: true, force: true });
}
