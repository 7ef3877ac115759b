import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

const compressible = /^(?:text\/|image\/svg|font\/|application\/(?:json|javascript|wasm|manifest))/;
const smallestBytes = 1024;

const encodings = {
  br: (bytes) => promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } }),
  gzip: promisify(gzip),
};

/**
 * The body as the client wants it sent, with the headers that say so. What is compressed already stays as it is.
 * @param {import('node:http').IncomingHttpHeaders} wanted
 * @param {string} mediaType
 * @param {Buffer} body
 * @returns {Promise<{ headers: Record<string, string>, body: Buffer }>}
 */
export async function compress(wanted, mediaType, body) {
  if (!compressible.test(mediaType) || body.length < smallestBytes) return { headers: {}, body };
  const accepted = String(wanted['accept-encoding'] ?? '');
  const encoding = Object.keys(encodings).find((name) => new RegExp(`\\b${name}\\b`).test(accepted));
  if (!encoding) return { headers: { vary: 'accept-encoding' }, body };
  return {
    headers: { 'content-encoding': encoding, vary: 'accept-encoding' },
    body: await encodings[encoding](body),
  };
}
