import { listPolygons } from '../core/featureGeometry';
import type { PublicFeature } from '../core/publicFeature';
import { outlineKey } from './dossierCache';
import { bboxCenter, geometryBbox } from './farmBox';
import { isSameBox, largestOuterRing, simplifyOutline, thinRing } from './farmOutline';
import type { WatchedFarm, WatchFarmRequest } from './farmRecords';
import { loadWatchedFarms, saveWatchedFarms } from './watchlist';

/**
 * The id under which a property is watched. The map shows one survey after the other under the same id, so each has one
 * made of its outline.
 */
export function watchIdOf({ id, sourceId, geometry }: PublicFeature): string {
  if (sourceId !== 'imported-survey') return id;
  const box = geometryBbox(geometry);
  // Earlier versions took the map's id.
  const isKnown = loadWatchedFarms().some((farm) => farm.id === id && box && isSameBox(farm.bbox, box));
  return isKnown ? id : `survey_${outlineKey(listPolygons(geometry).flat())}`;
}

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
