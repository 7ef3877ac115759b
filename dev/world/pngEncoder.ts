/*
 * Packs raw pixels into a PNG held in memory: the signature, then the header, one compressed data
 * chunk and the end chunk, in the order the format demands.
 */
import { crc32, deflateSync } from 'node:zlib';

const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);

/** From pixels row by row, of three or four bytes each. */
export function encodePng(pixels: Uint8Array | Uint8ClampedArray, width: number, height: number) {
  // Bytes for one pixel, found from the length: 3 without alpha, 4 with it.
  const bytes = pixels.length / width / height;
  const rows = Buffer.alloc((width * bytes + 1) * height);
  for (let y = 0; y < height; y++) {
    // Each row starts one byte late; the zero left there by alloc is PNG's mark for an unfiltered
    // row.
    rows.set(pixels.subarray(y * width * bytes, (y + 1) * width * bytes), y * (width * bytes + 1) + 1);
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Eight bits a channel, then colour type 6 for RGBA or 2 for RGB.
  header.set([8, bytes === 4 ? 6 : 2], 8);
  const chunks: [string, Buffer][] = [
    ['IHDR', header],
    ['IDAT', deflateSync(rows, { level: 3 })],
    ['IEND', Buffer.alloc(0)],
  ];
  return Buffer.concat([signature, ...chunks.map(([name, content]) => writeChunk(name, content))]);
}

function writeChunk(name: string, content: Buffer) {
  const chunk = Buffer.alloc(content.length + 12);
  chunk.writeUInt32BE(content.length, 0);
  chunk.write(name, 4, 'latin1');
  chunk.set(content, 8);
  // The checksum covers name and content but not the length field.
  chunk.writeUInt32BE(crc32(chunk.subarray(4, content.length + 8)), content.length + 8);
  return chunk;
}
