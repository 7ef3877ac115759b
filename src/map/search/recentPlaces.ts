import { isRecord } from '../../core/checks';
import { readRecords, removeKey, writeJson } from '../../platform/store/keyValueStore';
import { userKey } from '../../platform/store/userScope';
import type { PlaceSearchResult } from './geocodePlace';

/** The places that the user chose last. */

/** Each user has a list of their own: where somebody looks for land is private. */
const recentsKey = () => userKey('velunor-map-recents');
const maxRecents = 5;

/** Newest first. */
export function loadRecentPlaces(): PlaceSearchResult[] {
  return readRecords(recentsKey()).filter(isPlace);
}

function isPlace(value: unknown): value is PlaceSearchResult {
  return (
    isRecord(value) &&
    typeof value.label === 'string' &&
    typeof value.lat === 'number' &&
    typeof value.lon === 'number' &&
    typeof value.zoom === 'number'
  );
}

export function saveRecentPlace(place: PlaceSearchResult): void {
  // Streets of one name are told apart by their towns.
  const isOther = ({ label, sublabel }: PlaceSearchResult) =>
    label !== place.label || sublabel !== place.sublabel;
  const others = loadRecentPlaces().filter(isOther);
  writeJson(recentsKey(), [{ ...place, source: 'recent' }, ...others].slice(0, maxRecents));
}

export function clearRecentPlaces(): void {
  removeKey(recentsKey());
}
