import type { Plugin } from 'vite';
import { handleWorld } from './server.ts';

/** Answers for the outside services on Vite's own server. */
export const standInWorld: Plugin = {
  name: 'stand-in-world',
  configureServer: ({ middlewares }) =>
    void middlewares.use(async (request, response, next) => {
      const url = new URL(request.url ?? '/', 'http://localhost');
      if (!(await handleWorld(request, response, url))) next();
    }),
};
