import { bboxCenter, geometryBbox } from './farmBox';
import { largestOuterRing, simplifyOutline, thinRing } from './farmOutline';
import type { WatchedFarm, WatchFarmRequest } from './farmRecords';
import { loadWatchedFarms, saveWatchedFarms } from './watchlist';

/** Null when the geometry has no place or the device no room. A farm watched again starts anew at the end. */
export function watchFarm({ geometry, ...facts }: WatchFarmRequest): WatchedFarm | null {
  const bbox = geometryBbox(geometry);
  if (!bbox) return null;
  const ring = largestOuterRing(geometry);
  const farm: WatchedFarm = {
    ...facts,
    bbox,
    center: bboxCenter(bbox),
    ...(ring && ring.length >= 4 && { ring: thinRing(ring), outline: simplifyOutline(geometry) }),
    addedAt: Date.now(),
    lastCheckAt: null,
    snapshot: {},
  };
  return saveWatchedFarms([...loadWatchedFarms().filter(({ id }) => id !== farm.id), farm]) ? farm : null;
}
