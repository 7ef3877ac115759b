import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { ensurePackages, importTyped, projectFolder, toolCommand } from './ensure.mjs';

ensurePackages();
const build = spawn(process.execPath, toolCommand('vite', ['build', '--logLevel', 'error']), {
  cwd: projectFolder,
  stdio: 'inherit',
});
// The server loads meanwhile.
const [[code], { startServer }] = await Promise.all([once(build, 'exit'), importTyped('scripts/serve.ts')]);
if (code !== 0) process.exit(code ?? 1);
const { port } = await startServer({
  port: Number(process.env.PORT ?? 4173),
  host: process.env.HOST ?? '127.0.0.1',
});
console.log(`Velunor: http://localhost:${port}/`);
