import { listPolygons } from '../core/earth/featureGeometry';
import type { PublicFeature } from '../core/earth/publicFeature';
import { sourceOfVertices } from '../registries/card/featureOutline';
import { temporalSurveyKey } from '../temporal/review/record/surveyKey';
import { outlineKey } from './dossierCache';
import { isSameBox, largestOuterRing, simplifyOutline, thinRing } from './farmOutline';
import { bboxCenter, geometryBbox, type WatchedFarm, type WatchFarmRequest } from './farmRecords';
import { loadWatchedFarms, saveWatchedFarms } from './watchlist';

/** Null when the geometry has no place or the device no room. A farm watched again starts anew at the end. */
export function watchFarm({ geometry, ...facts }: WatchFarmRequest): WatchedFarm | null {
  const bbox = geometryBbox(geometry);
  if (!bbox) return null;
  const ring = largestOuterRing(geometry);
  const farm: WatchedFarm = {
    ...facts,
    surveyKey: facts.surveyKey ?? temporalSurveyKey(geometry) ?? undefined,
    bbox,
    center: bboxCenter(bbox),
    ...(ring && ring.length >= 4 && { ring: thinRing(ring), outline: simplifyOutline(geometry) }),
    addedAt: Date.now(),
    lastCheckAt: null,
    snapshot: {},
  };
  return saveWatchedFarms([...loadWatchedFarms().filter(({ id }) => id !== farm.id), farm]) ? farm : null;
}

/**
 * The id under which a property is watched. One from a file has another id on the map each time, and surveys that are
 * shown one after the other have the same: these are known by their outline.
 */
export function watchIdOf(feature: PublicFeature): string {
  const { id, geometry } = feature;
  if (sourceOfVertices(feature) !== 'file') return id;
  const box = geometryBbox(geometry);
  // Earlier versions took the map's id.
  const isKnown = loadWatchedFarms().some((farm) => farm.id === id && box && isSameBox(farm.bbox, box));
  return isKnown ? id : `outline_${outlineKey(listPolygons(geometry).flat())}`;
}
