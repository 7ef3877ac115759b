/*
 * Compresses a body in memory if its type, its length and the client's accepted encodings allow
 * it, and otherwise returns it unchanged.
 */
import type { IncomingHttpHeaders } from 'node:http';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

const compressible = /^(?:text\/|image\/svg|font\/|application\/(?:json|javascript|wasm|manifest))/;
const smallestBytes = 1024;

/**
 * The order is the preference: a client that sends `gzip, br` gets `br`.
 */
const encodings: Record<string, (bytes: Buffer) => Promise<Buffer>> = {
  br: (bytes) => promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } }),
  gzip: (bytes) => promisify(gzip)(bytes),
};

/** The body as the client wants it sent, with the headers that say so. What is compressed already stays as it is. */
export async function compress(
  wanted: IncomingHttpHeaders,
  mediaType: string,
  body: Buffer,
): Promise<{ headers: Record<string, string>; body: Buffer }> {
  // 1023 bytes stay as they are, 1024 are compressed.
  if (!compressible.test(mediaType) || body.length < smallestBytes) return { headers: {}, body };
  const accepted = String(wanted['accept-encoding'] ?? '');
  const [encoding, encode] =
    Object.entries(encodings).find(([name]) => new RegExp(`\\b${name}\\b`).test(accepted)) ?? [];
  // `vary` is needed here too, or a cache could give this plain copy to clients that accept
  // compression.
  if (!encoding || !encode) return { headers: { vary: 'accept-encoding' }, body };
  return {
    headers: { 'content-encoding': encoding, vary: 'accept-encoding' },
    body: await encode(body),
  };
}
