import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { findChromium } from './chromium.mjs';

export const projectFolder = dirname(dirname(fileURLToPath(import.meta.url)));

/**
 * Runs a command with its output shown; ends this process when it fails.
 * @param {string} command
 * @param {string[]} args
 * @param {import('node:child_process').SpawnSyncOptions} options
 */
export function run(command, args, options = {}) {
  const result = spawnSync(command, args, { cwd: projectFolder, stdio: 'inherit', ...options });
  if (result.error) throw result.error;
  if (result.status !== 0) process.exit(result.status ?? 1);
}

/**
 * Runs a tool that the project installs.
 * @param {string} name
 * @param {string[]} args
 * @param {import('node:child_process').SpawnSyncOptions} [options]
 */
export function runTool(name, args, options) {
  run(process.execPath, toolCommand(name, args), options);
}

/**
 * What Node needs to run such a tool.
 * @param {string} name
 * @param {string[]} args
 * @returns {string[]}
 */
export function toolCommand(name, args) {
  const folder = join(projectFolder, 'node_modules', name);
  const { bin } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  return [join(folder, typeof bin === 'string' ? bin : Object.values(bin)[0]), ...args];
}

/**
 * @param {string} file
 * @returns {Record<string, { version?: string, integrity?: string, optional?: boolean }>}
 */
function readLock(file) {
  try {
    return JSON.parse(readFileSync(join(projectFolder, file), 'utf8')).packages;
  } catch {
    return {};
  }
}

/** Whether what npm noted as installed is what the lock file names; packages of other systems may be missing. */
function arePackagesCurrent() {
  const installed = readLock('node_modules/.package-lock.json');
  return Object.entries(readLock('package-lock.json')).every(
    ([path, { version, integrity, optional }]) =>
      path === '' ||
      (installed[path]
        ? installed[path].version === version && installed[path].integrity === integrity
        : optional === true),
  );
}

/** Installs the packages when they are missing or others than the lock file names. */
export function ensurePackages() {
  if (arePackagesCurrent()) return;
  console.log('Installing packages…');
  // On Windows npm is a script, which Node starts only through a shell.
  run('npm', ['ci', '--no-audit', '--no-fund'], { shell: process.platform === 'win32' });
}

/**
 * Loads a module of the project that is written in TypeScript, as those are that run with its packages.
 * @param {string} path
 */
export async function importTyped(path) {
  // @ts-expect-error It has no types.
  await import('@oxc-node/core/register');
  return import(pathToFileURL(join(projectFolder, path)).href);
}

/** The tests need a Chromium: with administrator's rights it comes from the system's packages. */
export function ensureChromium() {
  if (findChromium()) return;
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium…');
    run('apt-get', ['update', '-qq']);
    run('apt-get', ['install', '-y', '-qq', 'chromium'], {
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    });
    if (findChromium()) return;
  }
  console.error(
    'The tests need Chromium. Install it (on Debian: apt-get install chromium) or name it in CHROMIUM_PATH.',
  );
  process.exit(1);
}
