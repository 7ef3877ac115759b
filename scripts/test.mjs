import { ensureChromium, ensurePackages, runTool } from './ensure.mjs';

ensurePackages();
ensureChromium();

const checks = [
  ['Types', () => runTool('typescript', ['--noEmit'])],
  ['Lint', () => import('./lint.mjs')],
  ['Logic and screens', () => runTool('vitest', ['run'])],
  ['Build', () => runTool('vite', ['build', '--logLevel', 'error'])],
  ['Journeys', () => runTool('@playwright/test', ['test'])],
];
for (const [title, check] of checks) {
  const started = Date.now();
  console.log(`\n== ${title}`);
  await check();
  console.log(`== ${title}: passed in ${((Date.now() - started) / 1000).toFixed(1)} s`);
}
