/*
 * Picks between the network and the packages on the device, and merges properties with embargoes
 * into one result. An online answer goes first; the packages are asked when it found nothing and
 * left a registry unread. Embargoes come from the network alone, so offline their filter yields an
 * unavailable result.
 */
import { embargoMaxHits, minEmbargoText, searchEmbargoes } from './embargoSearch';
import { searchOfflinePackages } from './offlineSearch';
import {
  emptyResult,
  type PropertySearchHit,
  type PropertySearchResult,
  searchProperties,
} from './propertySearch';
import type { SearchFilter } from './searchText';

/** Properties and embargoes share one list of this length. */
const maxMixedHits = 30;

/**
 * The search behind "Localizar imóvel": on the device alone, or in everything that the filter names. Where a network is
 * there but brings nothing, the packages on the device answer.
 */
export async function searchEverywhere(
  text: string,
  filter: SearchFilter,
  { offline }: { offline: boolean },
): Promise<PropertySearchResult> {
  if (!offline) {
    const online = await searchOnline(text, filter);
    // Nothing found with nothing unread is a full answer, which the packages needn't check.
    if (online.items.length > 0 || online.unread.length === 0 || filter === 'embargo') return online;
    const held = await searchOfflinePackages(text, filter);
    // When the packages are empty too, the online result stays, since it tells which registries
    // went unread.
    return held.items.length > 0 ? held : online;
  }
  return filter === 'embargo'
    ? emptyResult('unavailable', 'unknown', ['embargo'])
    : searchOfflinePackages(text, filter);
}

/**
 * A full list of embargoes may have been cut off, so it counts as capped.
 */
const mayGoOn = (embargoes: readonly PropertySearchHit[]) => embargoes.length >= embargoMaxHits;

async function searchOnline(text: string, filter: SearchFilter): Promise<PropertySearchResult> {
  if (filter === 'embargo') {
    if (text.trim().length < minEmbargoText) return emptyResult('invalid', 'unknown');
    const embargoes = await searchEmbargoes(text);
    if (!embargoes) return emptyResult('unavailable', 'name_search', ['embargo']);
    const status = embargoes.length > 0 ? 'ok' : 'not_found';
    return { ...emptyResult(status, 'name_search'), items: embargoes, capped: mayGoOn(embargoes) };
  }
  if (filter !== 'all') return searchProperties(text, filter);
  const [properties, embargoes] = await Promise.all([searchProperties(text, 'all'), searchEmbargoes(text)]);
  // No list means that the embargoes couldn't be read, an empty one that none matched; only the
  // former is reported as unread.
  if (!embargoes) return { ...properties, unread: [...properties.unread, 'embargo'] };
  if (embargoes.length === 0) return properties;
  // Embargoes take their places first: 12 of them leave 18 for properties. Below zero, slice would
  // count from the end.
  const room = Math.max(0, maxMixedHits - embargoes.length);
  const items = [...properties.items.slice(0, room), ...embargoes];
  const capped = properties.capped || properties.items.length > room || mayGoOn(embargoes);
  // Embargoes were found, so the status is ok even where the properties' own was not; their unread
  // registries stay listed.
  return { ...properties, status: 'ok', items, capped };
}
