import { isRecord } from '../../core/checks';
import { limitTime } from '../../platform/network/limitTime';
import { findText } from '../attributes';
import { readJsonObject } from '../datasets/publishedFiles';
import { ibamaEmbargoLayerUrl } from '../governmentMaps/publicSources';
import { addQuery } from '../governmentMaps/wmsRequests';
import { foldName, isShort, listNamePatterns } from './namePatterns';
import type { EmbargoHit } from './searchHits';
import { classifySearchIntent, isPropertyCode, leastSearchedLetters } from './searchIntent';
import { leaveOutPersonNumbers, listMeantStates, particles } from './searchText';

const embargoQueryFields = [
  'num_tad',
  'nome_embargado',
  'municipio',
  'uf',
  'num_auto_infracao',
  'num_processo',
  'des_tipo_bioma',
  'qtd_area_embargada',
  'qtd_area_desmatada',
  'des_tad',
];
/** So many are shown; there may be more. */
export const embargoMaxHits = 12;
/** More are asked for than are shown: with a letter left open the service also finds other names, which are dropped. */
const embargoMaxAnswers = 60;
const embargoTimeoutMs = 12_000;

/** What the service can be asked for; none for a text that it knows nothing of. */
export function readEmbargoSearch(typed: string): EmbargoQuery | undefined {
  const text = leaveOutPersonNumbers(typed);
  if (text.trim().length < leastSearchedLetters || isPropertyCode(classifySearchIntent(text)))
    return undefined;
  return readEmbargoQuery(text);
}

/**
 * Embargoes by the name of who answers for them, by place or by number, in any order of the words; none when they can't
 * be read or the text can't be asked for.
 */
export async function searchEmbargoes(text: string, signal?: AbortSignal): Promise<EmbargoHit[] | undefined> {
  const query = readEmbargoSearch(text);
  if (!query) return undefined;
  const limited = limitTime(embargoTimeoutMs, signal);
  try {
    const found = await askForEmbargoes(query, buildEmbargoCondition(query), limited);
    if (!found.isFull) return found.embargoes;
    if (hasShortWord(query)) {
      const whole = buildEmbargoCondition(query, { areShortWhole: true });
      const exact = await askForEmbargoes(query, whole, limited).catch(() => undefined);
      if (exact?.embargoes.length) return exact.embargoes;
    }
    // The service cut its answer off, so an empty list doesn't mean that there is nothing.
    return found.embargoes.length > 0 ? found.embargoes : undefined;
  } catch {
    return undefined;
  }
}

async function askForEmbargoes(
  searched: EmbargoQuery,
  where: string,
  signal: AbortSignal,
): Promise<{ embargoes: EmbargoHit[]; isFull: boolean }> {
  const url = addQuery(`${ibamaEmbargoLayerUrl}/query`, {
    where,
    outFields: embargoQueryFields.join(','),
    returnCentroid: 'true',
    returnGeometry: 'false',
    resultRecordCount: embargoMaxAnswers,
    outSR: 4326,
    f: 'json',
  });
  const { error, features } = await readJsonObject(await fetch(url, { signal }));
  if (error || !Array.isArray(features)) throw new Error('no answer');
  const embargoes = features.filter(isRecord).flatMap((feature) => readEmbargo(feature, searched) ?? []);
  return { embargoes: embargoes.slice(0, embargoMaxHits), isFull: features.length >= embargoMaxAnswers };
}

function readEmbargo(
  { attributes: given, centroid }: Record<string, unknown>,
  searched: EmbargoQuery,
): EmbargoHit | undefined {
  const attributes = isRecord(given) ? given : {};
  const read = (field: string) => findText(attributes, [field]);
  const key = read('num_tad') ?? '';
  const [name = '', municipio, uf] = ['nome_embargado', 'municipio', 'uf'].map(read);
  const { isMeant, isNamed } = matchEmbargo(searched, {
    name,
    municipality: municipio ?? '',
    state: uf ?? '',
  });
  if (!isMeant) return undefined;
  const { x, y } = isRecord(centroid) ? centroid : {};
  // The service gives the centroid of a missing area as zero.
  const hasPlace = Math.abs(Number(x)) > 0.0001 && Math.abs(Number(y)) > 0.0001;
  return {
    source: 'ibama-embargo',
    key,
    // A search by place or number shows nobody's name: only who was searched for is named.
    nome: name && isNamed ? name : `TAD ${key}`,
    municipio,
    uf,
    ...(hasPlace && { center: { lat: Number(y), lon: Number(x) } }),
    attributes,
  };
}

/** For a text between single quotes. */
export function quoteQueryText(text: string): string {
  return text.replaceAll("'", "''");
}

/** "D'Ávila" like "Davila", "J. B. Madeiras" like "JB Madeiras". */
const joinLetters = (folded: string) =>
  folded.replace(/\b([A-Z]) (?=[A-Z]\b)|\bD (?=[AEIOU])/g, (part) => part.charAt(0));

