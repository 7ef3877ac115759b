import { removeAccents } from '../../core/texts';
import { compactCode, joinNumbers, nameTokens, normalizeNameText } from './searchText';

/** What a searched text looks like. */
export type SearchIntent =
  | 'unknown'
  | 'car_code'
  | 'sigef_parcela'
  | 'sigef_art'
  | 'sigef_codigo_imo'
  | 'sigef_registro'
  | 'name_search';

/** With fewer letters half of all properties would be found. */
export const leastSearchedLetters = 3;

/** Whether a search by name may begin. Words that many names have, such as "Fazenda", don't count. */
export function hasUsableName(text: string): boolean {
  return nameTokens(text).join('').length >= leastSearchedLetters;
}

export type SearchFilter = 'all' | 'car' | 'sigef' | 'embargo' | 'iterpa';

const uuidPattern = /[0-9a-f]{8,9}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}/i;

/** A CAR code: state, municipality and a 32-character identifier. */
const isCarCode = (code: string) => /^[A-Z]{2}\d{7}[A-Z0-9]{32}$/.test(code);

/** The code that the text is, or every one that a longer text may hold. */
export function listTextCodes(text: string): string[] {
  const intent = classifySearchIntent(text);
  // Parts of one code are no codes of their own: many registrations share the digits inside a parcel's.
  if (intent === 'sigef_parcela') return [compactCode(uuidPattern.exec(text)?.[0] ?? text)];
  if (intent !== 'name_search' && intent !== 'unknown') return [compactCode(text)];
  const codes = [...findCodesInText(text), compactCode(text)];
  return [...new Set(codes)].filter(Boolean);
}

/** The codes that stand in a longer text, of properties in the CAR and of certified parcels. */
function findCodesInText(text: string): string[] {
  const carCode = /[A-Z]{2}-?\d{7}-?[A-Z0-9]{32}/.exec(removeAccents(text).toUpperCase())?.[0];
  const words = joinNumbers(normalizeNameText(text));
  const art = /\b\d{8,}-?[A-Z]{2}\b/.exec(words)?.[0];
  const rest = art ? words.replace(art, ' ') : words;
  const codes = [
    carCode,
    uuidPattern.exec(text)?.[0],
    art,
    /\b\d{11,}\b/.exec(rest)?.[0],
    /\b\d{3,8}\b/.exec(rest)?.[0],
  ];
  return codes.flatMap((code) => (code ? compactCode(code) : []));
}

/** By how the text looks without its punctuation; the first that fits says what it is. */
export function classifySearchIntent(text: string): SearchIntent {
  const code = compactCode(text);
  if (!text.trim()) return 'unknown';
  if (isCarCode(code)) return 'car_code';
  // A parcel's code is hexadecimal: with digits alone it could be any long number.
  const isHexadecimal = /^[0-9A-F]{32,33}$/.test(code) && /[A-F]/.test(code);
  if (isHexadecimal || uuidPattern.test(text)) return 'sigef_parcela';
  // The number of an ART ends in its state.
  if (/^\d{8,}[A-Z]{2}$/.test(code)) return 'sigef_art';
  if (/^\d{11,}$/.test(code)) return 'sigef_codigo_imo';
  if (/^\d{3,8}$/.test(code)) return 'sigef_registro';
  return hasUsableName(text) ? 'name_search' : 'unknown';
}

/** Of a code that only a property can have, and no embargo. */
export const isPropertyCode = (intent: SearchIntent): boolean =>
  intent === 'car_code' || intent === 'sigef_parcela' || intent === 'sigef_art';

const filtersOfIntent: Partial<Record<SearchIntent, SearchFilter>> = {
  car_code: 'car',
  sigef_parcela: 'sigef',
  sigef_art: 'sigef',
  sigef_codigo_imo: 'sigef',
};

/** A longer number may be the process of an embargo. */
const propertyCodeDigits = 13;

/** A code that the chosen registry can't know is looked up in all of them. */
export function widenSearchFilter(
  text: string,
  filter: SearchFilter,
): { filter: SearchFilter; widened: boolean; intent: SearchIntent } {
  const intent = classifySearchIntent(text);
  const isOtherNumber = intent === 'sigef_codigo_imo' && compactCode(text).length !== propertyCodeDigits;
  const own = isOtherNumber ? undefined : filtersOfIntent[intent];
  const widened = own !== undefined && filter !== 'all' && filter !== own;
  return { filter: widened ? 'all' : filter, widened, intent };
}
