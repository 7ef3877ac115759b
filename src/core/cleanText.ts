/** Everything but line breaks that would tear a text or be taken for another character. */
const controlCharacters = /[\0-\x09\x0B\x0C\x0E-\x1F\x7F-\x9F]/g;

/** Most texts, told without looking for accents. */
const plainText = /^[\x20-\x7E]*$/;

/**
 * A text as records keep it. Texts copied from PDFs or macOS write "ã" as two characters, which fonts and
 * comparisons take for others; a tab pasted from a spreadsheet would join two words.
 */
export function cleanText(text: string): string {
  return plainText.test(text) ? text : text.normalize('NFC').replace(controlCharacters, ' ');
}

/** The same for every text inside a plain record or list. */
export function cleanTexts<Value>(value: Value): Value {
  if (typeof value === 'string') return cleanText(value) as Value;
  if (Array.isArray(value)) return value.map(cleanTexts) as Value;
  if (value === null || typeof value !== 'object' || Object.getPrototypeOf(value) !== Object.prototype) {
    return value;
  }
  return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, cleanTexts(part)])) as Value;
}
