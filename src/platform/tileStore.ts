import { runWithConcurrency } from '../core/runWithConcurrency';
import { type LonLatBox, latLonToTile } from '../core/webMercator';
import { isOnline } from './connectivity';
import { defaultSatelliteSource } from './satelliteCapture';

/**
 * Map tiles kept on the device under their addresses: what was looked at or downloaded once opens without a
 * network. Screens show tiles with `TileLayer`; downloads of an area use `prefetchTilesForArea`.
 */
const cacheName = 'velunor-sat-tiles-v1';
const prefetchWorkers = 6;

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

export interface CachedTileResult {
  /** What an image can show; empty when there is nothing. */
  src: string;
  /** To be released by the caller. */
  objectUrl: string | null;
  /** Wanted without a network, and not stored. */
  miss: boolean;
}

const missing: CachedTileResult = { src: '', objectUrl: null, miss: true };

/** Never throws. A tile that is not stored yet is stored while the image loads it. */
export async function loadCachedTile(
  address: string,
  offline = false,
  persistent = true,
): Promise<CachedTileResult> {
  const fromNetwork = { src: address, objectUrl: null, miss: false };
  if (!persistent) return offline ? missing : fromNetwork;
  if (!tileCacheAvailable()) return fromNetwork;
  try {
    const cache = await openTileCache();
    const stored = await cache.match(address);
    if (stored) {
      const objectUrl = URL.createObjectURL(await stored.blob());
      return { src: objectUrl, objectUrl, miss: false };
    }
    if (offline) return missing;
    if (isOnline()) void storeTile(cache, address).catch(() => {});
  } catch {
    // A broken store is no reason to show nothing.
  }
  return fromNetwork;
}

/** Stores pictures only: an error page kept under a tile's address would stay there for good. */
async function storeTile(cache: Cache, address: string): Promise<void> {
  const response = await fetch(address);
  const type = response.headers.get('content-type') ?? '';
  if (!response.ok || /^text\/|json|xml/.test(type)) throw new Error(`No tile: ${response.status} ${type}`);
  await cache.put(address, response);
  storedAddresses?.add(absolute(address));
}

export interface PrefetchResult {
  ok: number;
  fail: number;
}

type PrefetchProgress = (done: number, total: number) => void;

export async function prefetchTileUrls(
  addresses: readonly string[],
  onProgress?: PrefetchProgress,
): Promise<PrefetchResult> {
  const result = { ok: 0, fail: 0 };
  if (!tileCacheAvailable() || addresses.length === 0) return result;
  const cache = await openTileCache().catch(() => undefined);
  if (!cache) return { ok: 0, fail: addresses.length };
  await runWithConcurrency(addresses, prefetchWorkers, async (address) => {
    try {
      if (!(await cache.match(address))) await storeTile(cache, address);
      result.ok++;
    } catch {
      result.fail++;
    }
    onProgress?.(result.ok + result.fail, addresses.length);
  });
  return result;
}

/** The satellite tiles that cover a box at each of the zooms. */
export function listTileUrlsForArea(box: LonLatBox, zooms: readonly number[]): string[] {
  const [west, south, east, north] = box;
  return zooms.flatMap((zoom) => {
    const count = 2 ** zoom;
    const from = latLonToTile(north, west, zoom);
    const to = latLonToTile(south, east, zoom);
    const addresses: string[] = [];
    for (let row = Math.max(0, Math.floor(from.y)); row <= Math.min(count - 1, Math.floor(to.y)); row++) {
      const last = Math.min(Math.floor(to.x), Math.floor(from.x) + count - 1);
      for (let column = Math.floor(from.x); column <= last; column++) {
        addresses.push(defaultSatelliteSource.tileUrl(zoom, row, ((column % count) + count) % count));
      }
    }
    return addresses;
  });
}

export function countTilesForArea(box: LonLatBox, zooms: readonly number[]): number {
  return listTileUrlsForArea(box, zooms).length;
}

export function prefetchTilesForArea(
  box: LonLatBox,
  zooms: readonly number[],
  onProgress?: PrefetchProgress,
): Promise<PrefetchResult> {
  return prefetchTileUrls(listTileUrlsForArea(box, zooms), onProgress);
}
