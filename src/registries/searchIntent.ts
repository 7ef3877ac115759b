import { removeAccents } from '../core/format';
import { ibgeStates } from './ibgeBoundaries';

/** What a searched text looks like. */
export type SearchIntent =
  | 'unknown'
  | 'car_code'
  | 'sigef_parcela'
  | 'sigef_art'
  | 'sigef_codigo_imo'
  | 'sigef_registro'
  | 'name_search';

export type SearchFilter = 'all' | 'car' | 'sigef' | 'embargo' | 'iterpa';

/** Words that half of all properties carry in their names. */
const genericNameWords = new Set(
  'FAZENDA FAZ SITIO SIT CHACARA CHAC GLEBA AREA LOTE IMOVEL RURAL'.split(' '),
);
/** Small words within a name, which don't tell one property from another. */
export const particles: ReadonlySet<string> = new Set(['DE', 'DA', 'DO', 'DAS', 'DOS', 'E']);
/** Words before a number that are no part of a name. */
const numberWords = new Set(
  'MATRICULA MAT REGISTRO REG NUMERO NO NR N CODIGO COD CCIR INCRA SIGEF SNCI'.split(' '),
);

const uuidPattern = /[0-9a-f]{8,9}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}/i;

/** The form in which registry codes are compared. */
export function compactCode(text: string): string {
  return removeAccents(text)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '');
}

export function normalizeNameText(text: string): string {
  return removeAccents(text).toUpperCase().replace(/\s+/g, ' ').trim();
}

/** "12.345" and "950.041.335.401-9", as papers print them, are one number each. */
function joinNumbers(text: string): string {
  return text.replace(/\b\d{3}(\.\d{3}){3}-\d\b|\b\d{1,3}(\.\d{3})+\b/g, (number) =>
    number.replace(/\D/g, ''),
  );
}

/** "Sta. Rita" is Santa Rita, in a search as in a registry. */
export const writeOutSaints = (capitals: string) =>
  capitals.replace(/\bST([AO])\b/g, (_, ending: string) => `SANT${ending}`);

/** The words of a name that tell properties apart, in their order. */
export function nameTokens(text: string): string[] {
  const words = writeOutSaints(joinNumbers(normalizeNameText(text)))
    .replace(/[^A-Z0-9]+/g, ' ')
    .split(' ')
    .filter((word) => word && !genericNameWords.has(word));
  return [...new Set(words)];
}

export function hasUsableName(text: string): boolean {
  return nameTokens(text).join('').length >= 3;
}

/** The words under which a property is found by its name and place. */
export function hitNameTokens({
  nome,
  municipio,
  uf,
}: {
  nome?: string;
  municipio?: string;
  uf?: string;
}): string[] {
  const state = compactCode(uf ?? '');
  return [...nameTokens(nome ?? ''), ...nameTokens(municipio ?? ''), ...(state ? [state] : [])];
}

/** The words that a name has to have to be the searched one. */
export function searchedTokens(text: string): string[] {
  // "Olho d'Água" is also written "Olho Dagua".
  const tokens = nameTokens(text.replace(/\bd\s*['’‘´`]\s*/gi, 'd'));
  const telling = tokens.filter((token) => !particles.has(token));
  return telling.length > 0 ? telling : tokens;
}

const states = Object.values(ibgeStates).map(({ sigla, nome }) => ({ sigla, parts: searchedTokens(nome) }));

/** The states that a word of a search may mean: "PA", "PARA", and each word of "MINAS GERAIS" beside the other. */
export function listMeantStates(word: string, words: readonly string[]): string[] {
  return states
    .filter(
      ({ sigla, parts }) =>
        sigla === word || (parts.includes(word) && parts.every((part) => words.includes(part))),
    )
    .map(({ sigla }) => sigla);
}

export function matchesNameTokens(query: readonly string[], words: readonly string[]): boolean {
  const hasWord = (start: string) => words.some((word) => word.startsWith(start));
  return query.every(
    (token) =>
      hasWord(token) ||
      (token[0] === 'D' && words.includes('D') && hasWord(token.slice(1))) ||
      listMeantStates(token, query).some((state) => words.includes(state)),
  );
}

/** Of a search by a number alone: a name is no part of it. */
export function isNumberSearch(text: string): boolean {
  return nameTokens(text).every(
    (token) => /\d/.test(token) || numberWords.has(token) || particles.has(token),
  );
}

/** State, municipality and a 32-character identifier; empty when the text is anything else. */
function extractCarCode(text: string): string {
  const code = compactCode(text);
  return /^[A-Z]{2}\d{7}[A-Z0-9]{32}$/.test(code) ? code : '';
}

/** The CAR code inside a longer text. */
function findCarCodeInText(text: string): string {
  const match = /[A-Z]{2}-?\d{7}-?[A-Z0-9]{32}/.exec(removeAccents(text).toUpperCase());
  return match ? extractCarCode(match[0]) : '';
}

/** Every code of a certified parcel that the text may hold, each empty when it holds none. */
function extractSigefCodes(text: string): {
  parcela: string;
  art: string;
  codigoImo: string;
  registro: string;
} {
  let rest = joinNumbers(normalizeNameText(text));
  const art = /\b\d{8,}-?[A-Z]{2}\b/.exec(rest)?.[0] ?? '';
  if (art) rest = rest.replace(art, ' ');
  return {
    parcela: compactCode(uuidPattern.exec(text)?.[0] ?? ''),
    art: compactCode(art),
    codigoImo: /\b\d{11,}\b/.exec(rest)?.[0] ?? '',
    registro: /\b\d{3,8}\b/.exec(rest)?.[0] ?? '',
  };
}

/** The code that the text is, or every one that a longer text may hold. */
export function listTextCodes(text: string): string[] {
  const intent = classifySearchIntent(text);
  const { parcela, art, codigoImo, registro } = extractSigefCodes(text);
  // Parts of one code are no codes of their own: many registrations share the digits inside a parcel's.
  if (intent === 'sigef_parcela') return [parcela || compactCode(text)];
  if (intent !== 'name_search' && intent !== 'unknown') return [compactCode(text)];
  const codes = [findCarCodeInText(text), parcela, art, codigoImo, registro, compactCode(text)];
  return [...new Set(codes)].filter(Boolean);
}

/** By how the text looks without its punctuation; the first that fits says what it is. */
export function classifySearchIntent(text: string): SearchIntent {
  const code = compactCode(text);
  if (!text.trim()) return 'unknown';
  if (extractCarCode(text)) return 'car_code';
  // A parcel's code is hexadecimal: with digits alone it could be any long number.
  const isHexadecimal = /^[0-9A-F]{32,33}$/.test(code) && /[A-F]/.test(code);
  if (isHexadecimal || uuidPattern.test(text)) return 'sigef_parcela';
  // The number of an ART ends in its state.
  if (/^\d{8,}[A-Z]{2}$/.test(code)) return 'sigef_art';
  if (/^\d{11,}$/.test(code)) return 'sigef_codigo_imo';
  if (/^\d{3,8}$/.test(code)) return 'sigef_registro';
  return hasUsableName(text) ? 'name_search' : 'unknown';
}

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
