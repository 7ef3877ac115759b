/*
 * Checks the ZIP writer from two sides: fflate unpacks its archives as an independent reader, and
 * one tiny archive is compared byte by byte with headers spelled out in hex. The checksum has its
 * own test against known values.
 */
import { strFromU8, unzipSync } from 'fflate';
import { expect, it } from 'vitest';
import { buildZipBlob, crc32, type ZipEntry } from './zip';

const bytesOf = async (entries: ZipEntry[]) => new Uint8Array(await buildZipBlob(entries).arrayBuffer());

it('computes the CRC-32 of the ZIP format', () => {
  expect(crc32(new TextEncoder().encode('123456789'))).toBe(0xcbf43926);
  expect(crc32(new Uint8Array())).toBe(0);
});

it('stores texts and bytes under their names', async () => {
  // 31 and 256 share no factor, so these 3000 bytes run through every value from 0 to 255.
  const picture = Uint8Array.from({ length: 3000 }, (_, i) => (i * 31) % 256);
  const archive = await bytesOf([
    { name: 'SÍTIO_PLANTA.pdf', content: picture },
    { name: 'extras/vazio.txt', content: '' },
    { name: 'extras/SÍTIO.csv', content: 'Vértice;E\nP1;1,5' },
  ]);
  const files = unzipSync(archive);
  expect(Object.keys(files)).toEqual(['SÍTIO_PLANTA.pdf', 'extras/vazio.txt', 'extras/SÍTIO.csv']);
  expect(files['SÍTIO_PLANTA.pdf']).toEqual(picture);
  expect(files['extras/vazio.txt']).toHaveLength(0);
  expect(strFromU8(files['extras/SÍTIO.csv']!)).toBe('Vértice;E\nP1;1,5');
});

it('writes every header byte as other programs expect', async () => {
  const hex = [...(await bytesOf([{ name: 'é', content: 'abc' }]))].map((byte) =>
    byte.toString(16).padStart(2, '0'),
  );
  const entry = '1400 0008 0000 0000 0000 c2412435 03000000 03000000 0200 0000';
  // The directory takes 46 + 2 = 48 bytes, hex 30, and begins after 30 + 2 + 3 = 35, hex 23: local
  // header, name and content. The name 'é' counts as two bytes.
  const expected = [
    `504b0304 ${entry} c3a9 616263`,
    `504b0102 1e03 ${entry} 0000 0000 0000 0000a481 00000000 c3a9`,
    '504b0506 0000 0000 0100 0100 30000000 23000000 0000',
  ];
  expect(hex.join('')).toBe(expected.join('').replaceAll(' ', ''));
});

it('writes an empty archive as its end record alone', async () => {
  const archive = await bytesOf([]);
  expect(archive).toHaveLength(22);
  expect(unzipSync(archive)).toEqual({});
});
