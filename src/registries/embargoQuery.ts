import { removeAccents } from '../core/format';
import { listMeantStates, particles } from './nameWords';
import { writeOutSaints } from './searchText';

/** For a text between single quotes. */
export function quoteQueryText(text: string): string {
  return text.replaceAll("'", "''");
}

/** How names are compared: without accents, and "D'Arco" like "D’Arco" and "D Arco". */
function foldName(text: string): string {
  return writeOutSaints(removeAccents(text).toUpperCase())
    .replace(/[^A-Z0-9]+/g, ' ')
    .trim();
}

/** "D'Ávila" like "Davila", "J. B. Madeiras" like "JB Madeiras". */
const joinLetters = (folded: string) =>
  folded.replace(/\b([A-Z]) (?=[A-Z]\b)|\bD (?=[AEIOU])/g, (part) => part.charAt(0));

/** Words that don't tell one embargo from another: what is searched for, and what stands before a number. */
const soughtWords = new Set(['EMBARGO', 'EMBARGOS', 'IBAMA']);
const numberWords = new Set(['TAD', 'TERMO', 'AUTO', 'INFRACAO', 'PROCESSO', 'N', 'NO', 'NUMERO']);

/** With more words the address would be too long for the service. The first ones already leave few embargoes. */
const mostWords = 6;

interface EmbargoQuery {
  /** Of a name, a municipality or a state, in capitals, with the accents that were typed. */
  words: string[];
  /** As they were typed. */
  numbers: string[];
}

/** "Abreu, Zélia - Belém/PA" are four words, "TAD 155.696" is a number. */
export function readEmbargoQuery(text: string): EmbargoQuery {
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
  return { words: [...words.values()].slice(0, mostWords), numbers: [...new Set(numbers)] };
}

const accentedLetters: Readonly<Record<string, string>> = {
  A: 'ÁÂÃ',
  C: 'Ç',
  E: 'ÉÊ',
  I: 'Í',
  O: 'ÓÔÕ',
  U: 'ÚÜ',
};
/** With fewer letters left a pattern is found in every other name. */
const isTelling = (pattern: string) => {
  const letters = pattern.replaceAll('_', '').length;
  return letters >= 3 && letters * 2 > pattern.length;
};
/** An accent stands on one of the last three syllables. */
const mostPlaces = 5;

/** The word with any letter at one place; with each accented one where too little would be left of it. */
function openPlace(
  word: string,
  index: number,
  accented = accentedLetters[word.charAt(index)] ?? '',
): string[] {
  const replace = (letter: string) => word.slice(0, index) + letter + word.slice(index + 1);
  const open = replace('_');
  return isTelling(open) ? [open] : Array.from(accented, replace);
}

const listPlaces = (word: string, places: RegExp) => Array.from(word.matchAll(places), ({ index }) => index);

/** "DAVILA" and "D'AVILA" as the other may stand, "JB" as "J.B." or "J. B.", "SANTA" as "STA"; a vowel may carry an accent. */
function listOtherForms(plain: string): string[] {
  if (/^SANT[AO]$/.test(plain)) return [`ST${plain[4]}`];
  const elided = /^D_?[AEIOU](\w{3,})$/.exec(plain)?.[1];
  if (elided) return [`D__${elided}`, `D_${elided}`];
  return /^[A-Z]{2}$/.test(plain) ? [`${plain[0]}_${plain[1]}`, `${plain[0]}__${plain[1]}`] : [];
}

const covers = (pattern: string, word: string) =>
  pattern !== word &&
  pattern.length === word.length &&
  Array.from(pattern).every((letter, index) => letter === '_' || letter === word[index]);

/**
 * The service compares letters as they are, and its names carry accents or lack them. A word has one at most, beside
 * "Ç" and "ÃO" ("Curuçá", "Cristóvão").
 */
