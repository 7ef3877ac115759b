import { runWithConcurrency } from '../../core/tasks';
import { digestText, type FilePack, joinFileNames, type RenamedFile, splitFileNames } from './builtFiles';
import { addressOf, packs, renamedFileLists } from './programFiles';

/** The program's files as the device keeps them. */
const openStore = () => caches.open('velunor-program-v1');

const parallelFetches = 6;

/** When more files than this are missing they are fetched in packs: on a weak line each request costs a wait. */
const manyFiles = 50;

/** Fetches what the device doesn't have yet; after a failure the next call goes on from there. */
export async function keepFiles(addresses: readonly string[]): Promise<void> {
  const store = await openStore();
  const listMissing = async () => {
    const kept = new Set((await store.keys()).map(({ url }) => url));
    return addresses.map((address) => new URL(address, location.href).href).filter((url) => !kept.has(url));
  };
  if ((await listMissing()).length > manyFiles) {
    await runWithConcurrency(packs, parallelFetches, async (url) => {
      const pack: FilePack = await (await fetchWhole(url)).json();
      await Promise.all(Object.entries(pack).map(([name, text]) => keepText(store, name, text)));
    });
  }
  await runWithConcurrency(await listMissing(), parallelFetches, async (url) => {
    const response = await fetchWhole(url);
    // Browsers refuse to open a page from a response that was redirected: a copy has no such mark.
    await store.put(url, response.redirected ? new Response(response.body, response) : response);
  });
}

async function fetchWhole(url: string): Promise<Response> {
  // A file named by its content may come from the browser's own memory.
  const response = await fetch(url, { cache: url.includes('?revision=') ? 'reload' : 'default' });
  if (!response.ok) throw new Error(`${url}: ${response.status}`);
  return response;
}

function keepText(store: Cache, name: string, text: string): Promise<void> {
  const type = name.endsWith('.css') ? 'text/css' : 'text/javascript';
  return store.put(
    `/assets/${name}`,
    new Response(text, { headers: { 'content-type': `${type}; charset=utf-8` } }),
  );
}

/** Most files of a new version differ from those of the one before only in the names of others: those are made here. */
export async function makeFromOldFiles(): Promise<void> {
  const store = await openStore();
  const old = (await store.keys()).filter(({ url }) => {
    const { pathname } = new URL(url);
    return /^\/assets\/.*\.js$/.test(pathname) && !addressOf.has(pathname);
  });
  if (old.length === 0) return;
  const lists = renamedFileLists.map(async (url): Promise<RenamedFile[]> => (await fetchWhole(url)).json());
  const renamed = (await Promise.all(lists)).flat();
  for (const request of old) {
    const response = await store.match(request);
    if (!response) continue;
    const { body } = splitFileNames(await response.text());
    const bodyHash = await digestText(body);
    for (const [hash, name, ...names] of renamed) {
      if (hash === bodyHash) await keepText(store, name, joinFileNames({ body, names }));
    }
  }
}

/** Stands in the store once the files of the version before are gone. */
const settledMark = `${addressOf.get('/index.html')}&settled`;

/** Only once for each version: files that are unknown later on belong to a newer version that is being installed. */
export async function dropOldFiles(): Promise<void> {
  const store = await openStore();
  if (await store.match(settledMark)) return;
  const own = new Set([...addressOf.values()].map((address) => new URL(address, location.href).href));
  for (const request of await store.keys()) if (!own.has(request.url)) await store.delete(request);
  await store.put(settledMark, new Response());
}

/** From the device, else from the network; `keepsResponse` stores what came from there. */
export async function readFile(request: Request, address: string, keepsResponse: boolean): Promise<Response> {
  const store = await openStore();
  const kept = await store.match(address);
  if (kept) return kept;
  const response = await fetch(request);
  if (keepsResponse && response.ok) await store.put(address, response.clone());
  return response;
}
