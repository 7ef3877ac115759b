import { isRecord } from '../../core/checks';
import type { LatLon } from '../../core/records';
import { isOnEarth } from '../../core/systems/utmZones';
import { limitTime } from '../../platform/network/limitTime';
import { serviceUrl } from '../../platform/settings';

export interface PlaceSearchResult extends LatLon {
  label: string;
  sublabel?: string;
  zoom: number;
  source: 'coordinate' | 'geocode' | 'recent';
}

const geocoderLimit = 5;
const geocoderTimeoutMs = 8000;

/** From how near a place is seen best, by the type that the service gives it. */
const placeZooms = [
  { zoom: 12, types: ['city', 'town', 'municipality', 'county', 'state', 'country'] },
  { zoom: 15, types: ['suburb', 'neighbourhood', 'village', 'hamlet'] },
  { zoom: 17, types: ['road', 'residential', 'path', 'street', 'pedestrian'] },
  { zoom: 18, types: ['house', 'building', 'amenity', 'shop', 'place'] },
];
const otherPlaceZoom = 15;

/** The places that a name may mean, asked of OpenStreetMap's search; undefined when that could not be asked. */
export async function geocodePlace(
  text: string,
  signal?: AbortSignal,
): Promise<PlaceSearchResult[] | undefined> {
  const query = new URLSearchParams({
    q: text,
    format: 'jsonv2',
    limit: String(geocoderLimit),
    'accept-language': 'pt-BR',
  });
  try {
    const response = await fetch(serviceUrl('nominatim', `/search?${query}`), {
      headers: { Accept: 'application/json', 'User-Agent': 'Velunor/1.0 (topografia)' },
      signal: limitTime(geocoderTimeoutMs, signal),
    });
    const places: unknown = response.ok ? await response.json() : undefined;
    return Array.isArray(places) ? places.filter(isRecord).map(readPlace).filter(isOnEarth) : undefined;
  } catch {
    return undefined;
  }
}

function readPlace(place: Record<string, unknown>): PlaceSearchResult {
  const { display_name: name, lat, lon } = place;
  const pieces = String(name ?? '').split(', ');
  // Most towns are found as the outlines of their administration, which alone doesn't tell them from a state.
  const type = place.type === 'administrative' ? place.addresstype : place.type;
  return {
    label: pieces.slice(0, 2).join(', '),
    sublabel: pieces.slice(2, 5).join(', ') || undefined,
    lat: Number.parseFloat(String(lat)),
    lon: Number.parseFloat(String(lon)),
    zoom: placeZooms.find(({ types }) => types.includes(String(type)))?.zoom ?? otherPlaceZoom,
    source: 'geocode',
  };
}
