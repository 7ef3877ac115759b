import type { Plugin } from 'vite';
import { importTyped } from '../../scripts/ensure.mjs';

/** Answers for the outside services on Vite's own server. */
export const standInWorld: Plugin = {
  name: 'stand-in-world',
  configureServer: async ({ middlewares }) => {
    // Vite's settings may not import the program's own modules, which this world reckons with.
    const { handleWorld }: typeof import('./server.ts') = await importTyped('dev/world/server.ts');
    middlewares.use(async (request, response, next) => {
      const url = new URL(request.url ?? '/', 'http://localhost');
      if (!(await handleWorld(request, response, url))) next();
    });
  },
};
