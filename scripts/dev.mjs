import { ensurePackages, giveUp, importTyped } from './ensure.mjs';

ensurePackages();
const { startServer } = await importTyped('scripts/serve.ts');
// Vite passes what is not the program itself on to this server (see vite.config.ts).
await startServer({ port: Number(process.env.PORT ?? 4174) }).catch((/** @type {Error} */ error) =>
  giveUp(error.message),
);
const { createServer } = await import('vite');
const dev = await createServer();
await dev.listen();
dev.printUrls();
