import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const derive: (password: string, salt: Buffer, length: number, options: ScryptOptions) => Promise<Buffer> =
  promisify(scrypt);
const cost = 32_768;
const hashLength = 32;

function hash(password: string, salt: Buffer, N: number) {
  return derive(password.normalize('NFC'), salt, hashLength, { N, maxmem: 256 * N * 8 });
}

export async function hashPassword(password: string) {
  const salt = randomBytes(16);
  return ['scrypt', cost, salt.toString('hex'), (await hash(password, salt, cost)).toString('hex')].join('$');
}

/** Takes as long without a stored hash, so that the time does not tell which accounts exist. */
export async function isPasswordRight(password: string, stored: string | null | undefined) {
  const [, storedCost, salt = '', expected = ''] = (
    stored ?? `scrypt$${cost}$00$${'00'.repeat(hashLength)}`
  ).split('$');
  const given = await hash(password, Buffer.from(salt, 'hex'), Number(storedCost));
  return timingSafeEqual(given, Buffer.from(expected, 'hex')) && !!stored;
}
