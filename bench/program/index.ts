import { mkdtempSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Browser, Page } from 'playwright-core';
import { buildCommand, projectFolder, run } from '../../scripts/ensure.mjs';
import { startServer } from '../../scripts/serve.ts';
import type { Report } from '../index';
import { measureDivision, measureDrawing } from './cad';
import { measureMap } from './map';
import { measureParcels } from './parcels';
import { measurePoints, measureProject } from './points';
import { beginAtHome, measureEdit, measureOfflineCopy, measureRelease, measureTyping } from './slowPhone';
import { measureTimeline } from './timeline';
import { measureTrack } from './track';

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

const production = { ...process.env, NODE_ENV: 'production' };
const withoutAccounts = { ...production, VITE_BACKEND_URL: 'none' };

const buildProgram = (outDir: string, env: NodeJS.ProcessEnv) =>
  run(process.execPath, buildCommand(outDir), { env });

/** Builds the program once more, with accounts. */
async function measureAccount(browser: Browser, folder: string, report: Report) {
  const distDir = join(folder, 'withAccounts');
  buildProgram(distDir, production);
  const server = await startServer({ port: 0, distDir, dataDir: join(folder, 'accounts'), log: () => {} });
  await measureEdit(browser, `http://127.0.0.1:${server.port}/`, report);
  await server.close();
}

/** One screen after the other, on a phone that stays open. */
async function measureScreens(browser: Browser, url: string, report: Report) {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    serviceWorkers: 'block',
  });
  await context.addInitScript(beginAtHome);
  const page = await context.newPage();
  await measureFirstLoad(page, url, report);
  await measurePoints(page, report);
  await measureProject(page, url, report);
  await measureTyping(page, report);
  await measureTrack(page, url, report);
  await measureMap(page, url, report);
  await measureParcels(page, url, report);
  await measureDrawing(page, url, report);
  await measureDivision(page, url, report);
  await measureTimeline(page, url, report);
  await context.close();
}

function measureSize(distDir: string, report: Report) {
  const bytes = readdirSync(distDir, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .reduce((sum, entry) => sum + gzipSync(readFileSync(join(entry.parentPath, entry.name))).length, 0);
  report({ name: 'whole program, compressed', value: bytes / 1024 / 1024, unit: 'MB' });
}

/** What a release costs that differs in one word; it takes the place of the one that is served. */
async function measureNextRelease(
  browser: Browser,
  folder: string,
  distDir: string,
  port: number,
  report: Report,
) {
  const nextDir = join(folder, 'next');
  const changing = join(projectFolder, 'bench', 'program', 'buildChangedWord.ts');
  run(process.execPath, ['--import', '@oxc-node/core/register', changing, nextDir], {
    env: withoutAccounts,
  });
  const publish = () => {
    renameSync(distDir, join(folder, 'before'));
    renameSync(nextDir, distDir);
  };
  await measureRelease(browser, port, publish, report);
}

/** Builds the program without accounts and measures it as a user meets it. */
export async function measureProgram(browser: Browser, report: Report) {
  const folder = mkdtempSync(join(tmpdir(), 'velunor-bench-'));
  const distDir = join(folder, 'dist');
  buildProgram(distDir, withoutAccounts);
  const server = await startServer({ port: 0, distDir, dataDir: join(folder, 'data'), log: () => {} });
  await measureScreens(browser, `http://127.0.0.1:${server.port}/`, report);
  measureSize(distDir, report);
  await measureOfflineCopy(browser, server.port, report);
  await measureNextRelease(browser, folder, distDir, server.port, report);
  await server.close();
  await measureAccount(browser, folder, report);
  rmSync(folder, { recursive: true, force: true });
}
