import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { createBackend } from '../backend/server.ts';
import { handleWorld } from '../dev/world/server.ts';
import { type ScriptStart, serveBuiltProgram } from './builtProgram.ts';
import { projectFolder } from './ensure.mjs';

interface ServerOptions {
  port?: number;
  host?: string;
  dataDir?: string;
  distDir?: string;
  log?: (line: string) => void;
  scriptStart?: ScriptStart;
}

/** Serves the built program, the local backend and the stand-in world on one address. */
export async function startServer({
  port = 4173,
  host = '127.0.0.1',
  dataDir = join(projectFolder, '.data', 'backend'),
  distDir = join(projectFolder, 'dist'),
  log = console.log,
  scriptStart = () => '',
}: ServerOptions = {}) {
  const serveProgram = serveBuiltProgram(distDir, scriptStart);
  const backend = await createBackend({
    dataDir,
    siteUrl: `http://${host === '0.0.0.0' ? 'localhost' : host}:${port}/`,
    adminEmail: process.env.ADMIN_EMAIL ?? '',
    needsConfirmation: process.env.REQUIRE_EMAIL_CONFIRMATION === '1',
    log,
  });

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const address = request.url ?? '/';
    if (!URL.canParse(address, 'http://localhost')) {
      response.writeHead(400).end();
      return;
    }
    const url = new URL(address, 'http://localhost');
    if (url.pathname.startsWith('/backend/')) await backend.handle(request, response);
    else if (!(await handleWorld(request, response, url))) {
      await serveProgram(request, response, url.pathname);
    }
  }

  const server = createServer((request, response) => {
    answer(request, response).catch((error: Error) => {
      log(`${request.method} ${request.url}: ${error.stack}`);
      if (!response.headersSent) response.writeHead(500);
      response.end();
    });
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, resolve);
  });
  return {
    port: (server.address() as AddressInfo).port,
    async close() {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      await backend.close();
    },
  };
}
