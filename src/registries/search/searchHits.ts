import type { LatLon } from '../../core/records';
import type { Attributes } from '../attributes';
import { classifySearchIntent, hasUsableName, listTextCodes, type SearchIntent } from './searchIntent';
import {
  hitNameTokens,
  isNumberSearch,
  matchesNameTokens,
  nameTokens,
  normalizeNameText,
  searchedTokens,
  writeOutSaints,
} from './searchText';

/** What the list of hits shows of each. */
interface NamedHit {
  /** Id of the layer that has it. */
  source: string;
  /** The code that matched. */
  key: string;
  nome?: string;
  municipio?: string;
  uf?: string;
}

/** A property or gleba, by its place in the published files. */
export interface ParcelHit extends NamedHit {
  chunkId: string;
  /** Place of the feature in its file. */
  featureIndex: number;
  /** Publication that the place belongs to. */
  version?: string;
}

export interface EmbargoHit extends NamedHit {
  /** Everything that the service tells of it. */
  attributes: Attributes;
  /** The middle of its area, where that is published. */
  center?: LatLon;
}

export type PropertySearchHit = ParcelHit | EmbargoHit;

export const isEmbargo = (hit: PropertySearchHit): hit is EmbargoHit => 'attributes' in hit;

export type SearchedRegistry = 'car' | 'sigef' | 'iterpa' | 'embargo';

export interface PropertySearchResult<Hit = PropertySearchHit> {
  status: 'ok' | 'too_many' | 'invalid' | 'not_found' | 'unavailable';
  intent: SearchIntent;
  items: Hit[];
  /** Some were left out. */
  capped: boolean;
  /** Registries that belong to the search but could not be asked. */
  unread: SearchedRegistry[];
  /** Only what packages on the device hold was searched. */
  isFromPackages?: boolean;
}

const maxSearchHits = 50;

/** How a name is compared as a whole: letter by letter, and without words like "Fazenda". */
const nameForms = [
  (name: string) => writeOutSaints(normalizeNameText(name)).replace(/\W+/g, ' '),
  (name: string) => nameTokens(name).join(' '),
];

/** The found hits, cut to what a list can show. */
export function foundResult(
  hits: readonly ParcelHit[],
  intent: SearchIntent,
  unread: SearchedRegistry[],
): PropertySearchResult<ParcelHit> {
  const capped = hits.length > maxSearchHits;
  return { status: capped ? 'too_many' : 'ok', intent, items: hits.slice(0, maxSearchHits), capped, unread };
}

export function emptyResult(
  status: PropertySearchResult['status'],
  intent: SearchIntent,
  unread: SearchedRegistry[] = [],
): PropertySearchResult<never> {
  return { status, intent, items: [], capped: false, unread };
}

/** Where hits are looked up: in the published indexes, or in what the device holds. */
interface HitSource {
  byCodes: (codes: readonly string[]) => Promise<ParcelHit[]>;
  byName: (words: readonly string[]) => Promise<ParcelHit[]>;
}

/** Looks for the text as a code, and then as a name. */
export async function findHits(
  text: string,
  { byCodes, byName }: HitSource,
): Promise<{ hits: ParcelHit[]; intent: SearchIntent }> {
  const withCode = dedupeHits(await byCodes(listTextCodes(text)));
  if (isFoundByCode(withCode, text)) return { hits: withCode, intent: classifySearchIntent(text) };
  const withName = hasUsableName(text) ? await byName(searchedTokens(text)) : [];
  const hits = rankByName(withName, withCode, text);
  return { hits, intent: hits.length > 0 ? 'name_search' : classifySearchIntent(text) };
}

export function dedupeHits(hits: readonly ParcelHit[]): ParcelHit[] {
  const byPlace = new Map<string, ParcelHit>();
  for (const hit of hits) {
    const place = [hit.version, hit.source, hit.chunkId, hit.featureIndex].join('/');
    if (!byPlace.has(place)) byPlace.set(place, hit);
  }
  return [...byPlace.values()];
}

/**
 * Whether a code alone says which property is meant. Beside a name a short number may be a part of it ("Km 140"), and
 * many registrations share it.
 */
export function isFoundByCode(byCode: readonly ParcelHit[], text: string): boolean {
  return byCode.some(({ key }) => !/^\d{3,8}$/.test(key)) || (byCode.length > 0 && isNumberSearch(text));
}

/** Those of the searched name, then those that share only its number; of these, without any namesake, all. */
export function rankByName(
  byName: readonly ParcelHit[],
  byNumber: readonly ParcelHit[],
  text: string,
): ParcelHit[] {
  const words = searchedTokens(text).filter((token) => !/\d/.test(token));
  const sharesWord = (hit: ParcelHit) => words.some((word) => matchesNameTokens([word], hitNameTokens(hit)));
  const searched = nameForms.map((write) => write(text));
  // A list has its end.
  const fits = new Map(byName.map((hit) => [hit, countFits(hit, searched)]));
  const fittingFirst = byName.toSorted((a, b) => fits.get(b)! - fits.get(a)!);
  const alike = byNumber.filter(sharesWord);
  const others = byName.length > 0 ? [] : byNumber.filter((hit) => !sharesWord(hit));
  return dedupeHits([...fittingFirst, ...alike, ...others]);
}

/**
 * How many letters of the search are the whole name, in both forms: for "Chácara Boa Vista II" most with the chácara of
 * that name, fewer with a farm "Boa Vista II" or a chácara "Boa Vista", none with "Boa Vista III".
 */
function countFits({ nome = '' }: ParcelHit, searched: readonly string[]): number {
  const names = nameForms.map((write) => write(nome).trim());
  return names.filter((name, form) => `${searched[form]} `.startsWith(`${name} `)).join('').length;
}
