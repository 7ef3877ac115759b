import { waitAtMost } from '../../platform/waitAtMost';
import { embargoMaxHits, readEmbargoSearch, searchEmbargoes } from './embargoSearch';
import { searchOfflinePackages } from './offlineSearch';
import { searchProperties } from './propertySearch';
import { type EmbargoHit, emptyResult, type PropertySearchResult } from './searchHits';
import type { SearchFilter } from './searchIntent';
import { leaveOutPersonNumbers } from './searchText';

/** Properties and embargoes share one list of this length. */
const maxMixedHits = 30;
/** How long found properties wait for embargoes that belong into the same list. */
const embargoGraceMs = 3000;
/** A connection that brought no answer by then counts as none, if the device has one. */
const patienceMs = 6000;

/**
 * The search behind "Localizar imóvel": on the device alone, or in everything that the filter names. Where a network is
 * there but brings nothing, the packages on the device answer.
 */
export async function searchEverywhere(
  typed: string,
  filter: SearchFilter,
  { offline }: { offline: boolean },
): Promise<PropertySearchResult> {
  // Alone, the number may also be the code of a property.
  const text = leaveOutPersonNumbers(typed) || typed;
  if (offline) {
    return filter === 'embargo'
      ? emptyResult('unavailable', 'unknown', ['embargo'])
      : searchOfflinePackages(text, filter);
  }
  const asked = searchOnline(text, filter);
  if (filter === 'embargo') return asked;
  const online = await waitAtMost(patienceMs, asked, () => undefined);
  if (online && (online.items.length > 0 || online.unread.length === 0)) return online;
  const held = await searchOfflinePackages(text, filter);
  return held.items.length > 0 ? held : asked;
}

const mayGoOn = (embargoes: readonly EmbargoHit[]) => embargoes.length >= embargoMaxHits;

async function searchOnline(text: string, filter: SearchFilter): Promise<PropertySearchResult> {
  if (filter === 'embargo') {
    if (!readEmbargoSearch(text)) return emptyResult('invalid', 'unknown');
    const embargoes = await searchEmbargoes(text);
    if (!embargoes) return emptyResult('unavailable', 'name_search', ['embargo']);
    const status = embargoes.length > 0 ? 'ok' : 'not_found';
    return { ...emptyResult(status, 'name_search'), items: embargoes, capped: mayGoOn(embargoes) };
  }
  if (filter !== 'all') return searchProperties(text, filter);
  const late = new AbortController();
  const embargoesAsked = searchEmbargoes(text, late.signal);
  const properties = await searchProperties(text, 'all');
  if (properties.items.length > 0) setTimeout(() => late.abort(), embargoGraceMs);
  const embargoes = await embargoesAsked;
  if (!embargoes) return { ...properties, unread: [...properties.unread, 'embargo'] };
  if (embargoes.length === 0) return properties;
  const room = Math.max(0, maxMixedHits - embargoes.length);
  const items = [...properties.items.slice(0, room), ...embargoes];
  const capped = properties.capped || properties.items.length > room || mayGoOn(embargoes);
  return { ...properties, status: 'ok', items, capped };
}
