import { createReadStream, existsSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import { extname, join, normalize, sep } from 'node:path';
import { createBackend } from '../backend/server.mjs';
import { handleWorld } from '../dev/world/server.mjs';
import { projectFolder } from './ensure.mjs';

const mediaTypes = {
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

/** The built file for a path; every other navigation gets the program itself. */
function findFile(folder, pathname) {
  // Decoding comes before normalizing, so that an encoded ".." is resolved as well before the
  // check below. Malformed encoding throws here, which serveFile answers with 404.
  const file = normalize(join(folder, decodeURIComponent(pathname)));
  // The separator matters: without it a neighbour such as "dist-old" would count as inside "dist".
  const isInside = file === folder || file.startsWith(folder + sep);
  if (isInside && existsSync(file) && statSync(file).isFile()) return file;
  // A path like /map/12 is a screen of the program and gets index.html, while a missing /logo.png
  // has an extension and gets 404.
  return extname(pathname) ? undefined : join(folder, 'index.html');
}

function serveFile(response, folder, pathname) {
  let file;
  try {
    file = findFile(folder, pathname);
  } catch {
    file = undefined; // a path that is no valid text
  }
  if (!file) {
    response.writeHead(404).end();
    return;
  }
  // Files under /assets/ may be kept for a year (31536000 seconds) without asking again. Others,
  // index.html among them, are checked each time, so that a new build is noticed.
  const isNamedByContent = pathname.startsWith('/assets/');
  response.writeHead(200, {
    'content-type': mediaTypes[extname(file)] ?? 'application/octet-stream',
    'content-length': statSync(file).size,
    'cache-control': isNamedByContent ? 'public, max-age=31536000, immutable' : 'no-cache',
  });
  createReadStream(file).pipe(response);
}

/** Serves the built program, the local backend and the stand-in world on one address. */
export async function startServer({
  port = 4173,
  host = '127.0.0.1',
  dataDir,
  distDir,
  log = console.log,
} = {}) {
  const folder = distDir ?? join(projectFolder, 'dist');
  const backend = await createBackend({
    dataDir: dataDir ?? join(projectFolder, '.data', 'backend'),
    siteUrl: `http://${host === '0.0.0.0' ? 'localhost' : host}:${port}/`,
    log,
  });
  const server = createServer(async (request, response) => {
    try {
      const url = new URL(request.url ?? '/', 'http://localhost');
      if (url.pathname.startsWith('/backend/')) await backend.handle(request, response);
      else if (!(await handleWorld(request, response, url))) serveFile(response, folder, url.pathname);
    } catch (error) {
      log(`${request.method} ${request.url}: ${error?.stack ?? error}`);
      // Once headers are out, a second writeHead would throw, so the response can then only be
      // ended.
      if (!response.headersSent) response.writeHead(500);
      response.end();
    }
  });
  // A failure to listen comes as an event and not as an exception. Passing it to reject makes
  // startServer fail instead of waiting forever.
  await new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, resolve);
  });
  return {
    port: server.address().port,
    async close() {
      // server.close waits for open connections, so these are cut first. The backend closes last,
      // when no new request can reach it.
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      await backend.close();
    },
  };
}
