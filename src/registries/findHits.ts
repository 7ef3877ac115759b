import { searchedTokens } from './nameWords';
import { dedupeHits, isFoundByCode, type ParcelHit, rankByName } from './searchHits';
import { classifySearchIntent, hasUsableName, listTextCodes, type SearchIntent } from './searchIntent';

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
