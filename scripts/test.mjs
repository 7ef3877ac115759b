import { ensureChromium, ensurePackages, runTool } from './ensure.mjs';

ensurePackages();
ensureChromium();

const checks = [
  ['Types', 'typescript', ['--noEmit']],
  ['Lint', '@biomejs/biome', ['ci', '--error-on-warnings']],
  ['Logic and screens', 'vitest', ['run']],
  ['Build', 'vite', ['build', '--logLevel', 'error']],
  ['Journeys', '@playwright/test', ['test']],
];
for (const [title, tool, args] of checks) {
  const started = Date.now();
  console.log(`\n== ${title}`);
  runTool(tool, args);
  console.log(`== ${title}: passed in ${((Date.now() - started) / 1000).toFixed(1)} s`);
}
