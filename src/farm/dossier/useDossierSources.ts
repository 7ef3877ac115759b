/*
 * Asks the outside sources about one property, each through its own loader keyed by the property's
 * id. Climate, soil, aptitude and warehouses are asked for one point, the centre of the main
 * polygon; mining and fires need the box around the whole, and vegetation gets the geometry
 * itself. A watched farm can bring its own box, and it changes how mining and fires are asked.
 */
import { useMemo } from 'react';
import { getMainPolygonRings } from '../../core/featureGeometry';
import type { PublicFeature } from '../../core/publicFeature';
import { bboxCenter, geometryBbox, knownOutline } from '../farmGeometry';
import { fetchFarmMining } from '../farmMining';
import { fetchNdviSeries } from '../ndvi';
import { fetchClimate } from '../sources/climate';
import { fetchFireSpots } from '../sources/fireSpots';
import { fetchLandAptitude } from '../sources/landAptitude';
import { fetchMiningProcesses } from '../sources/mining';
import { fetchSoil } from '../sources/soil';
import { findNearbyWarehouses } from '../sources/warehouses';
import type { WatchedFarm } from '../watchlist';
import { useDossierLoader } from './useDossierLoader';

export type DossierSources = ReturnType<typeof useDossierSources>;

/** Each source loads and shows by itself. */
export function useDossierSources({ id, geometry }: PublicFeature, watched?: WatchedFarm) {
  // A watched farm's own box goes first; otherwise the geometry is measured, which gives null when
  // it has no finite position.
  const box = useMemo(() => watched?.bbox ?? geometryBbox(geometry), [geometry, watched]);
  // Between the parts of a property lies other people's land.
  const center = box && bboxCenter(geometryBbox({ coordinates: getMainPolygonRings(geometry) }) ?? box);
  // The loaders are hooks and must run in the same order on each render, so a lacking box or
  // centre is met inside the callbacks, which then ask nothing.
  return {
    mining: useDossierLoader(
      id,
      () => box && (watched ? fetchFarmMining(watched) : fetchMiningProcesses(geometry)),
    ),
    climate: useDossierLoader(id, () => center && fetchClimate(center.lat, center.lon)),
    soil: useDossierLoader(id, () => center && fetchSoil(center.lat, center.lon)),
    aptitude: useDossierLoader(id, () => center && fetchLandAptitude(center.lat, center.lon)),
    ndvi: useDossierLoader(id, async () => {
      const series = await fetchNdviSeries(geometry);
      return series && { data: series, fetchedAt: series.fetchedAt, stale: false };
    }),
    fire: useDossierLoader(
      id,
      () => box && fetchFireSpots(box, { around: watched ? knownOutline(watched) : geometry }),
    ),
    warehouses: useDossierLoader(id, () => center && findNearbyWarehouses(center.lat, center.lon)),
  };
}
