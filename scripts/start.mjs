import { ensurePackages, importTyped, runTool } from './ensure.mjs';

ensurePackages();
runTool('vite', ['build', '--logLevel', 'error']);
const { startServer } = await importTyped('scripts/serve.ts');
const { port } = await startServer({
  port: Number(process.env.PORT ?? 4173),
  host: process.env.HOST ?? '127.0.0.1',
});
console.log(`Velunor: http://localhost:${port}/`);
