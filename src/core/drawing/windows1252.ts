/** What the bytes from 0x80 to 0x9F stand for; a blank where it is nothing. */
const specialCharacters = '€ ‚ƒ„…†‡ˆ‰Š‹Œ Ž  ‘’“”•–—˜™š›œ žŸ';

function toWindows1252Byte(character: string): number | undefined {
  const code = character.charCodeAt(0);
  if (code < 0x80 || (code >= 0xa0 && code <= 0xff)) return code;
  const place = specialCharacters.indexOf(character);
  return place < 0 ? undefined : 0x80 + place;
}

/** The text with every character that Windows-1252 lacks written in another way. */
export function replaceBeyondWindows1252(text: string, write: (character: string) => string): string {
  return text.replace(/[^\u0000-\u007f]/g, (character) =>
    toWindows1252Byte(character) === undefined ? write(character) : character,
  );
}

/** One byte a character, as older office, CAD and GIS programs read texts; "?" for what it cannot write. */
export function encodeWindows1252(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(text.length);
  for (let i = 0; i < text.length; i++) bytes[i] = toWindows1252Byte(text.charAt(i)) ?? 0x3f;
  return bytes;
}
