import { downloadFirst, noteArrival, queueDownload } from './tileDownloads';

/**
 * Map tiles kept on the device under their addresses: what was looked at or downloaded once opens without a
 * network. Screens show tiles with `TileLayer`; downloads of an area use `tilePrefetch`.
 */
const cacheName = 'velunor-sat-tiles-v1';

let opening: Promise<Cache> | undefined;
let storedAddresses: Set<string> | undefined;
let isListing = false;

export function tileCacheAvailable(): boolean {
  return typeof caches !== 'undefined';
}

export function openTileCache(): Promise<Cache> {
  opening ??= caches.open(cacheName).catch((error) => {
    opening = undefined;
    throw error;
  });
  return opening;
}

/** Lists once what is stored, so that `isTileCached` can answer without looking it up. */
export async function loadTileCacheIndex(): Promise<void> {
  if (storedAddresses || isListing || !tileCacheAvailable()) return;
  isListing = true;
  try {
    const requests = await (await openTileCache()).keys();
    storedAddresses = new Set(requests.map(({ url }) => url));
  } catch {
    // The next call tries again.
  }
  isListing = false;
}

/** Undefined while nobody knows. */
export function isTileCached(address: string): boolean | undefined {
  return storedAddresses?.has(absolute(address));
}

/** The store gives whole addresses back. */
function absolute(address: string): string {
  return address.startsWith('/') ? new URL(address, location.href).href : address;
}

interface CachedTile {
  /** What an image can show. */
  src: string;
  /** The same, where the caller has to release it. */
  objectUrl?: string;
}

interface TileOptions {
  /** Only what the device holds. */
  offline?: boolean;
  /** Whether tiles of its source may be kept. */
  persistent?: boolean;
  /** Higher ones are downloaded first. */
  priority?: number;
  /** Somebody waits for it: it begins at once, and new tiles stand back until it is there. */
  isAwaited?: boolean;
  signal?: AbortSignal;
}

export const unending = new AbortController().signal;

/**
 * A tile from the device, else from the network, and then it is stored; nothing when it would have to come from a
 * network that may not be asked. Throws when a server refuses it or sends something else, and when the signal ends the
 * download.
 */
export async function loadCachedTile(
  address: string,
  {
    offline = false,
    persistent = true,
    priority = 0,
    isAwaited = false,
    signal = unending,
  }: TileOptions = {},
): Promise<CachedTile | undefined> {
  const fromNetwork = { src: address };
  if (!persistent) return offline ? undefined : fromNetwork;
  // A broken store is no reason to show nothing.
  const cache = tileCacheAvailable() ? await openTileCache().catch(() => undefined) : undefined;
  const stored = await cache?.match(address).catch(() => undefined);
  if (stored) return ownPicture(await stored.blob());
  // Without a store of ours the browser's own may still have it.
  if (offline) return cache ? undefined : fromNetwork;
  const download = (ending: AbortSignal) => downloadTile(address, cache, ending);
  try {
    return await (isAwaited ? downloadFirst(download, signal) : queueDownload(download, signal, priority));
  } catch (error) {
    if (signal.aborted || !(error instanceof TypeError)) throw error;
    // No answer that a program may read; perhaps an image may show it.
    return fromNetwork;
  }
}

async function downloadTile(
  address: string,
  cache: Cache | undefined,
  signal: AbortSignal,
): Promise<CachedTile> {
  const response = await fetch(address, { signal });
  checkPicture(response);
  // A cloned answer would pass through the thread that draws, byte by byte.
  const picture = await response.blob();
  noteArrival();
  if (cache) void keepTile(cache, address, new Response(picture)).catch(() => {});
  return ownPicture(picture);
}

function ownPicture(picture: Blob): CachedTile {
  const objectUrl = URL.createObjectURL(picture);
  return { src: objectUrl, objectUrl };
}

/** Whether asking again is in vain: of the countryside the finest tiles are often not made. */
export function isTileAbsent(error: unknown): boolean {
  return error instanceof DOMException && error.name === 'NotFoundError';
}

/** An error page kept under a tile's address would stay there for good. */
export function checkPicture({ ok, status, headers }: Response): void {
  const type = headers.get('content-type') ?? '';
  const isRefused = status >= 400 && status < 500 && status !== 429;
  if (isRefused) throw new DOMException(`No tile: ${status}`, 'NotFoundError');
  if (!ok || /^text\/|json|xml/.test(type)) throw new Error(`No tile: ${status} ${type}`);
}

export async function keepTile(cache: Cache, address: string, response: Response): Promise<void> {
  await cache.put(address, response);
  storedAddresses?.add(absolute(address));
}
