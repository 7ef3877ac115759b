import { listOuterRings } from '../../core/earth/featureGeometry';
import { bboxesOverlap, boxOfRings } from '../../core/earth/lonLatBox';
import type { FeatureGeometry } from '../../core/earth/publicFeature';
import { dropRepeated } from '../../core/lists';
import { isFiniteNumber } from '../../core/numbers';
import type { LatLon, LonLatBox } from '../../core/records';
import { serviceUrl } from '../../platform/settings';
import { type Asking, cachedDossierFetch, type DossierFetchResult, fetchServiceJson } from '../dossierCache';
import type { LatLonBounds } from '../farmRecords';
import { isText, listOf, orNull, recordOf } from '../recordForms';

export interface FireSpot extends LatLon {
  /** When the satellite saw it, as the service writes it. */
  data: string | null;
}

export interface FireSpotsSummary {
  /** As the service counts them, in the whole box around the property. */
  focos48h: number;
  focosProximos: FireSpot[];
}

const isSummary = recordOf<FireSpotsSummary>({
  focos48h: isFiniteNumber,
  focosProximos: listOf(
    recordOf<FireSpot>({ lat: isFiniteNumber, lon: isFiniteNumber, data: orNull(isText) }),
  ),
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

/** Around the farm, as screen and alerts say. */
export const fireReachKm = 5;

/** The fires of the last 48 hours near a property. `around` is the whole of it, where its outline is known. */
export async function fetchFireSpots(
  box: LatLonBounds,
  { around, ...asking }: Asking & { around?: FeatureGeometry } = {},
): Promise<DossierFetchResult<FireSpotsSummary> | null> {
  const key = [box.minLon, box.minLat, box.maxLon, box.maxLat].map((degrees) => degrees.toFixed(2)).join();
  const ask = () => askForFires(box);
  const answer = await cachedDossierFetch('queimadas', key, ask, { ...asking, isOne: isSummary });
  return answer && around ? { ...answer, data: keepFiresNear(answer.data, around) } : answer;
}

async function askForFires({ minLon, minLat, maxLon, maxLat }: LatLonBounds): Promise<FireSpotsSummary> {
  const query = new URLSearchParams({
    service: 'WFS',
    version: '2.0.0',
    request: 'GetFeature',
    typeName: 'dados_abertos:focos_48h_br_satref',
    outputFormat: 'application/json',
    // Near one farm there are never as many.
    count: '2000',
    bbox: [...withReach([minLon, minLat, maxLon, maxLat]), 'EPSG:4326'].join(),
  });
  const address = `${serviceUrl('inpe', '/queimadas/geoserver/ows')}?${query}`;
  return readFires(await fetchServiceJson<FireAnswer>(address, 30_000));
}

/** Fails where fires without a readable place would pass for no fires. */
function readFires({ features, numberMatched, totalFeatures }: FireAnswer): FireSpotsSummary {
  const listed = features.flatMap(({ geometry, properties }): FireSpot[] => {
    const [lon, lat] = geometry?.coordinates ?? [];
    if (lon === undefined || lat === undefined || !Number.isFinite(lon + lat)) return [];
    const data = properties?.data_hora_gmt ?? properties?.data_pas ?? properties?.data ?? null;
    return [{ lat, lon, data }];
  });
  const spots = dropRepeated(listed);
  const hasSome = [features.length, numberMatched, totalFeatures].some((count) => Number(count) > 0);
  if (spots.length === 0 && hasSome) throw new Error('No fire has a place.');
  return { focos48h: isFiniteNumber(numberMatched) ? numberMatched : spots.length, focosProximos: spots };
}

/** Leaves out fires that lie in the box around the property but near no part of it. */
function keepFiresNear(summary: FireSpotsSummary, property: FeatureGeometry): FireSpotsSummary {
  const parts = listOuterRings(property).map((ring) => withReach(boxOfRings([ring])));
  const isNear = ({ lat, lon }: FireSpot) => parts.some((part) => bboxesOverlap(part, [lon, lat, lon, lat]));
  return { ...summary, focosProximos: summary.focosProximos.filter(isNear) };
}

/** A degree is some 100 km. */
const fireReachDeg = fireReachKm / 100;

const withReach = ([west, south, east, north]: LonLatBox): LonLatBox => [
  west - fireReachDeg,
  south - fireReachDeg,
  east + fireReachDeg,
  north + fireReachDeg,
];
