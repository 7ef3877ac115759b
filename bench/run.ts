import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { type Browser, chromium } from 'playwright-core';
import { createServer } from 'vite';
import { standInWorld } from '../dev/world/vitePlugin.ts';
import browserDependencies from '../scripts/browserDependencies.json' with { type: 'json' };
import { launchOptions } from '../scripts/chromium.mjs';
import { projectFolder } from '../scripts/ensure.mjs';
import type { Measurement } from './index';
import { createMemoryWatch } from './measuring/memoryWatch';
import { measureProgram } from './program';

const filter = process.argv[2] ?? '';
const browser = await chromium.launch(launchOptions());
let slow = 0;

function report({ name, value, unit, limit }: Measurement) {
  const shown = Number(value.toFixed(value < 10 ? 2 : 0));
  const isSlow = limit !== undefined && shown > limit;
  if (isSlow) slow += 1;
  const bound = limit === undefined ? '' : ` (at most ${limit})`;
  console.log(`${isSlow ? '✗' : '✓'} ${name}: ${shown} ${unit}${bound}`);
}

// Single functions, in a page served from the sources.
const server = await createServer({
  root: projectFolder,
  logLevel: 'error',
  plugins: [standInWorld],
  server: { port: 0 },
  // Named here so that no dependency is discovered, and the page reloaded, in the middle of a measurement.
  optimizeDeps: { include: browserDependencies },
});
await server.listen();
const [address] = server.resolvedUrls?.local ?? [];

/** Runs the measurements whose file name holds the text. */
async function measureSources(inBrowser: Browser, text: string) {
  const page = await inBrowser.newPage();
  const memory = await createMemoryWatch(inBrowser);
  page.on('pageerror', (error) => console.error(error));
  await page.exposeFunction('reportMeasurement', report);
  await page.exposeFunction('startMemoryWatch', memory.start);
  await page.exposeFunction('stopMemoryWatch', memory.stop);
  await page.goto(`${address}bench/`);
  await page.waitForFunction(() => 'runAll' in window);
  await page.evaluate((part) => window.runAll(part, window.reportMeasurement), text);
}

if (filter !== 'memory') await measureSources(browser, filter);
if (!filter || 'memory'.includes(filter)) {
  // Each in a browser of its own, with the settings that its users have.
  for (const file of readdirSync(join(projectFolder, 'bench', 'memory'))) {
    const freshBrowser = await chromium.launch(launchOptions());
    await measureSources(freshBrowser, `memory/${file}`);
    await freshBrowser.close();
  }
}
await server.close();

// The built program, as a user meets it.
if (!filter || 'program'.includes(filter)) await measureProgram(browser, report);
await browser.close();
console.log(slow === 0 ? 'Every figure is within its bound.' : `${slow} figures are over their bounds.`);
process.exitCode = slow === 0 ? 0 : 1;
