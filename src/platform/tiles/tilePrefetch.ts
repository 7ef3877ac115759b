/*
 * Stores a list of tiles ahead of their use. A few workers take the addresses in turn, skip what
 * the cache holds, and download, check and keep the rest, while shared counters feed the progress
 * and the result.
 */
import { runWithConcurrency } from '../../core/tasks';
import { limitTime } from '../network/limitTime';
import { downloadTimeoutMs } from './tileDownloads';
import { checkPicture, keepTile, openTileCache, tileCacheAvailable, unending } from './tileStore';

const prefetchWorkers = 6;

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
  // A store that does not open fails every address, whereas a platform without one reports zeros
  // above.
  if (!cache) return { ok: 0, fail: addresses.length };
  await runWithConcurrency(addresses, prefetchWorkers, async (address) => {
    if (signal.aborted) return;
    try {
      if (!(await cache.match(address))) await prefetchTile(cache, address, signal);
      result.ok++;
    } catch {
      // Downloads under way when the signal ends land here as failures; those not yet begun return
      // earlier, uncounted.
      result.fail++;
    }
    onProgress?.(result.ok + result.fail, addresses.length);
  });
  return result;
}

async function prefetchTile(cache: Cache, address: string, signal: AbortSignal): Promise<void> {
  const response = await fetch(address, { signal: limitTime(downloadTimeoutMs, signal) });
  checkPicture(response);
  await keepTile(cache, address, response);
}
