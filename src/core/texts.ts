export type OptionalText = string | null | undefined;

export function isNonBlank(text: OptionalText): text is string {
  return text != null && text.trim() !== '';
}

export function trimOrEmpty(text: OptionalText): string {
  return text?.trim() ?? '';
}

export function trimOrNone(text: OptionalText): string | undefined {
  return text?.trim() || undefined;
}

/** The beginning of a text, without half an emoji at its end: the cloud refuses a text with one. */
export const cutText = (text: string, length: number): string =>
  text.slice(0, length).replace(/\p{Surrogate}$/u, '');

/** "São João" reads "Sao Joao". */
export function removeAccents(text: string): string {
  return text.normalize('NFD').replace(/[\u0300-\u036F]/g, '');
}

const wordList = new Intl.ListFormat('pt-BR');

/** "o nome, o e-mail e a senha" */
export const joinWords = (words: readonly string[]): string => wordList.format(words);

/** "A, B, C…" */
export function listFirst(texts: readonly string[], count: number): string {
  return texts.slice(0, count).join(', ') + (texts.length > count ? '…' : '');
}

const mostNamed = 5;

/** "A, B, C, D, E e mais 12": enough for users to find them in their file. */
export function nameFirst(names: readonly string[]): string {
  const more = names.length - mostNamed;
  return `${names.slice(0, mostNamed).join(', ')}${more > 0 ? ` e mais ${more}` : ''}`;
}

/** A label in capitals; the γ of the grid convergence keeps the form surveyors know. */
export function capitalizeLabel(label: string): string {
  return label.toUpperCase().replace('Γ', 'γ');
}

/** Everything but line breaks that would tear a text or be taken for another character. */
const controlCharacters = /[\0-\x09\x0B\x0C\x0E-\x1F\x7F-\x9F]/g;

/** Plain ASCII, as most texts are, needs no cleaning. */
const plainText = /^[\x20-\x7E]*$/;

/**
 * A text as records keep it. Texts copied from PDFs or macOS write "ã" as two characters, which fonts and
 * comparisons take for others; a tab pasted from a spreadsheet would join two words.
 */
export function cleanText(text: string): string {
  return plainText.test(text) ? text : text.normalize('NFC').replace(controlCharacters, ' ');
}

/** The same for every text inside a plain record or list; where nothing is to be done, that part itself. */
export function cleanTexts<Value>(value: Value): Value {
  if (typeof value === 'string') return cleanText(value) as Value;
  if (Array.isArray(value)) {
    const cleaned = value.map(cleanTexts);
    return cleaned.some((part, index) => part !== value[index]) ? (cleaned as Value) : value;
  }
  if (value === null || typeof value !== 'object' || Object.getPrototypeOf(value) !== Object.prototype) {
    return value;
  }
  let cleaned: Record<string, unknown> | undefined;
  for (const name in value) {
    const part = cleanTexts(value[name]);
    if (part !== value[name]) cleaned = { ...(cleaned ?? value), [name]: part };
  }
  return (cleaned as Value) ?? value;
}

/**
 * A record of texts as documents print it: a phone's keyboard leaves a blank after the last word, which would stand
 * before the comma or in the quotes that follow.
 */
export function trimTexts<Texts extends object>(texts: Texts): Texts {
  return Object.fromEntries(
    Object.entries(texts).map(([name, text]) => [name, typeof text === 'string' ? text.trim() : text]),
  ) as Texts;
}
