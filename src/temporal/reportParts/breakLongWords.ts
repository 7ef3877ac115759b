import { measureText, type TextFont } from '../../print/measureText';

/** Breaks words that are wider than the given width, since the renderer breaks lines only between words. */
export function breakLongWords(text: string, width: number, font: TextFont): string {
  return text.replace(/\S+/g, (word) => {
    if (measureText(word, font) <= width) return word;
    const lines: string[] = [''];
    for (const character of word) {
      const line = `${lines.at(-1)}${character}`;
      if (measureText(line, font) <= width) lines[lines.length - 1] = line;
      else lines.push(character);
    }
    return lines.join('\n');
  });
}
