/** A file's text: UTF-8 or marked UTF-16; anything else is the Windows-1252 of older Brazilian office and CAD programs. */
export function decodeText(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  const text = new TextDecoder().decode(bytes);
  const faults = text.match(/\uFFFD/g)?.length ?? 0;
  if (faults === 0) return text;
  // A damaged UTF-8 file still has its accents, which Windows-1252 text hardly ever forms by chance.
  const accents = text.match(/[\u0080-\uFFFC]/g)?.length ?? 0;
  return accents > faults ? text : new TextDecoder('windows-1252').decode(bytes);
}
