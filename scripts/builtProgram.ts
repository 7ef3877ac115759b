import { createHash } from 'node:crypto';
import { existsSync, statSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http';
import { extname, join, normalize, sep } from 'node:path';
import { LRUCache } from 'lru-cache';
import { compress } from '../backend/compress.ts';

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

export type ScriptStart = (request: IncomingMessage) => string;

/** More than the program has; a server that outlives many builds drops the files of old ones. */
const mostKeptFiles = 1000;

/** Serves the built program from a folder. What `scriptStart` answers goes before the text of each script. */
export function serveBuiltProgram(folder: string, scriptStart: ScriptStart) {
  /** Compressed once for each file that is asked for; a new build has other names or times. */
  const keptFiles = new LRUCache<string, ReturnType<typeof prepareFile>>({ max: mostKeptFiles });

  /** The file as the browser takes it. */
  function readForSending(request: IncomingMessage, file: string, mediaType: string) {
    const { headers } = request;
    const start = mediaType.startsWith('text/javascript') ? scriptStart(request) : '';
    const key = [file, statSync(file).mtimeMs, headers['accept-encoding'], start].join(' ');
    const kept = keptFiles.get(key);
    if (kept) return kept;
    const prepared = prepareFile(file, start, mediaType, headers);
    keptFiles.set(key, prepared);
    prepared.catch(() => keptFiles.delete(key));
    return prepared;
  }

  return async (request: IncomingMessage, response: ServerResponse, pathname: string) => {
    const file = findFile(folder, pathname);
    if (!file) {
      response.writeHead(404).end();
      return;
    }
    const mediaType = mediaTypes[extname(file)] ?? 'application/octet-stream';
    const { headers, body, etag } = await readForSending(request, file, mediaType);
    const isKnown = request.headers['if-none-match'] === etag;
    response.writeHead(isKnown ? 304 : 200, {
      ...safetyHeaders,
      ...(mediaType.startsWith('text/html') && pageHeaders),
      ...headers,
      etag,
      'content-type': mediaType,
      'cache-control': isAsset(pathname) ? 'public, max-age=31536000, immutable' : 'no-cache',
      ...(!isKnown && { 'content-length': body.length }),
    });
    response.end(isKnown ? undefined : body);
  };
}

async function prepareFile(file: string, start: string, mediaType: string, wanted: IncomingHttpHeaders) {
  const sent = await compress(wanted, mediaType, Buffer.concat([Buffer.from(start), await readFile(file)]));
  return { ...sent, etag: `"${createHash('sha256').update(sent.body).digest('base64url')}"` };
}
