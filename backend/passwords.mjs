import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const derive =
  /** @type {(password: string, salt: Buffer, length: number, options: object) => Promise<Buffer>} */ (
    promisify(scrypt)
  );
const cost = 32_768;
const hashLength = 32;

/**
 * @param {string} password
 * @param {Buffer} salt
 * @param {number} N
 */
function hash(password, salt, N) {
  return derive(password.normalize('NFC'), salt, hashLength, { N, maxmem: 256 * N * 8 });
}

/** @param {string} password */
export async function hashPassword(password) {
  const salt = randomBytes(16);
  return ['scrypt', cost, salt.toString('hex'), (await hash(password, salt, cost)).toString('hex')].join('$');
}

/**
 * Takes as long without a stored hash, so that the time does not tell which accounts exist.
 * @param {string} password
 * @param {string | null | undefined} stored
 */
export async function isPasswordRight(password, stored) {
  const [, storedCost, salt, expected] = (stored ?? `scrypt$${cost}$00$${'00'.repeat(hashLength)}`).split(
    '$',
  );
  const given = await hash(password, Buffer.from(salt, 'hex'), Number(storedCost));
  return timingSafeEqual(given, Buffer.from(expected, 'hex')) && !!stored;
}