/** Words that don't tell one embargo from another: what is searched for, and what stands before a number. */
const soughtWords = new Set(['EMBARGO', 'EMBARGOS', 'IBAMA']);
const numberWords = new Set([
  'TAD',
  'TERMO',
  'AI',
  'AUTO',
  'INFRACAO',
  'PROC',
  'PROCESSO',
  'SEI',
  'N',
  'NO',
  'NUMERO',
]);

/** With more words the address would be too long for the service. The first ones already leave few embargoes. */
const mostWords = 6;

export interface EmbargoQuery {
  /** Of a name, a municipality or a state, in capitals, with the accents that were typed. */
  words: string[];
  /** As they were typed. */
  numbers: string[];
}

/** "Abreu, Zélia - Belém/PA" are four words, "TAD 155.696" is a number; none of a text without either. */
export function readEmbargoQuery(text: string): EmbargoQuery | undefined {
  const pieces = text
    .normalize('NFC')
    .toUpperCase()
    .replace(/[%_]/g, ' ')
    .split(/[\s,;:()º°#]+/)
    // Numbers hold these signs themselves.
    .flatMap((piece) => (/\d/.test(piece) ? piece : piece.split(/[/.-]/)))
    .map((piece) => piece.replace(/^[^\p{L}\d]+|[^\p{L}\d]+$/gu, ''))
    .filter(foldName);
  const numbers = pieces.filter((piece) => /\d/.test(piece));
  const words = new Map(
    pieces
      .filter((piece) => !/\d/.test(piece))
      .map((piece) => [foldName(piece), piece] as const)
      .filter(
        ([plain]) =>
          !particles.has(plain) && !soughtWords.has(plain) && !(numbers.length > 0 && numberWords.has(plain)),
      ),
  );
  if (words.size + numbers.length === 0) return undefined;
  return { words: [...words.values()].slice(0, mostWords), numbers: [...new Set(numbers)] };
}

export const hasShortWord = ({ words }: EmbargoQuery): boolean => words.some(isShort);

/** Each word and each number has to be found. */
export function buildEmbargoCondition(
  { words, numbers }: EmbargoQuery,
  { areShortWhole = false } = {},
): string {
  const plain = words.map(foldName);
  const conditions = [
    ...words.map((word) => [
      ...listNamePatterns(word, { areShortWhole }).flatMap((pattern) => [
        holds('nome_embargado', pattern),
        holds('municipio', pattern),
      ]),
      ...listMeantStates(foldName(word), plain).map((state) => is('uf', state)),
    ]),
    ...numbers.map((number) => [
      ...numberFields.flatMap((field) => listNumberForms(number).map((form) => is(field, form))),
      // "Madeireira 3 Irmãos"
      ...(words.length > 0 ? [holds('nome_embargado', `%${number}%`)] : []),
    ]),
  ];
  return conditions.map((alternatives) => `(${alternatives.join(' OR ')})`).join(' AND ');
}

const numberFields = ['num_tad', 'num_auto_infracao', 'num_processo'];
const is = (field: string, text: string) => `${field} = '${quoteQueryText(text)}'`;
const holds = (field: string, pattern: string) => `UPPER(${field}) LIKE '${quoteQueryText(pattern)}'`;

/**
 * "155.696" and "155696/2019" also stand as "155696", the series of "9093746/E" in a field of its own, and the process
 * 02001859425202045 as "02001.859425/2020-45".
 */
function listNumberForms(typed: string): string[] {
  const plain = typed.replace(/[/-]([A-Z]|(19|20)\d\d)$/, '');
  const digits = plain.replace(/[^A-Z0-9]/g, '');
  const grouped = /^\d+$/.test(digits) ? digits.replace(/\B(?=(\d{3})+$)/g, '.') : digits;
  const process = digits.replace(/^(\d{5})(\d{6})(\d{4}|\d\d)(\d\d)$/, '$1.$2/$3-$4');
  return [...new Set([typed, plain, digits, grouped, process])];
}

interface EmbargoMatch {
  /** It has every searched word: an open letter of the condition also lets "Josué" through for "José". */
  isMeant: boolean;
  /** Its name is what was searched for, not only its place. */
  isNamed: boolean;
}

export function matchEmbargo(
  { words }: EmbargoQuery,
  { name, municipality, state }: { name: string; municipality: string; state: string },
): EmbargoMatch {
  const plain = words.map((word) => joinLetters(foldName(word)));
  const writeBothWays = (text: string) => ` ${foldName(text)} ${joinLetters(foldName(text))}`;
  const [inName, inPlace] = [writeBothWays(name), writeBothWays(municipality)];
  // "Ana" is a part of "Santana", and no word for it.
  const isOfPlace = (word: string) =>
    inPlace.includes(` ${word}`) || listMeantStates(word, plain).includes(state);
  const personal = plain.filter((word) => !isOfPlace(word));
  const hasAll = (some: readonly string[]) => some.every((word) => inName.includes(word));
  return {
    isMeant: hasAll(personal),
    isNamed: plain.length > 0 && hasAll(personal.length > 0 ? personal : plain),
  };
}
