import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { availableParallelism, networkInterfaces } from 'node:os';
import {
  buildCommand,
  ensureChromium,
  ensurePackages,
  giveUp,
  projectFolder,
  toolCommand,
} from './ensure.mjs';

ensurePackages();
ensureChromium();

if (/[#%]/.test(projectFolder)) {
  giveUp(`The tests can't run in a folder whose path has a "#" or a "%": ${projectFolder}`);
}

// What is tested is the program as it comes, whatever release this shell was prepared for.
for (const name of Object.keys(process.env)) if (name.startsWith('VITE_')) delete process.env[name];
process.env.DIST_DIR = '.data/tested';

const hasNetwork = Object.values(networkInterfaces()).some((addresses) =>
  addresses?.some(({ internal }) => !internal),
);
if (!hasNetwork) {
  console.log(
    'The journeys are left out, and the run ends as failed: they need a network, with or without the internet behind ' +
      'it. Without one Chromium tells the program that it is offline.',
  );
}

/** @typedef {[title: string, args: string[]]} Check */

/** @type {Check[]} */
const journeys = hasNetwork ? [['Journeys', toolCommand('@playwright/test', ['test'])]] : [];

/**
 * Two rows of checks that don't need each other.
 * @type {Check[][]}
 */
const rows = [
  [
    ['Types', toolCommand('typescript', ['--noEmit'])],
    ['Lint', ['scripts/lint.mjs']],
    ['Logic and screens', toolCommand('vitest', ['run'])],
  ],
  [['Build', buildCommand(process.env.DIST_DIR)], ...journeys],
];

/**
 * Shows the output at once, or whole at the end when another row is at work. Answers whether the check passed.
 * @param {Check} check
 * @param {boolean} isAlone
 */
async function runCheck([title, args], isAlone) {
  const started = Date.now();
  if (isAlone) console.log(`\n== ${title}`);
  const child = spawn(process.execPath, args, {
    cwd: projectFolder,
    stdio: isAlone ? 'inherit' : ['ignore', 'pipe', 'pipe'],
  });
  /** @type {Buffer[]} */
  const output = [];
  child.stdout?.on('data', (part) => output.push(part));
  child.stderr?.on('data', (part) => output.push(part));
  const [code, signal] = await once(child, 'close');
  if (!isAlone) process.stdout.write(`\n== ${title}\n${Buffer.concat(output)}`);
  const seconds = ((Date.now() - started) / 1000).toFixed(1);
  const end = signal ? 'was ended, most likely for lack of memory,' : code === 0 ? 'passed' : 'FAILED';
  console.log(`== ${title}: ${end} after ${seconds} s`);
  return code === 0;
}

/**
 * @param {Check[]} row
 * @param {boolean} isAlone
 */
async function runRow(row, isAlone) {
  for (const check of row) if (!(await runCheck(check, isAlone))) return false;
  return true;
}

// Each row keeps some four cores busy. Where nobody waits for the answer, none slows the other down:
// a check that ran out of patience would say that the program is broken.
if (availableParallelism() >= 8 && !process.env.CI) {
  console.log('Two rows of checks at once; each tells when it is done.');
  const results = await Promise.all(rows.map((row) => runRow(row, false)));
  process.exitCode = results.every(Boolean) && hasNetwork ? 0 : 1;
} else process.exitCode = (await runRow(rows.flat(), true)) && hasNetwork ? 0 : 1;
