/*
 * Finds the warehouses around a point in a published list of all of them. The whole list is
 * fetched and cached once, and the distances are worked out anew for each call, so a change of
 * place needs no other request. Rows without usable coordinates are dropped when the list arrives.
 */
import { isRecord } from '../../core/checks';
import { computeHaversineDistance } from '../../core/geometry/greatCircle';
import { isFiniteNumber } from '../../core/numbers';
import { settings } from '../../platform/settings';
import { cachedDossierFetch, type DossierFetchResult, fetchServiceJson, largeAnswers } from '../dossierCache';
import { listOf } from '../recordForms';

export interface Warehouse {
  nome: string;
  municipio: string;
  uf: string;
  lat: number;
  lon: number;
  /** Tonnes. */
  capacidadeT: number | null;
  distanciaKm: number;
}

/** A row of the published list of CONAB's warehouses. */
interface ListedWarehouse {
  /**
   * The short names are those of the published file; findNearbyWarehouses turns them into the
   * fields of Warehouse.
   */
  n: string;
  m: string;
  uf: string;
  la: number;
  lo: number;
  c: number | null;
}

const isListed = (row: unknown): row is ListedWarehouse =>
  isRecord(row) && isFiniteNumber(row.la) && isFiniteNumber(row.lo);

/** As screen and paper say. */
export const warehouseRadiusKm = 50;
export const shownWarehouses = 5;

/** To a tenth of a kilometre. */
const roundKm = (metres: number) => Math.round(metres / 100) / 10;

/** The nearest ones, nearest first. */
export async function findNearbyWarehouses(
  lat: number,
  lon: number,
  radiusKm = warehouseRadiusKm,
  count = 8,
): Promise<DossierFetchResult<Warehouse[]> | null> {
  // One key serves every place, since the answer doesn't depend on the point asked about.
  const list = await cachedDossierFetch('conab', 'all', fetchWarehouseList, {
    isOne: listOf(isListed),
    store: largeAnswers,
  });
  if (!list) return null;
  // The distance is rounded before it is compared: with a radius of 50, a warehouse at 50.04 km
  // counts as 50.0 and stays, one at 50.06 km counts as 50.1 and goes. Sorting comes before the
  // cut, or the count would keep the first in the list instead of the nearest. The mapping makes a
  // new array, so the sort leaves the cached list in its order.
  const data = list.data
    .map(({ n, m, uf, la, lo, c }) => ({
      nome: n,
      municipio: m,
      uf,
      lat: la,
      lon: lo,
      capacidadeT: c,
      distanciaKm: roundKm(computeHaversineDistance({ lat, lon }, { lat: la, lon: lo })),
    }))
    .filter(({ distanciaKm }) => distanciaKm <= radiusKm)
    .sort((a, b) => a.distanciaKm - b.distanciaKm)
    .slice(0, count);
  // The other fields of the cached result are passed on; an empty list means none within the
  // radius, null that there is no list.
  return { ...list, data };
}

async function fetchWarehouseList(): Promise<ListedWarehouse[]> {
  const answer = await fetchServiceJson<unknown>(
    `${settings.publishedDataBaseUrl}/conab/armazens.json`,
    30_000,
  );
  if (!Array.isArray(answer)) throw new Error('No list of warehouses.');
  return answer.filter(isListed);
}
