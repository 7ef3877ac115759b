/*
 * Runs the decoder in a browser on short byte sequences, one for each way it can choose an
 * encoding.
 */
import { expect, test } from 'vitest';
import { decodeText } from './decodeText';

const utf8 = (text: string) => new TextEncoder().encode(text);

// The damaged text stays UTF-8 because its four accents outnumber one fault; the DOS bytes are
// told by "‡Æ" between letters when read as Windows-1252.
test.each([
  ['UTF-8', utf8('Solução; Elevação'), 'Solução; Elevação'],
  ['UTF-8 with its mark, which is not text', utf8('\uFEFFP1;1'), 'P1;1'],
  ['Windows-1252', Uint8Array.of(0x50, 0xe7, 0xe3, 0x6f, 0x20, 0x93, 0xb2), 'Pção “²'],
  ['the DOS code page', Uint8Array.of(0x45, 0x61, 0x87, 0xc6, 0x6f, 0x20, 0xf8), 'Eação °'],
  ['UTF-8 with a damaged letter', Uint8Array.of(...utf8('Solução: ação'), 0xc3), 'Solução: ação\uFFFD'],
  ['little-endian UTF-16', Uint8Array.of(0xff, 0xfe, 0x50, 0, 0xe7, 0), 'Pç'],
  ['big-endian UTF-16', Uint8Array.of(0xfe, 0xff, 0, 0x50, 0, 0xe7), 'Pç'],
  ['nothing', new Uint8Array(), ''],
])('reads %s', (_encoding, bytes, text) => {
  expect(decodeText(bytes)).toBe(text);
});
