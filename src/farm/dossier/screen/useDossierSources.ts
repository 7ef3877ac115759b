/*
 * Asks the sources of a property's dossier side by side and gives each its own load state, so a
 * slow or failing one doesn't hold up the others. The geometry is first reduced to a box and a
 * centre point, which the loaders pass on as their source needs. Each loader runs through
 * readSource, which turns nulls and exceptions into states, and useDossierLoader ties the result
 * to the property's id.
 */
import { useMemo } from 'react';
import { getMainPolygonRings } from '../../../core/earth/featureGeometry';
import type { PublicFeature } from '../../../core/earth/publicFeature';
import { useLatestAnswer } from '../../../ui/hooks/useLatestAnswer';
import type { DossierFetchResult } from '../../dossierCache';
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
  // A watched farm's stored box goes first, as its feature may come without an outline. If this is
  // null, the loaders that depend on it return null and end as 'erro'.
  const box = useMemo(() => watched?.bbox ?? geometryBbox(geometry), [geometry, watched]);
  // Between the parts of a property lies other people's land.
  const center = box && bboxCenter(geometryBbox({ coordinates: getMainPolygonRings(geometry) }) ?? box);
  // The hooks run on every render in the same order, so the checks for a missing box or centre sit
  // inside the callbacks and not around the hooks.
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
      // The series carries its own fetchedAt, so it is wrapped to fit the shape of the other
      // answers; a missing series passes through and becomes 'erro'.
      return series && { data: series, fetchedAt: series.fetchedAt, stale: false };
    }),
    fire: useDossierLoader(
      id,
      () => box && fetchFireSpots(box, { around: watched ? knownOutline(watched) : geometry }),
    ),
    warehouses: useDossierLoader(id, () => center && findNearbyWarehouses(center.lat, center.lon)),
  };
}

/** An answer without entries has an age like any other. */
export type DossierLoadState<Data> =
  { state: 'loading' } | { state: 'ok' | 'vazio'; value: DossierFetchResult<Data> } | { state: 'erro' };

/** None while it loads, and where the source couldn't be asked. */
export const answerOf = <Data>(source: DossierLoadState<Data>): DossierFetchResult<Data> | undefined =>
  'value' in source ? source.value : undefined;

/** Loads anew whenever the key changes; an answer that comes later than that, or after the view closed, is dropped. */
export function useDossierLoader<Data>(key: string, load: SourceLoad<Data>): DossierLoadState<Data> {
  // The key travels with the state, so that an answer for an earlier property can be told apart:
  // after a change from A to B, one still marked A reads as 'loading'.
  const loaded = useLatestAnswer([key], async () => ({ key, state: await readSource(load) }));
  return loaded?.key === key ? loaded.state : { state: 'loading' };
}

type SourceLoad<Data> = () => Promise<DossierFetchResult<Data> | null> | null;

async function readSource<Data>(load: SourceLoad<Data>): Promise<DossierLoadState<Data>> {
  try {
    // Inside the try, so that an exception thrown before any promise exists is caught like a
    // rejected one.
    const value = await load();
    if (!value) return { state: 'erro' };
    // Only an empty array counts as 'vazio'; a summary object is 'ok' whatever it holds.
    return { state: Array.isArray(value.data) && value.data.length === 0 ? 'vazio' : 'ok', value };
  } catch {
    return { state: 'erro' };
  }
}
