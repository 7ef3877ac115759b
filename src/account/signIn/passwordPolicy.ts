/*
 * Decides whether a new password will do and how strong it is. validateNewPassword applies the
 * hard rules and passwordStrength counts points; refusePassword joins the two, and
 * isPasswordAcceptable is its yes or no.
 */
import { weakPasswordMessage } from '../authResult';
import { minPasswordLengths } from './passwordLengths';

export type PasswordLevel = 'weak' | 'medium' | 'strong';

export const bestPasswordScore = 5;

export interface PasswordStrength {
  /** From 0 to the best. */
  score: number;
  level: PasswordLevel;
  label: string;
}

const minLength = minPasswordLengths.change;
/** Each of these lengths that a password reaches makes it stronger. */
const strongerLengths = [minLength, 12, 16];

/**
 * Entries must be in lower case, because the lookup lowers the typed password first.
 */
const commonPasswords = new Set([
  '12345678',
  '123456789',
  '1234567890',
  'password',
  'senha123',
  'senha1234',
  'qwertyui',
  'qwerty123',
  '11111111',
  '00000000',
  'abcd1234',
  'admin123',
  'iloveyou',
  'aaaaaaaa',
  'semsenha',
  'velunor1',
  'velunor123',
]);

export function validateNewPassword(
  password: string | null | undefined,
): { ok: true } | { ok: false; message: string } {
  const text = password ?? '';
  if (text.length < minLength) {
    return { ok: false, message: `A senha precisa ter pelo menos ${minLength} caracteres.` };
  }
  // An empty text would also equal its own repetition, but the length check above has already
  // returned for it.
  if (text === text.charAt(0).repeat(text.length)) {
    return { ok: false, message: 'Evite repetir o mesmo caractere. Escolha uma senha mais forte.' };
  }
  if (commonPasswords.has(text.toLowerCase())) {
    return { ok: false, message: 'Essa senha é muito comum. Escolha uma senha mais forte.' };
  }
  return { ok: true };
}

export function passwordStrength(password: string | null | undefined): PasswordStrength {
  const text = password ?? '';
  // One point for each true entry: three lengths, mixed case, a digit, and anything outside A-Z,
  // a-z and 0-9. An accented letter counts as the last kind, so "abcdefgç" scores 2.
  const points = [
    ...strongerLengths.map((length) => text.length >= length),
    /[a-z]/.test(text) && /[A-Z]/.test(text),
    /[0-9]/.test(text),
    /[^A-Za-z0-9]/.test(text),
  ];
  // Six points are possible but the best score is 5, so the sum is capped. "abcdefgh" earns only
  // the first length: 1, weak. "Abcdefghijk1" earns two lengths, mixed case and a digit: 4,
  // strong.
  const score = Math.min(bestPasswordScore, points.filter(Boolean).length);
  if (score <= 1) return { score, level: 'weak', label: 'Fraca' };
  return score <= 3 ? { score, level: 'medium', label: 'Média' } : { score, level: 'strong', label: 'Forte' };
}

/** The sentence that says why the password won't do; null when it will. */
export function refusePassword(password: string): string | null {
  const policy = validateNewPassword(password);
  if (!policy.ok) return policy.message;
  return passwordStrength(password).level === 'weak' ? weakPasswordMessage : null;
}

export const isPasswordAcceptable = (password: string): boolean => refusePassword(password) === null;
