import { ibgeStates } from '../../core/ibgeStates';
import { removeAccents } from '../../core/texts';

/** The form in which registry codes are compared. */
export function compactCode(text: string): string {
  return removeAccents(text)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '');
}

/** The form in which names are compared. */
export function normalizeNameText(text: string): string {
  return removeAccents(text).toUpperCase().replace(/\s+/g, ' ').trim();
}

/** "12.345", "950.041.335.401-9" and "950041335401-9", as papers print them, are one number each. */
export function joinNumbers(text: string): string {
  return text.replace(/\b\d{3}(\.?\d{3}){3}-\d\b|\b\d{1,3}(\.\d{3})+\b/g, (number) =>
    number.replace(/\D/g, ''),
  );
}

/**
 * A CPF or a CNPJ, as papers write it or as digits alone, with the words before it. The certificates of former years have
 * as many digits, and a hyphen after the twelfth.
 */
const personNumber =
  /(?:\bc(?:pf|npj)\b(?:\W|\b(?:mf|cnpj|no?)\b)*)?(?<![\w./-])(?!\d{12}-)(?:\d{3}\.?\d{3}\.?\d{3}-?\d{2}|\d{2}\.?\d{3}\.?\d{3}\/?\d{4}-?\d{2})(?![./-]?\w)/gi;

/** What is left to search for beside the number of a person or a company, which no registry is asked for; may be empty. */
export function leaveOutPersonNumbers(text: string): string {
  const rest = text.replace(personNumber, ' ');
  if (rest === text) return text.trim();
  return /[\p{L}\d]/u.test(rest) ? rest.replace(/\s+/g, ' ').trim() : '';
}

/** Words that half of all properties carry in their names. */
const genericNameWords = new Set(
  'FAZENDA FAZ SITIO SIT CHACARA CHAC GLEBA AREA LOTE IMOVEL RURAL'.split(' '),
);
/** Small words within a name or before a place, which don't tell one property from another. */
export const particles: ReadonlySet<string> = new Set('DE DA DO DAS DOS E EM NA NO NAS NOS'.split(' '));
/** Words before a number that are no part of a name. */
const numberWords = new Set(
  'MATRICULA MAT REGISTRO REG NUMERO NO NR N CODIGO COD CCIR INCRA SIGEF SNCI'.split(' '),
);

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
  const isBeforeNumber = (index: number) => /^\d/.test(tokens[index + 1] ?? '');
  const telling = tokens.filter(
    (token, index) => !particles.has(token) && !(numberWords.has(token) && isBeforeNumber(index)),
  );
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
