import { countFitting, measureText, type TextFont } from './measureText';

/**
 * Ends a text in "…" where it would leave its place: the renderer's own cut works between words alone, and codes
 * and file names have none. Breaks within it become blanks.
 */
export function cutToWidth(text: string, width: number, font: TextFont): string {
  const line = text.replace(/[\r\n\t]+/g, ' ');
  if (measureText(line, font) <= width) return line;
  const characters = [...line];
  const shown = characters.slice(0, countFitting(characters, width, font, '…')).join('');
  return `${shown.trimEnd()}…`;
}

/** Shortens each word that is wider than the place, with "…" at its end. The text still breaks between words. */
export function cutWords(text: string, width: number, font: TextFont): string {
  return text.replace(/\S+/g, (word) => cutToWidth(word, width, font));
}
