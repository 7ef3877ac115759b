import { removeAccents } from '../../core/texts';
import { writeOutSaints } from './searchText';

/**
 * Patterns for a service that compares letters as they are ("_" stands for any one letter, "%" for any text), while its
 * names carry accents or lack them, and so does what users type.
 */

/** How names are compared: without accents, and "D'Arco" like "D’Arco" and "D Arco". */
export function foldName(text: string): string {
  return writeOutSaints(removeAccents(text).toUpperCase())
    .replace(/[^A-Z0-9]+/g, ' ')
    .trim();
}

/** So short a word is a part of many others: "Sá" of "Santos" and "Rosa". */
export const isShort = (word: string) => foldName(word).length <= 3;

/** The patterns of names with the word in them; with `areShortWhole` a short one has to stand as a word of its own. */
export function listNamePatterns(word: string, { areShortWhole = false } = {}): string[] {
  if (!areShortWhole || !isShort(word)) return listSpellings(word).map((spelling) => `%${spelling}%`);
  const open = foldName(word).replace(/[AEIOU]/g, '_');
  return [`${open} %`, `% ${open} %`, `% ${open}`];
}

/** The word as it was typed and as a name may have it: JOSÉ as "J_SE" and "JOS_". */
function listSpellings(typed: string): string[] {
  const plain = foldName(typed).replaceAll(' ', '_');
  const spellings = [typed.replace(/[^\p{L}\d]/gu, '_'), ...listAccented(plain), ...listOtherForms(plain)];
  return [...new Set(spellings)].filter((word, _, all) => !all.some((pattern) => covers(pattern, word)));
}

/** Whether the pattern finds everything that the other one finds. */
const covers = (pattern: string, other: string) =>
  pattern !== other &&
  pattern.length === other.length &&
  Array.from(pattern).every((letter, index) => letter === '_' || letter === other[index]);

/** An accent stands on one of the last three syllables. */
const mostPlaces = 5;

/** A word has one accent at most, beside "Ç" and "ÃO" ("Curuçá", "Cristóvão"). */
function listAccented(plain: string): string[] {
  const withCedilla = listPlaces(plain, /(?<=.)C(?=[AOU])|A(?=O)/g).reduce(
    (words, index) =>
      words.flatMap((word) => [word, ...openPlace(word, index, plain[index] === 'C' ? 'Ç' : 'Ã')]),
    [plain],
  );
  const places = listPlaces(plain.replaceAll('AO', '  '), /[AEIOU]|N(?=[AEIOU])/g).slice(-mostPlaces);
  return [
    ...withCedilla,
    ...withCedilla.flatMap((word) =>
      places.flatMap((index) => openPlace(word, index, accentedLetters[word.charAt(index)])),
    ),
  ];
}

const listPlaces = (word: string, places: RegExp) => Array.from(word.matchAll(places), ({ index }) => index);

const accentedLetters: Readonly<Record<string, string>> = {
  A: 'ÁÂÃ',
  C: 'Ç',
  E: 'ÉÊ',
  I: 'Í',
  O: 'ÓÔÕ',
  U: 'ÚÜ',
};

/** The word with any letter at one place; with each accented one where too little would be left of it. */
function openPlace(word: string, index: number, accented = ''): string[] {
  const replace = (letter: string) => word.slice(0, index) + letter + word.slice(index + 1);
  const open = replace('_');
  return isTelling(open) ? [open] : Array.from(accented, replace);
}

/** With fewer letters left a pattern is found in every other name. */
function isTelling(pattern: string): boolean {
  const letters = pattern.replaceAll('_', '').length;
  return letters >= 3 && letters * 2 > pattern.length;
}

/** "DAVILA" and "D'AVILA" as the other may stand, "JB" as "J.B." or "J. B.", "SANTA" as "STA". */
function listOtherForms(plain: string): string[] {
  if (/^SANT[AO]$/.test(plain)) return [`ST${plain[4]}`];
  const elided = /^D_?[AEIOU](\w{3,})$/.exec(plain)?.[1];
  if (elided) return [`D__${elided}`, `D_${elided}`];
  return /^[A-Z]{2}$/.test(plain) ? [`${plain[0]}_${plain[1]}`, `${plain[0]}__${plain[1]}`] : [];
}
