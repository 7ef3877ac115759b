import { useMemo } from 'react';
import { getMainPolygonRings } from '../../../core/featureGeometry';
import type { PublicFeature } from '../../../core/publicFeature';
import { fetchFarmMining } from '../../farmMining';
import { knownOutline } from '../../farmOutline';
import { bboxCenter, geometryBbox, type WatchedFarm } from '../../farmRecords';
import { type ClimateSummary, fetchClimate } from '../../sources/climate';
import { type FireSpotsSummary, fetchFireSpots } from '../../sources/fireSpots';
import { fetchLandAptitude, type LandAptitude } from '../../sources/landAptitude';
import { fetchMiningProcesses, type MiningProcess } from '../../sources/mining';
import { fetchNdviSeries, type NdviSeries } from '../../sources/ndvi';
import { fetchSoil, type SoilSample } from '../../sources/soil';
import { findNearbyWarehouses, type Warehouse } from '../../sources/warehouses';
import { type DossierLoadState, useDossierLoader } from './useDossierLoader';

export interface DossierSources {
  mining: DossierLoadState<MiningProcess[]>;
  climate: DossierLoadState<ClimateSummary>;
  soil: DossierLoadState<SoilSample>;
  aptitude: DossierLoadState<LandAptitude>;
  ndvi: DossierLoadState<NdviSeries>;
  fire: DossierLoadState<FireSpotsSummary>;
  warehouses: DossierLoadState<Warehouse[]>;
}

/** Each source loads and shows by itself. */
export function useDossierSources({ id, geometry }: PublicFeature, watched?: WatchedFarm): DossierSources {
  const box = useMemo(() => watched?.bbox ?? geometryBbox(geometry), [geometry, watched]);
  // Between the parts of a property lies other people's land.
  const center = box && bboxCenter(geometryBbox({ coordinates: getMainPolygonRings(geometry) }) ?? box);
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
