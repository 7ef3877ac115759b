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
