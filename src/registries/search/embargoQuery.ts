import { foldName, isShort, listNamePatterns } from './namePatterns';
import { listMeantStates, particles } from './searchText';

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

/** For a text between single quotes. */
export function quoteQueryText(text: string): string {
  return text.replaceAll("'", "''");
}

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

const numberFields = ['num_tad', 'num_auto_infracao', 'num_processo'];
const is = (field: string, text: string) => `${field} = '${quoteQueryText(text)}'`;
const holds = (field: string, pattern: string) => `UPPER(${field}) LIKE '${quoteQueryText(pattern)}'`;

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

/** "D'Ávila" like "Davila", "J. B. Madeiras" like "JB Madeiras". */
const joinLetters = (folded: string) =>
  folded.replace(/\b([A-Z]) (?=[A-Z]\b)|\bD (?=[AEIOU])/g, (part) => part.charAt(0));
