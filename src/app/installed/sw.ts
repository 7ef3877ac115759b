import {
  digestText,
  type FilePack,
  isLaterPart,
  joinFileNames,
  type RenamedFile,
  splitFileNames,
} from './builtFiles';
import type { PageMessage, WorkerMessage } from './workerMessages';

/**
 * The service worker that keeps the program on the device. It first installs the screens from import to documents.
 * After an interruption the installation goes on where it stopped, and of a new version only changed files are fetched.
 * Large parts that are seldom needed are stored later, when the page asks for them.
 */
interface ProgramFile {
  url: string;
  /** Null if the file's name has a hash of its content. */
  revision: string | null;
}

const worker = self as unknown as ServiceWorkerGlobalScope;

const cacheName = 'velunor-program-v1';
const parallelFetches = 6;

/** When more files than this are missing they are fetched in packs: on a weak line each request costs a wait. */
const manyFiles = 50;

/** Written by the build. */
const files = (self as unknown as { __WB_MANIFEST: ProgramFile[] }).__WB_MANIFEST;
const isPack = (url: string) => url.startsWith('assets/small-files-');
const isRenamedFiles = (url: string) => url.startsWith('assets/file-names-');
const packs = files.filter(({ url }) => isPack(url)).map(({ url }) => `/${url}`);
const renamedFiles = `/${files.find(({ url }) => isRenamedFiles(url))?.url}`;
const addressOf = new Map<string, string>();
for (const { url, revision } of files) {
  if (!isPack(url) && !isRenamedFiles(url)) {
    addressOf.set(`/${url}`, revision ? `/${url}?revision=${revision}` : `/${url}`);
  }
}
const isLater = (path: string) => isLaterPart(path.slice(1));
const laterFiles = [...addressOf].filter(([path]) => isLater(path)).map(([, address]) => address);
const firstFiles = [...addressOf.values()].filter((address) => !laterFiles.includes(address));

/** Acts on several items at once; stops at the first failure. */
async function actOnEach(items: readonly string[], act: (item: string) => Promise<void>): Promise<void> {
  const waiting = [...items];
  const actOnNext = async (): Promise<void> => {
    const item = waiting.shift();
    if (item === undefined) return;
    await act(item);
    await actOnNext();
  };
  await Promise.all(Array.from({ length: parallelFetches }, actOnNext));
}

async function fetchWhole(url: string): Promise<Response> {
  // A file named by its content may come from the browser's own memory.
  const response = await fetch(url, { cache: url.includes('?revision=') ? 'reload' : 'default' });
  if (!response.ok) throw new Error(`${url}: ${response.status}`);
  return response;
}

function keepText(cache: Cache, name: string, text: string): Promise<void> {
  const type = name.endsWith('.css') ? 'text/css' : 'text/javascript';
  return cache.put(
    `/assets/${name}`,
    new Response(text, { headers: { 'content-type': `${type}; charset=utf-8` } }),
  );
}

/** Fetches what the device doesn't have yet; after a failure the next call goes on from there. */
async function keep(addresses: readonly string[]): Promise<void> {
  const cache = await caches.open(cacheName);
  const listMissing = async () => {
    const kept = new Set((await cache.keys()).map(({ url }) => url));
    return addresses.map((address) => new URL(address, location.href).href).filter((url) => !kept.has(url));
  };
  if ((await listMissing()).length > manyFiles) {
    await actOnEach(packs, async (url) => {
      const pack: FilePack = await (await fetchWhole(url)).json();
      await Promise.all(Object.entries(pack).map(([name, text]) => keepText(cache, name, text)));
    });
  }
  await actOnEach(await listMissing(), async (url) => {
    const response = await fetchWhole(url);
    // Browsers refuse to open a page from a response that was redirected: a copy has no such mark.
    await cache.put(url, response.redirected ? new Response(response.body, response) : response);
  });
}

/** Most files of a new version differ from those of the one before only in the names of others: those are made here. */
async function makeFromOldFiles(): Promise<void> {
  const cache = await caches.open(cacheName);
  const old = (await cache.keys()).filter(({ url }) => {
    const { pathname } = new URL(url);
    return /^\/assets\/.*\.js$/.test(pathname) && !addressOf.has(pathname);
  });
  if (old.length === 0) return;
  const renamed: RenamedFile[] = await (await fetchWhole(renamedFiles)).json();
  for (const request of old) {
    const response = await cache.match(request);
    if (!response) continue;
    const { body } = splitFileNames(await response.text());
    const bodyHash = await digestText(body);
    for (const [hash, name, ...names] of renamed) {
      if (hash === bodyHash) await keepText(cache, name, joinFileNames({ body, names }));
    }
  }
}

/** Stands in the cache once the files of the version before are gone. */
const settledMark = `${addressOf.get('/index.html')}&settled`;

/** Only once for each version: files that are unknown later on belong to a newer version that is being installed. */
async function dropOldFiles(): Promise<void> {
  const cache = await caches.open(cacheName);
  if (await cache.match(settledMark)) return;
  const own = new Set([...addressOf.values()].map((address) => new URL(address, location.href).href));
  for (const request of await cache.keys()) if (!own.has(request.url)) await cache.delete(request);
  await cache.put(settledMark, new Response());
}

/** Called once a page of this version is open: nothing needs the old version's files any more. */
async function settle(): Promise<void> {
  await dropOldFiles();
  await keep(firstFiles);
  await keep(laterFiles);
}

/** The settling that is under way: pages ask for it whenever the network comes back. */
let settling: Promise<void> | undefined;

worker.addEventListener('install', (event) => {
  event.waitUntil(
    makeFromOldFiles()
      .catch(() => {})
      .then(() => keep(firstFiles)),
  );
});

worker.addEventListener('activate', (event) => {
  event.waitUntil(worker.clients.claim());
});

worker.addEventListener('message', (event) => {
  const message: PageMessage = event.data;
  if (message === 'take-over') event.waitUntil(takeOver());
  // A page of another version may say something else.
  else if (message.keepLaterPartsFor !== undefined) keepLaterParts(event, message.keepLaterPartsFor);
});

/** Not with several windows open: the user may be typing in another one. */
async function takeOver(): Promise<void> {
  const windows = await worker.clients.matchAll({ type: 'window', includeUncontrolled: true });
  if (windows.length <= 1) await worker.skipWaiting();
}

function keepLaterParts(event: ExtendableMessageEvent, startScript: string): void {
  const tellPage = (message: WorkerMessage) => event.source?.postMessage(message);
  if (!addressOf.has(new URL(startScript, location.href).pathname)) {
    tellPage('page-is-outdated');
    return;
  }
  settling ??= settle().finally(() => {
    settling = undefined;
  });
  event.waitUntil(settling.catch(() => tellPage('parts-are-missing')));
}

worker.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== 'GET' || origin !== location.origin || /^\/(backend|world)\//.test(pathname)) return;
  const path = addressOf.has(pathname) || request.mode !== 'navigate' ? pathname : '/index.html';
  const address = addressOf.get(path);
  if (address) event.respondWith(serveFile(request, address, isLater(path)));
  // A page of the version before still asks for its own files until it is reloaded.
  else if (pathname.startsWith('/assets/')) event.respondWith(serveFile(request, pathname, false));
});

/** From the device, else from the network; `keepsResponse` stores what came from there. */
async function serveFile(request: Request, address: string, keepsResponse: boolean): Promise<Response> {
  const cache = await caches.open(cacheName);
  const kept = await cache.match(address);
  if (kept) return kept;
  const response = await fetch(request);
  if (keepsResponse && response.ok) await cache.put(address, response.clone());
  return response;
}
