import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { findChromium } from './chromium.mjs';

export const projectFolder = dirname(dirname(fileURLToPath(import.meta.url)));

/**
 * Ends this process with a sentence that says the way out.
 * @param {string} sentence
 * @returns {never}
 */
export function giveUp(sentence) {
  console.error(sentence);
  process.exit(1);
}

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
 * What Node needs to build the program for the local backend and the stand-in world, without the settings of a release
 * and beside the files of one.
 * @param {string} outDir
 */
export const buildCommand = (outDir) =>
  toolCommand('vite', [
    'build',
    ...['--mode', 'stand-in', '--logLevel', 'error', '--outDir', outDir, '--emptyOutDir'],
  ]);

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

function refuseOldNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  const isRecent = major === 20 ? minor >= 19 : major === 22 ? minor >= 12 : major > 22;
  if (!isRecent) {
    giveUp(
      `This is Node.js ${process.versions.node}; the program needs 20.19, 22.12 or later: https://nodejs.org/`,
    );
  }
}

/**
 * The first file that this user can't write over, if any; a folder's own files count where `isDeep`.
 * @param {string} path
 * @param {boolean} isDeep
 * @returns {string | undefined}
 */
function findForeignFile(path, isDeep) {
  try {
    accessSync(path, constants.W_OK);
    if (!isDeep || !statSync(path).isDirectory()) return undefined;
    return readdirSync(path)
      .map((name) => findForeignFile(join(path, name), true))
      .find(Boolean);
  } catch (error) {
    return /** @type {NodeJS.ErrnoException} */ (error).code === 'ENOENT' ? undefined : path;
  }
}

/** A run as root leaves files that nobody else can write over. */
function refuseForeignFiles() {
  const areDeep = {
    '.': false,
    node_modules: false,
    'node_modules/.vite': true,
    '.data': true,
    'test-results': true,
  };
  const foreign = Object.entries(areDeep)
    .map(([folder, isDeep]) => findForeignFile(join(projectFolder, folder), isDeep))
    .find(Boolean);
  if (!foreign) return;
  giveUp(
    `You may not write to ${foreign}, most likely since a run as root. To get all back: ` +
      `sudo chown -R "$(id -un)" "${projectFolder}"`,
  );
}

/** Installs the packages when they are missing or others than the lock file names. */
export function ensurePackages() {
  refuseOldNode();
  refuseForeignFiles();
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
  const found = findChromium();
  if (found && !existsSync(found)) giveUp(`CHROMIUM_PATH names a file that isn't there: ${found}`);
  if (found) return;
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium…');
    run('apt-get', ['update', '-qq']);
    run('apt-get', ['install', '-y', '-qq', 'chromium'], {
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    });
    if (findChromium()) return;
  }
  giveUp(
    'The tests need Chromium. Install it (on Debian: sudo apt-get install chromium), then run them again as yourself, ' +
      'or name it in CHROMIUM_PATH.',
  );
}
