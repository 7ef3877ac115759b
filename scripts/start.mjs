import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';
import { buildCommand, ensurePackages, giveUp, importTyped, projectFolder } from './ensure.mjs';

ensurePackages();

// Where npm is ended by a signal, it ends its shell alone: the server would go on with its port and its data.
const shell = process.ppid;
if (process.env.npm_command) setInterval(() => process.ppid === shell || process.exit(), 1000).unref();

const distDir = '.data/program';
const build = spawn(process.execPath, buildCommand(distDir), {
  cwd: projectFolder,
  stdio: ['ignore', 'inherit', 'pipe'],
});
const faults = text(build.stderr);
const built = once(build, 'close');

// The server loads meanwhile. Where its port or its data are taken, the build ends before it writes over the files that
// another server sends.
const { startServer } = await importTyped('scripts/serve.ts');
const { address } = await startServer({
  port: Number(process.env.PORT ?? 4173),
  host: process.env.HOST ?? '127.0.0.1',
  distDir,
  built,
}).catch((/** @type {Error} */ error) => {
  build.kill();
  return giveUp(error.message);
});

const [code, signal] = await built;
if (signal) giveUp('The build was ended, most likely for lack of memory: it needs 1 GB.');
if (code !== 0) giveUp(await faults);
console.log(`Velunor: ${address}`);
