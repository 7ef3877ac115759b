import { ibgeStates } from './ibgeBoundaries';
import { normalizeNameText } from './searchIntent';

/** For a text between single quotes. */
export function quoteQueryText(text: string): string {
  return text.replaceAll("'", "''");
}

/** Between the words of a name, as what is looked for, and before a number, they tell nothing apart. */
const particles = new Set(['DE', 'DA', 'DO', 'DAS', 'DOS', 'E', 'EMBARGO', 'EMBARGOS', 'IBAMA']);
const numberWords = new Set(['TAD', 'TERMO', 'AUTO', 'INFRACAO', 'PROCESSO', 'N', 'NO', 'NUMERO']);

/** Of more the service would refuse the address; the first ones find few enough. */
const mostWords = 6;

interface EmbargoQuery {
  /** Of a name, a municipality or a state, in capitals without accents. */
  words: string[];
  /** As they were typed. */
  numbers: string[];
}

/** "Abreu, Zélia - Belém/PA" are four words, "TAD 155.696" is a number. */
export function readEmbargoQuery(text: string): EmbargoQuery {
  const pieces = normalizeNameText(text)
    .replace(/[%_]/g, ' ')
    .split(/[\s,;:()º°#]+/)
    // Numbers hold these signs themselves.
    .flatMap((piece) => (/\d/.test(piece) ? piece : piece.split(/[/.-]/)))
    .map((piece) => piece.replace(/^[^A-Z0-9]+|[^A-Z0-9]+$/g, ''))
    .filter(Boolean);
  const numbers = pieces.filter((piece) => /\d/.test(piece));
  const words = pieces.filter(
    (piece) => !/\d/.test(piece) && !particles.has(piece) && !(numbers.length > 0 && numberWords.has(piece)),
  );
  return { words: [...new Set(words)].slice(0, mostWords), numbers: [...new Set(numbers)] };
}

const accented = /[AEIOUCN]/g;

/**
 * The service compares letters as they are, and its names carry accents or lack them. A word has one at most, or two
 * side by side ("ÇÃO"): each pattern leaves one place open.
 */
function listSpellings(word: string): string[] {
  const open = Array.from(word.matchAll(accented), ({ index }) => {
    const length = /^C[AO]/.test(word.slice(index)) ? 2 : 1;
    return word.slice(0, index) + '_'.repeat(length) + word.slice(index + length);
  });
  // Of a short word hardly anything would be left.
  return open.length > 0 && word.length > 3 ? open : [word];
}

/** "PA", "PARA", and each word of "MINAS GERAIS" beside the other. */
function listStates(word: string, words: readonly string[]): string[] {
  return Object.values(ibgeStates).flatMap(({ sigla, nome }) => {
    const parts = readEmbargoQuery(nome.replace(/\d/g, '')).words;
    const isNamed = parts.includes(word) && parts.every((part) => words.includes(part));
    return sigla === word || isNamed ? [sigla] : [];
  });
}

/** "155.696" also stands as "155696", and the series of "9093746/E" in a field of its own. */
function listNumberForms(typed: string): string[] {
  const plain = typed.replace(/[/-][A-Z]$/, '');
  const digits = plain.replace(/[^A-Z0-9]/g, '');
  const grouped = /^\d+$/.test(digits) ? digits.replace(/\B(?=(\d{3})+$)/g, '.') : digits;
  return [...new Set([typed, plain, digits, grouped])].map(quoteQueryText);
}

const numberFields = ['num_tad', 'num_auto_infracao', 'num_processo'];

/** Each word and each number has to be found; none when the text has nothing that the service could be asked for. */
export function buildEmbargoCondition({ words, numbers }: EmbargoQuery): string | undefined {
  const conditions = [
    ...words.map((word) => [
      ...listSpellings(quoteQueryText(word)).flatMap((spelling) =>
        ['nome_embargado', 'municipio'].map((field) => `UPPER(${field}) LIKE '%${spelling}%'`),
      ),
      ...listStates(word, words).map((state) => `uf = '${state}'`),
    ]),
    ...numbers.map((number) =>
      numberFields.flatMap((field) => listNumberForms(number).map((form) => `${field} = '${form}'`)),
    ),
  ];
  return conditions.map((alternatives) => `(${alternatives.join(' OR ')})`).join(' AND ') || undefined;
}
