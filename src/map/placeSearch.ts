/*
 * Turns typed text into map positions and keeps a short list of places used before.
 * parseCoordinateQuery works without the network: it tries the entries of coordinateForms from
 * first to last and takes the first position within range. geocodePlace sends the text to the
 * search service and shapes each answer with readPlace. Both ways end in isValidLatLon, so neither
 * returns a position off the globe. The recent places share one stored list, which saveRecentPlace
 * reads through loadRecentPlaces, so malformed entries disappear at the next save.
 */
import { isRecord } from '../core/isRecord';
import type { LatLon } from '../core/records';
import { utmToLatLon } from '../core/utmCoordinates';
import { readJson, removeKey, writeJson } from '../platform/keyValueStore';
import { limitTime } from '../platform/limitTime';
import { serviceUrl } from '../platform/settings';

/** Positions and places that a text names: coordinates are read here, names are asked of OpenStreetMap's search. */

export interface PlaceSearchResult extends LatLon {
  label: string;
  sublabel?: string;
  zoom: number;
  source: 'coordinate' | 'geocode' | 'recent';
}

const coordinateZoom = 17;
const geocoderLimit = 5;
const geocoderTimeoutMs = 8000;

// -- Coordinates -----------------------------------------------------------------------------------------------------

const decimal = String.raw`(-?\d{1,3}(?:\.\d+)?)`;
/**
 * Takes a decimal comma as well as a point. That is possible where the words lat and lon part the
 * numbers, since a comma can't then be mistaken for the separator.
 */
const anyDecimal = String.raw`(-?\d{1,3}(?:[.,]\d+)?)`;
/**
 * Gives four groups: degrees, minutes, seconds and the hemisphere letter. A pattern with two of
 * these has eight, which the reader splits in the middle. A space may stand in for the degree and
 * minute signs, and the seconds sign may be missing.
 */
const dms = (letters: string) =>
  String.raw`(\d{1,3})[°º\s]\s*(\d{1,2})['′’\s]\s*(\d{1,2}(?:[.,]\d+)?)["″”]?\s*([${letters}])`;
const easting = String.raw`(\d{5,7}(?:[.,]\d+)?)`;
const northing = String.raw`(\d{6,8}(?:[.,]\d+)?)`;
const zone = String.raw`(\d{1,2}[NS])`;

/**
 * Only the first comma is replaced, so thousands separators must be gone before a text comes here.
 */
const readNumber = (text = '') => Number(text.replace(',', '.'));
const readPair = ([, lat, lon]: string[]): LatLon => ({ lat: readNumber(lat), lon: readNumber(lon) });

interface CoordinateForm {
  /**
   * Has no g flag, so exec keeps no position between calls and the shared patterns can be used
   * again for each text.
   */
  pattern: RegExp;
  /**
   * Gets the whole match, with the full text at index 0 and the groups after it. Undefined lets
   * the next form be tried.
   */
  read: (match: string[]) => LatLon | undefined;
}

/** In the order in which they are tried. */
const coordinateForms: readonly CoordinateForm[] = [
  {
    pattern: new RegExp(
      String.raw`lat(?:itude)?[:\s]\s*${anyDecimal}\s*[°,;\s]\s*lon(?:gitude)?[:\s]\s*${anyDecimal}`,
      'i',
    ),
    read: readPair,
  },
  {
    pattern: new RegExp(String.raw`${dms('NS')}[,\s]+${dms('EWLO')}`, 'i'),
    // Groups 1 to 4 are the latitude and 5 to 8 the longitude, each in the order of DmsParts.
    read: ([, ...parts]) => ({
      lat: dmsToDecimal(...(parts.slice(0, 4) as DmsParts)),
      lon: dmsToDecimal(...(parts.slice(4) as DmsParts)),
    }),
  },
  {
    pattern: new RegExp(String.raw`${easting}\s*E\s+${northing}\s*N\s+${zone}`, 'i'),
    read: ([, e, n, label]) => utmToLatLonWgs84(readNumber(e), readNumber(n), label!),
  },
  {
    pattern: new RegExp(String.raw`${northing}\s*N\s+${easting}\s*E\s+${zone}`, 'i'),
    // The northing comes first in this form, so the groups are named in the other order before the
    // same conversion.
    read: ([, n, e, label]) => utmToLatLonWgs84(readNumber(e), readNumber(n), label!),
  },
  {
    pattern: new RegExp(String.raw`^${easting}\s+${northing}\s+${zone}$`, 'i'),
    // Without the letters E and N only the order tells the two numbers apart: easting first, as in
    // 193000 8250000 23S.
    read: ([, e, n, label]) => utmToLatLonWgs84(readNumber(e), readNumber(n), label!),
  },
  // As the map's own read-out is copied: 22S  E 779.563,32  N 9.725.966,86
  {
    pattern: new RegExp(String.raw`^${zone}\s+E\s*([\d.]+,\d+)\s+N\s*([\d.]+,\d+)$`, 'i'),
    // The points group thousands here and have to go first: 779.563,32 becomes 779563,32 and then
    // 779563.32. With the point left in, the number would be NaN.
    read: ([, label, ...parts]) => {
      const [e, n] = parts.map((part) => readNumber(part.replaceAll('.', '')));
      return utmToLatLonWgs84(e!, n!, label!);
    },
  },
  {
    pattern: new RegExp(String.raw`^${decimal}\s*[,;]\s*${decimal}$`),
    // "-15,79" is one number with a decimal comma, not a place in the Indian Ocean.
    read: (match) => (/^-?\d+,\d+$/.test(match[0]!) ? undefined : readPair(match)),
  },
  { pattern: /^(-?\d{1,3}\.\d{3,})\s+(-?\d{1,3}\.\d{3,})$/, read: readPair },
  // Decimal commas, as Brazilian documents print them.
  { pattern: /^(-?\d{1,3},\d{3,})\s*[;,]?\s+(-?\d{1,3},\d{3,})$/, read: readPair },
  { pattern: /^(-?\d{1,3},\d{3,});(-?\d{1,3},\d{3,})$/, read: readPair },
];