function listSpellings(typed: string): string[] {
  const plain = foldName(typed).replaceAll(' ', '_');
  const starts = listPlaces(plain, /(?<=.)C(?=[AOU])|A(?=O)/g).reduce(
    (words, index) =>
      words.flatMap((word) => [word, ...openPlace(word, index, plain[index] === 'C' ? 'Ç' : 'Ã')]),
    [plain],
  );
  const places = listPlaces(plain.replaceAll('AO', '  '), /[AEIOU]|N(?=[AEIOU])/g).slice(-mostPlaces);
  const spellings = [
    typed.replace(/[^\p{L}\d]/gu, '_'),
    ...starts,
    ...starts.flatMap((start) => places.flatMap((index) => openPlace(start, index))),
    ...listOtherForms(plain),
  ];
  return [...new Set(spellings)].filter((word, _, all) => !all.some((pattern) => covers(pattern, word)));
}

/** "155.696" also stands as "155696", and the series of "9093746/E" in a field of its own. */
function listNumberForms(typed: string): string[] {
  const plain = typed.replace(/[/-][A-Z]$/, '');
  const digits = plain.replace(/[^A-Z0-9]/g, '');
  const grouped = /^\d+$/.test(digits) ? digits.replace(/\B(?=(\d{3})+$)/g, '.') : digits;
  return [...new Set([typed, plain, digits, grouped])].map(quoteQueryText);
}

const numberFields = ['num_tad', 'num_auto_infracao', 'num_processo'];

/** So short a word is a part of many others: "Sá" of "Santos" and "Rosa". */
const isShort = (word: string) => foldName(word).length <= 3;

export const hasShortWord = ({ words }: EmbargoQuery): boolean => words.some(isShort);

function listPatterns(word: string, areShortWhole: boolean): string[] {
  if (!areShortWhole || !isShort(word)) return listSpellings(word).map((spelling) => `%${spelling}%`);
  const open = foldName(word).replace(/[AEIOU]/g, '_');
  return [`${open} %`, `% ${open} %`, `% ${open}`];
}

/** Each word and each number has to be found; none when the text has nothing that the service could be asked for. */
export function buildEmbargoCondition(
  { words, numbers }: EmbargoQuery,
  { areShortWhole = false } = {},
): string | undefined {
  const plain = words.map(foldName);
  const conditions = [
    ...words.map((word) => [
      ...listPatterns(word, areShortWhole).flatMap((pattern) =>
        ['nome_embargado', 'municipio'].map((field) => `UPPER(${field}) LIKE '${quoteQueryText(pattern)}'`),
      ),
      ...listMeantStates(foldName(word), plain).map((state) => `uf = '${state}'`),
    ]),
    ...numbers.map((number) => [
      ...numberFields.flatMap((field) => listNumberForms(number).map((form) => `${field} = '${form}'`)),
      // "Madeireira 3 Irmãos"
      ...(words.length > 0 ? [`UPPER(nome_embargado) LIKE '%${quoteQueryText(number)}%'`] : []),
    ]),
  ];
  return conditions.map((alternatives) => `(${alternatives.join(' OR ')})`).join(' AND ') || undefined;
}

/**
 * Whether an embargo has every searched word, in its place or in its name: an open letter of the condition also lets
 * "Josué" through for "José". And whether it is the name that was searched for.
 */
export function matchEmbargo(
  { words }: EmbargoQuery,
  { name, municipality, state }: { name: string; municipality: string; state: string },
): { isMeant: boolean; isNamed: boolean } {
  const plain = words.map((word) => joinLetters(foldName(word)));
  const [inName, inPlace] = [name, municipality].map((text) => {
    const folded = foldName(text);
    return `${folded} ${joinLetters(folded)}`;
  }) as [string, string];
  const personal = plain.filter(
    (word) => !inPlace.includes(word) && !listMeantStates(word, plain).includes(state),
  );
  const hasAll = (some: readonly string[]) => some.every((word) => inName.includes(word));
  return {
    isMeant: hasAll(personal),
    isNamed: plain.length > 0 && hasAll(personal.length > 0 ? personal : plain),
  };
}
