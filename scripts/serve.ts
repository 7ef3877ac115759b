import { existsSync, statSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingHttpHeaders, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize, sep } from 'node:path';
import { compress } from '../backend/compress.ts';
import { createBackend } from '../backend/server.ts';
import { handleWorld } from '../dev/world/server.ts';
import { projectFolder } from './ensure.mjs';

const mediaTypes: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.wasm': 'application/wasm',
  '.ttf': 'font/ttf',
  '.ods': 'application/vnd.oasis.opendocument.spreadsheet',
  '.mp4': 'video/mp4',
};

/** These are named by their content. */
const isAsset = (pathname: string) => pathname.startsWith('/assets/');

/** The built file for a path; every other navigation gets the program itself. */
function findFile(folder: string, pathname: string): string | undefined {
  let path: string;
  try {
    path = decodeURIComponent(pathname);
  } catch {
    return undefined; // no valid text
  }
  const file = normalize(join(folder, path));
  const isInside = file === folder || file.startsWith(folder + sep);
  if (isInside && existsSync(file) && statSync(file).isFile()) return file;
  return extname(pathname) || isAsset(pathname) ? undefined : join(folder, 'index.html');
}

const safetyHeaders = {
  'x-content-type-options': 'nosniff',
  'referrer-policy': 'strict-origin-when-cross-origin',
};

/**
 * What pages may do (the README tells hosts the same): scripts only from here, PDFs made and shown in blobs, maps and
 * the backend anywhere on secure addresses. Workers would be bound by a policy of their own; the DWG reader, which
 * writes functions for itself, runs in one.
 */
const pageHeaders = {
  'content-security-policy': [
    "default-src 'self'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "style-src 'self' 'unsafe-inline'",
    "worker-src 'self' blob:",
    "frame-src 'self' blob:",
    "object-src 'self' blob:",
    "img-src 'self' data: blob: https:",
    "media-src 'self' blob: https:",
    "font-src 'self' data:",
    "connect-src 'self' data: blob: https:",
    "base-uri 'self'",
    "form-action 'self'",
    "frame-ancestors 'none'",
  ].join('; '),
  'x-frame-options': 'DENY',
};

type ScriptStart = (request: IncomingMessage) => string;

/** Compressed once for each file that is asked for; a new build has other names or times. */
const sentFiles = new Map<string, ReturnType<typeof compress>>();

/** The file as the browser takes it, with `start` before its own text. */
function readForSending(headers: IncomingHttpHeaders, file: string, mediaType: string, start: string) {
  const key = [file, statSync(file).mtimeMs, headers['accept-encoding'], start].join(' ');
  let sending = sentFiles.get(key);
  if (!sending) {
    sending = readFile(file).then((body) =>
      compress(headers, mediaType, start ? Buffer.concat([Buffer.from(start), body]) : body),
    );
    sentFiles.set(key, sending);
    sending.catch(() => sentFiles.delete(key));
  }
  return sending;
}

async function serveFile(
  request: IncomingMessage,
  response: ServerResponse,
  folder: string,
  pathname: string,
  scriptStart: ScriptStart,
) {
  const file = findFile(folder, pathname);
  if (!file) {
    response.writeHead(404).end();
    return;
  }
  const mediaType = mediaTypes[extname(file)] ?? 'application/octet-stream';
  const start = mediaType.startsWith('text/javascript') ? scriptStart(request) : '';
  const { headers, body } = await readForSending(request.headers, file, mediaType, start);
  response.writeHead(200, {
    ...safetyHeaders,
    ...(mediaType.startsWith('text/html') && pageHeaders),
    ...headers,
    'content-type': mediaType,
    'content-length': body.length,
    'cache-control': isAsset(pathname) ? 'public, max-age=31536000, immutable' : 'no-cache',
  });
  response.end(body);
}

interface ServerOptions {
  port?: number;
  host?: string;
  dataDir?: string;
  distDir?: string;
  log?: (line: string) => void;
  scriptStart?: ScriptStart;
}

/**
 * Serves the built program, the local backend and the stand-in world on one address. What `scriptStart` answers for a
 * request goes before the script that is sent.
 */
export async function startServer({
  port = 4173,
  host = '127.0.0.1',
  dataDir,
  distDir,
  log = console.log,
  scriptStart = () => '',
}: ServerOptions = {}) {
  const folder = distDir ?? join(projectFolder, 'dist');
  const backend = await createBackend({
    dataDir: dataDir ?? join(projectFolder, '.data', 'backend'),
    siteUrl: `http://${host === '0.0.0.0' ? 'localhost' : host}:${port}/`,
    adminEmail: process.env.ADMIN_EMAIL ?? '',
    needsConfirmation: process.env.REQUIRE_EMAIL_CONFIRMATION === '1',
    log,
  });
  const server = createServer(async (request, response) => {
    try {
      const address = request.url ?? '/';
      if (!URL.canParse(address, 'http://localhost')) {
        response.writeHead(400).end();
        return;
      }
      const url = new URL(address, 'http://localhost');
      if (url.pathname.startsWith('/backend/')) await backend.handle(request, response);
      else if (!(await handleWorld(request, response, url))) {
        await serveFile(request, response, folder, url.pathname, scriptStart);
      }
    } catch (error) {
      log(`${request.method} ${request.url}: ${(error as Error | undefined)?.stack ?? error}`);
      if (!response.headersSent) response.writeHead(500);
      response.end();
    }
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