/**
 * The same order as the groups of dms; the reader casts its slices to this type, so the two must
 * change together.
 */
type DmsParts = [degrees: string, minutes: string, seconds: string, hemisphere: string];

/**
 * The degrees carry no sign of their own; the letter gives it. S, W and O, the Portuguese west,
 * make the angle negative, in either case because the patterns ignore case.
 */
function dmsToDecimal(...[degrees, minutes, seconds, hemisphere]: DmsParts): number {
  const angle = Number(degrees) + Number(minutes) / 60 + readNumber(seconds) / 3600;
  return /[SWO]/i.test(hemisphere) ? -angle : angle;
}

/**
 * Zones run from 1 to 60, so 61S gives undefined. The label is put in capitals because the
 * patterns also let 23s through.
 */
function utmToLatLonWgs84(e: number, n: number, label: string): LatLon | undefined {
  const number = Number.parseInt(label, 10);
  return number >= 1 && number <= 60 ? utmToLatLon(e, n, label.toUpperCase()) : undefined;
}

/**
 * Comparisons with NaN are false, so a number that couldn't be read fails here too.
 */
function isValidLatLon({ lat, lon }: LatLon): boolean {
  return Math.abs(lat) <= 90 && Math.abs(lon) <= 180;
}

/** The position that a text gives in one of the usual forms. */
export function parseCoordinateQuery(text: string): (LatLon & { zoom: number }) | undefined {
  // Several patterns are anchored at both ends, and a space around the text would keep them from
  // matching.
  const trimmed = text.trim();
  for (const { pattern, read } of coordinateForms) {
    const match = pattern.exec(trimmed);
    const position = match && read(match);
    // A match out of range doesn't end the search; later forms still get their turn. For 91, 10
    // the pair form matches, its latitude fails, and nothing after it fits.
    if (position && isValidLatLon(position)) return { ...position, zoom: coordinateZoom };
  }
  return undefined;
}

// -- Names -----------------------------------------------------------------------------------------------------------

const zoomByPlaceType = new Map(
  Object.entries({
    12: 'city town municipality county state country',
    15: 'suburb neighbourhood village hamlet',
    17: 'road residential path street pedestrian',
    18: 'house building amenity shop place',
  }).flatMap(([zoom, types]) => types.split(' ').map((type) => [type, Number(zoom)] as const)),
);

/** The places that a name may mean; none given back when the service could not be asked. */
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
    // An error status leaves places undefined, which ends the same way as a body that isn't a
    // list.
    const places: unknown = response.ok ? await response.json() : undefined;
    // An empty list means that the service answered and found nothing usable. Single entries that
    // aren't records, or whose position can't be read, are left out while the others stay.
    return Array.isArray(places) ? places.filter(isRecord).map(readPlace).filter(isValidLatLon) : undefined;
  } catch {
    // A lost network, an aborted request and a body that isn't JSON all end here, so callers need
    // no catch of their own.
    return undefined;
  }
}

/**
 * The first two pieces of the name make the label and the next three the sublabel; the rest is
 * dropped. From "A, B, C, D, E, F" come "A, B" and "C, D, E". A type that the table doesn't know
 * gets zoom 15.
 */
function readPlace({ display_name: name, lat, lon, type }: Record<string, unknown>): PlaceSearchResult {
  const pieces = String(name ?? '').split(', ');
  return {
    label: pieces.slice(0, 2).join(', '),
    sublabel: pieces.slice(2, 5).join(', ') || undefined,
    lat: Number.parseFloat(String(lat)),
    lon: Number.parseFloat(String(lon)),
    zoom: zoomByPlaceType.get(String(type)) ?? 15,
    source: 'geocode',
  };
}

// -- Recent places ---------------------------------------------------------------------------------------------------

const recentsKey = 'velunor-map-recents';
const maxRecents = 5;

/**
 * What is stored may have any shape, so the fields are checked before an entry is treated as a
 * place.
 */
function isPlace(value: unknown): value is PlaceSearchResult {
  return (
    isRecord(value) &&
    typeof value.label === 'string' &&
    typeof value.lat === 'number' &&
    typeof value.lon === 'number' &&
    typeof value.zoom === 'number'
  );
}

/** Newest first. */
export function loadRecentPlaces(): PlaceSearchResult[] {
  const stored = readJson(recentsKey);
  return Array.isArray(stored) ? stored.filter(isPlace) : [];
}

export function saveRecentPlace(place: PlaceSearchResult): void {
  // The label alone decides whether two places are the same. Taking the old entry out first moves
  // a repeated place to the front instead of listing it twice; with five others stored, a new one
  // pushes out the oldest.
  const others = loadRecentPlaces().filter(({ label }) => label !== place.label);
  writeJson(recentsKey, [{ ...place, source: 'recent' }, ...others].slice(0, maxRecents));
}

export function clearRecentPlaces(): void {
  removeKey(recentsKey);
}
