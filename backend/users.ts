import { minPasswordLengths } from '../src/account/signIn/passwordLengths.ts';
import type { Database, DatabaseError, UserRow } from './database.ts';
import { Refusal } from './refusal.ts';

export async function findUser(database: Database, email: string) {
  const { rows } = await database.query<UserRow>('select * from auth.users where email = $1', [email]);
  return rows[0];
}

/** Writes a user's row; the database refuses profiles that are as long as a book. */
export async function writeUser(database: Database, sql: string, values: unknown[]) {
  try {
    return (await database.query<UserRow>(sql, values)).rows[0];
  } catch (error) {
    const { code, message } = error as DatabaseError;
    if (code === '22001') throw new Refusal(400, 'validation_failed', message);
    throw error;
  }
}

export function normalizeEmail(email: unknown): string {
  return String(email ?? '')
    .trim()
    .toLowerCase();
}

const longestEmail = 254;

export function requireEmail(email: unknown): string {
  const address = normalizeEmail(email);
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address) || address.length > longestEmail) {
    throw new Refusal(400, 'email_address_invalid', 'Unable to validate email address: invalid format');
  }
  return address;
}

export function requirePassword(password: unknown): string {
  if (typeof password !== 'string' || password.length < minPasswordLengths.signUp) {
    throw new Refusal(
      422,
      'weak_password',
      `Password should be at least ${minPasswordLengths.signUp} characters.`,
    );
  }
  return password;
}

/** A user as the backend client knows one. */
export function describeUser(user: Partial<UserRow>) {
  return {
    id: user.id,
    aud: 'authenticated',
    role: 'authenticated',
    email: user.email,
    email_confirmed_at: user.email_confirmed_at,
    last_sign_in_at: user.last_sign_in_at,
    app_metadata: { provider: 'email', providers: ['email'] },
    user_metadata: user.raw_user_meta_data,
    identities: [],
    created_at: user.created_at,
    updated_at: user.updated_at,
  };
}
