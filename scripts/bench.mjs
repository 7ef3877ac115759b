import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createMemoryWatch } from '../bench/memoryWatch.mjs';
import { standInWorld } from '../dev/world/vitePlugin.mjs';
import { findChromium } from './chromium.mjs';
import { ensureChromium, ensurePackages, importTyped, projectFolder } from './ensure.mjs';

ensurePackages();
ensureChromium();

const filter = process.argv[2] ?? '';
const { chromium } = await import('playwright-core');
const { createServer } = await import('vite');
const browser = await chromium.launch({ executablePath: findChromium() });
let slow = 0;

function report({ name, value, unit, limit }) {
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
  optimizeDeps: {
    include: JSON.parse(readFileSync(join(projectFolder, 'scripts', 'browserDependencies.json'), 'utf8')),
  },
});
await server.listen();
const port = server.config.server.port || server.httpServer.address().port;

/** Runs the measurements whose file name holds the text. */
async function measureSources(inBrowser, text) {
  const page = await inBrowser.newPage();
  const memory = await createMemoryWatch(inBrowser);
  page.on('pageerror', (error) => console.error(error));
  await page.exposeFunction('report', report);
  await page.exposeFunction('startMemoryWatch', memory.start);
  await page.exposeFunction('stopMemoryWatch', memory.stop);
  await page.goto(`http://localhost:${port}/bench/`);
  await page.waitForFunction(() => 'runAll' in window);
  await page.evaluate((part) => window.runAll(part, window.report), text);
}

if (filter !== 'memory') await measureSources(browser, filter);
if (!filter || 'memory'.includes(filter)) {
  // Each in a browser of its own, with the settings that its users have.
  for (const name of ['documents', 'completeZip', 'photoZips']) {
    const freshBrowser = await chromium.launch({ executablePath: findChromium() });
    await measureSources(freshBrowser, `memory/${name}`);
    await freshBrowser.close();
  }
}
await server.close();

// The built program, as a user meets it.
if (!filter || 'program'.includes(filter)) {
  const { measureProgram } = await importTyped('bench/program.mjs');
  await measureProgram(browser, report);
}
await browser.close();
console.log(slow === 0 ? 'Every figure is within its bound.' : `${slow} figures are over their bounds.`);
process.exitCode = slow === 0 ? 0 : 1;
