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
