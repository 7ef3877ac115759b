import { dropRepeated } from '../../core/dropRepeated';
import { boxOfRings, listOuterRings } from '../../core/featureGeometry';
import type { FeatureGeometry } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';
import { serviceUrl } from '../../platform/settings';
import {
  type Asking,
  cachedDossierFetch,
  type DossierFetchResult,
  fetchServiceJson,
  isYoungerThan,
} from '../dossierCache';
import type { LatLonBounds } from '../farmGeometry';
import { isNumber, isText, listOf, orNull, recordOf } from '../recordForms';

export interface FireSpot extends LatLon {
  /** When the satellite saw it, as the service writes it. */
  data: string | null;
}

export interface FireSpotsSummary {
  /** As the service counts them. */
  focos48h: number;
  focosProximos: FireSpot[];
}

const isSummary = recordOf<FireSpotsSummary>({
  focos48h: isNumber,
  focosProximos: listOf(recordOf<FireSpot>({ lat: isNumber, lon: isNumber, data: orNull(isText) })),
});

interface FireAnswer {
  /** A text where the service doesn't count. */
  numberMatched?: unknown;
  totalFeatures?: unknown;
  features: {
    geometry?: { coordinates?: number[] };
    properties?: { data_hora_gmt?: string; data_pas?: string; data?: string };
  }[];
}

const hourMs = 3_600_000;

/** When the 48 hours of an older answer ended, since it tells nothing of the time after; none for a fresh one. */
export function endOfOldFirePeriod(fetchedAt: number): string | undefined {
  if (isYoungerThan(hourMs, fetchedAt)) return undefined;
  const end = new Date(fetchedAt);
  const day = end.toLocaleDateString('pt-BR');
  const isRecent = isYoungerThan(48 * hourMs, fetchedAt);
  return isRecent ? `${day} ${end.toLocaleTimeString('pt-BR', { timeStyle: 'short' })}` : day;
}

/** Around the farm, as screen and alerts say. */
export const fireReachKm = 5;
/** A degree is some 100 km. */
const fireReachDeg = fireReachKm / 100;

/** Leaves out fires that lie in the box around the property but near no part of it. */
function keepFiresNear({ focosProximos }: FireSpotsSummary, property: FeatureGeometry): FireSpotsSummary {
  const parts = listOuterRings(property).map((ring) => boxOfRings([ring]));
  const near = focosProximos.filter(({ lat, lon }) =>
    parts.some(
      ([west, south, east, north]) =>
        lon >= west - fireReachDeg &&
        lon <= east + fireReachDeg &&
        lat >= south - fireReachDeg &&
        lat <= north + fireReachDeg,
    ),
  );
  return { focos48h: near.length, focosProximos: near };
}

/** `around` is the whole property, where its outline is known. */
export async function fetchFireSpots(
  box: LatLonBounds,
  { around, ...asking }: Asking & { around?: FeatureGeometry } = {},
): Promise<DossierFetchResult<FireSpotsSummary> | null> {
  const key = [box.minLon, box.minLat, box.maxLon, box.maxLat].map((degrees) => degrees.toFixed(2)).join();
  const ask = async () => {
    const query = new URLSearchParams({
      service: 'WFS',
      version: '2.0.0',
      request: 'GetFeature',
      typeName: 'dados_abertos:focos_48h_br_satref',
      outputFormat: 'application/json',
      // Near one farm there are never as many.
      count: '2000',
      bbox: [
        box.minLon - fireReachDeg,
        box.minLat - fireReachDeg,
        box.maxLon + fireReachDeg,
        box.maxLat + fireReachDeg,
        'EPSG:4326',
      ].join(),
    });
    const answer = await fetchServiceJson<FireAnswer>(
      `${serviceUrl('inpe', '/queimadas/geoserver/ows')}?${query}`,
      30_000,
    );
    const listed = answer.features.flatMap(({ geometry, properties }): FireSpot[] => {
      const [lon, lat] = geometry?.coordinates ?? [];
      if (lon === undefined || lat === undefined || !Number.isFinite(lon + lat)) return [];
      const data = properties?.data_hora_gmt ?? properties?.data_pas ?? properties?.data ?? null;
      return [{ lat, lon, data }];
    });
    const spots = dropRepeated(listed);
    const hasSome = [answer.features.length, answer.numberMatched, answer.totalFeatures].some(
      (count) => Number(count) > 0,
    );
    // Fires without a readable place must not pass for no fires.
    if (spots.length === 0 && hasSome) {
      throw new Error('No fire has a place.');
    }
    const counted = answer.numberMatched;
    return { focos48h: isNumber(counted) ? counted : spots.length, focosProximos: spots };
  };
  const answer = await cachedDossierFetch('queimadas', key, ask, { ...asking, isOne: isSummary });
  return answer && around?.type === 'MultiPolygon'
    ? { ...answer, data: keepFiresNear(answer.data, around) }
    : answer;
}
