import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join, resolve } from 'node:path';
import { createBackend } from '../backend/server.ts';
import { handleWorld } from '../dev/world/server.ts';
import { type ScriptStart, serveBuiltProgram } from './builtProgram.ts';
import { projectFolder } from './ensure.mjs';

interface ServerOptions {
  port?: number;
  host?: string;
  dataDir?: string;
  distDir?: string;
  /** Until then whoever asks for a file of the program waits. */
  built?: Promise<unknown>;
  log?: (line: string) => void;
  scriptStart?: ScriptStart;
}

/** Serves the built program, the local backend and the stand-in world on one address. */
export async function startServer({
  port = 4173,
  host = '127.0.0.1',
  dataDir = join(projectFolder, '.data', 'backend'),
  distDir = 'dist',
  built,
  log = console.log,
  scriptStart = () => '',
}: ServerOptions = {}) {
  // A relative distDir counts from the project folder, wherever the process was started; an
  // absolute one stays as it is.
  const serveProgram = serveBuiltProgram(resolve(projectFolder, distDir), scriptStart);
  // Browsers keep what belongs to "127.0.0.1" apart from what belongs to "localhost".
  const name = /^(0\.0\.0\.0|127\.0\.0\.1|::1?)$/.test(host) ? 'localhost' : host;
  const address = `http://${name}:${port}/`;
  const backend = await createBackend({
    dataDir,
    siteUrl: address,
    adminEmail: process.env.ADMIN_EMAIL ?? '',
    needsConfirmation: process.env.REQUIRE_EMAIL_CONFIRMATION === '1',
    log,
  });

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const address = request.url ?? '/';
    // A request target such as "//" is no valid URL. It gets 400 here, where new URL would throw
    // and end in a logged 500.
    if (!URL.canParse(address, 'http://localhost')) {
      response.writeHead(400).end();
      return;
    }
    const url = new URL(address, 'http://localhost');
    if (url.pathname.startsWith('/backend/')) await backend.handle(request, response);
    else if (!(await handleWorld(request, response, url))) {
      // Comes after the other two, so that they answer while the build still runs. Without a
      // promise this goes on at once; if it rejects, the request ends with 500.
      await built;
      await serveProgram(request, response, url.pathname);
    }
  }

  const server = createServer((request, response) => {
    // createServer ignores the promise of its handler, so a rejection must be caught here or it
    // would go unhandled.
    answer(request, response).catch((error: Error) => {
      log(`${request.method} ${request.url}: ${error.stack}`);
      if (!response.headersSent) response.writeHead(500);
      response.end();
    });
  });
  await new Promise<void>((resolve, reject) => {
    // A taken port is the failure a user can mend, so it gets a message that says how; other
    // errors pass unchanged.
    server.once('error', (error: NodeJS.ErrnoException) => {
      const isTaken = error.code === 'EADDRINUSE';
      reject(
        isTaken ? new Error(`Port ${port} is taken. End what uses it, or name another one in PORT.`) : error,
      );
    });
    server.listen(port, host, resolve);
  });
  return {
    address,
    port: (server.address() as AddressInfo).port,
    async close() {
      // Open connections would keep server.close waiting, so they are cut first.
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      await backend.close();
    },
  };
}
