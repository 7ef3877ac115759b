/*
 * Offers each request to handleWorld first; those it answers with false go on to Vite.
 */
import { handleWorld } from './server.mjs';

export const standInWorld = {
  name: 'stand-in-world',
  // void keeps the return value from Vite, which would call a returned function later.
  configureServer: ({ middlewares }) =>
    void middlewares.use(async (request, response, next) => {
      const url = new URL(request.url, 'http://localhost');
      if (!(await handleWorld(request, response, url))) next();
    }),
};
