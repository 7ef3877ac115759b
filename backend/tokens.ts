import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

export interface Claims {
  sub: string;
  role: 'authenticated';
  session_id: string;
  email: string;
  iat: number;
  exp: number;
}

const header = encode({ alg: 'HS256', typ: 'JWT' });

function encode(part: object) {
  return Buffer.from(JSON.stringify(part)).toString('base64url');
}

/** The key that access tokens are signed with, made at the first start. */
export function loadSecret(dataDir: string) {
  const file = join(dataDir, 'token-secret');
  try {
    return readFileSync(file);
  } catch {
    writeFileSync(file, randomBytes(48), { flag: 'wx', mode: 0o600 });
    return readFileSync(file);
  }
}

export function signToken(secret: Buffer, claims: Partial<Claims>) {
  const content = `${header}.${encode({ aud: 'authenticated', ...claims })}`;
  return `${content}.${createHmac('sha256', secret).update(content).digest('base64url')}`;
}

/** The claims of a token that this server signed and that is still valid. */
export function readToken(secret: Buffer, token: string): Claims | null {
  const [head, body, signature] = token.split('.');
  if (head !== header || !body || !signature) return null;
  const expected = createHmac('sha256', secret).update(`${head}.${body}`).digest();
  const given = Buffer.from(signature, 'base64url');
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return null;
  const claims = JSON.parse(Buffer.from(body, 'base64url').toString('utf8'));
  return claims.exp > Date.now() / 1000 ? claims : null;
}

export function makeRandomToken() {
  return randomBytes(32).toString('base64url');
}

/** What the database keeps of a token. */
export function hashToken(token: string) {
  return createHash('sha256').update(token).digest('hex');
}
