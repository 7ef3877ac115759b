import { addressOf, firstFiles, isLater, laterFiles } from './programFiles';
import { dropOldFiles, keepFiles, makeFromOldFiles, readFile } from './programStore';
import type { PageMessage, WorkerMessage } from './workerMessages';

/**
 * The service worker that keeps the program on the device. It first installs the screens from import to documents.
 * After an interruption the installation goes on where it stopped, and of a new version only changed files are fetched.
 * Large parts that are seldom needed are stored later, when the page asks for them.
 */
const worker = self as unknown as ServiceWorkerGlobalScope;

worker.addEventListener('install', (event) => {
  event.waitUntil(
    makeFromOldFiles()
      .catch(() => {})
      .then(() => keepFiles(firstFiles)),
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

/** The settling that is under way: pages ask for it whenever the network comes back. */
let settling: Promise<void> | undefined;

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

/** Called once a page of this version is open: nothing needs the old version's files any more. */
async function settle(): Promise<void> {
  await dropOldFiles();
  await keepFiles(firstFiles);
  await keepFiles(laterFiles);
}

worker.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== 'GET' || origin !== location.origin || /^\/(backend|world)\//.test(pathname)) return;
  const path = addressOf.has(pathname) || request.mode !== 'navigate' ? pathname : '/index.html';
  const address = addressOf.get(path);
  if (address) event.respondWith(readFile(request, address, isLater(path)));
  // A page of the version before still asks for its own files until it is reloaded.
  else if (pathname.startsWith('/assets/')) event.respondWith(readFile(request, pathname, false));
});
