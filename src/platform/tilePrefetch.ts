/*
 * Stores tiles ahead of their use and works out which ones an area needs. A box becomes a range of
 * rows and columns at each zoom, from which the addresses are listed or merely counted. The
 * addresses then go to a few workers that share one cache and one pair of counters; a tile that
 * fails is counted and does not stop the rest.
 */
import { runWithConcurrency } from '../core/runWithConcurrency';
import { type LonLatBox, latLonToTile } from '../core/webMercator';
import { limitTime } from './limitTime';
import { defaultSatelliteSource } from './satelliteSource';
import { downloadTimeoutMs } from './tileDownloads';
import { checkPicture, keepTile, openTileCache, tileCacheAvailable, unending } from './tileStore';

const prefetchWorkers = 6;

async function prefetchTile(cache: Cache, address: string, signal: AbortSignal): Promise<void> {
  const response = await fetch(address, { signal: limitTime(downloadTimeoutMs, signal) });
  // Has to come before the storing: when it throws, nothing is kept and the caller counts a
  // failure.
  checkPicture(response);
  await keepTile(cache, address, response);
}

export interface PrefetchResult {
  ok: number;
  fail: number;
}

type PrefetchProgress = (done: number, total: number) => void;

/** What a download that is ended has not asked for yet counts as neither kept nor failed. */
export async function prefetchTileUrls(
  addresses: readonly string[],
  onProgress?: PrefetchProgress,
  signal = unending,
): Promise<PrefetchResult> {
  const result = { ok: 0, fail: 0 };
  if (!tileCacheAvailable() || addresses.length === 0) return result;
  const cache = await openTileCache().catch(() => undefined);
  if (!cache) return { ok: 0, fail: addresses.length };
  await runWithConcurrency(addresses, prefetchWorkers, async (address) => {
    // Skips the counters and the progress too, so after an abort `ok` and `fail` may add up to
    // less than the total.
    if (signal.aborted) return;
    try {
      // A tile that is stored already counts as ok without a request.
      if (!(await cache.match(address))) await prefetchTile(cache, address, signal);
      result.ok++;
    } catch {
      result.fail++;
    }
    onProgress?.(result.ok + result.fail, addresses.length);
  });
  return result;
}

interface TileRange {
  firstRow: number;
  lastRow: number;
  /** May go on beyond the edge of the world, where the first column follows. */
  firstColumn: number;
  lastColumn: number;
}

function findTileRange([west, south, east, north]: LonLatBox, zoom: number): TileRange {
  const count = 2 ** zoom;
  // Rows count from north to south, so the north-west corner gives the first row and column and
  // the south-east corner the last.
  const from = latLonToTile(north, west, zoom);
  const to = latLonToTile(south, east, zoom);
  const firstColumn = Math.floor(from.x);
  // Rows stop at the edges of the world. Columns may pass them, but cover one turn at most: at
  // zoom 1, x from 1.5 to 3.2 gives columns 1 to 2, not 1 to 3.
  return {
    firstRow: Math.max(0, Math.floor(from.y)),
    lastRow: Math.min(count - 1, Math.floor(to.y)),
    firstColumn,
    lastColumn: Math.min(Math.floor(to.x), firstColumn + count - 1),
  };
}

/** The satellite tiles that cover a box at each of the zooms. */
export function listTileUrlsForArea(box: LonLatBox, zooms: readonly number[]): string[] {
  return zooms.flatMap((zoom) => {
    const count = 2 ** zoom;
    const { firstRow, lastRow, firstColumn, lastColumn } = findTileRange(box, zoom);
    const addresses: string[] = [];
    for (let row = firstRow; row <= lastRow; row++) {
      for (let column = firstColumn; column <= lastColumn; column++) {
        // The remainder of a negative number is negative in JavaScript, hence the second step:
        // with 4 columns, 5 becomes 1 and -1 becomes 3.
        addresses.push(defaultSatelliteSource.tileUrl(zoom, row, ((column % count) + count) % count));
      }
    }
    return addresses;
  });
}

export function countTilesForArea(box: LonLatBox, zooms: readonly number[]): number {
  return zooms.reduce((sum, zoom) => {
    const { firstRow, lastRow, firstColumn, lastColumn } = findTileRange(box, zoom);
    // Both ends are included, so rows 3 to 5 make 3. An empty range counts as 0, as the loops of
    // the list would have it; two negative spans would otherwise multiply to a positive count.
    return sum + Math.max(0, lastRow - firstRow + 1) * Math.max(0, lastColumn - firstColumn + 1);
  }, 0);
}
