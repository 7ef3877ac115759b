/** A file's text: UTF-8 or marked UTF-16; anything else is the Windows-1252 or DOS text of older Brazilian programs. */
export function decodeText(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  const text = new TextDecoder().decode(bytes);
  const faults = text.match(/\uFFFD/g)?.length ?? 0;
  if (faults === 0) return text;
  // A damaged UTF-8 file still has its accents, which Windows-1252 text hardly ever forms by chance.
  const accents = text.match(/[\u0080-\uFFFC]/g)?.length ?? 0;
  if (accents > faults) return text;
  const office = new TextDecoder('windows-1252').decode(bytes);
  return dosAccent.test(office) ? decodeDos(bytes) : office;
}

/** What ç, ê, é, â, í, ó, ú and ã of the DOS code page 850 look like in Windows-1252, where nothing like it stands inside a word. */
const dosAccent = /\p{L}[‡ˆ‚ƒ¡¢£Æ]+\p{L}/u;

/** From 128 on. Excel still writes its "CSV (MS-DOS)" so. */
const dosCharacters =
  'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00AD±‗¾¶§÷¸°¨·¹³²■\u00A0';

const decodeDos = (bytes: Uint8Array) =>
  Array.from(bytes, (byte) => (byte < 128 ? String.fromCharCode(byte) : dosCharacters[byte - 128])).join('');
