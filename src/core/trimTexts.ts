/**
 * A record of texts as documents print it: a phone's keyboard leaves a blank after the last word, which would stand
 * before the comma or in the quotes that follow.
 */
export function trimTexts<Texts extends object>(texts: Texts): Texts {
  return Object.fromEntries(
    Object.entries(texts).map(([name, text]) => [name, typeof text === 'string' ? text.trim() : text]),
  ) as Texts;
}
