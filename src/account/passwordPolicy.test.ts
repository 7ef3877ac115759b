/*
 * Checks score and verdict of sample passwords together. A verdict is ok, weak, short or a piece
 * of the expected message.
 */
import { expect, test } from 'vitest';
import { isPasswordAcceptable, passwordStrength, validateNewPassword } from './passwordPolicy';

test.each([
  ['', 0, 'short'],
  ['Ab3!xyz', 3, 'short'],
  ['abcdefgh', 1, 'weak'],
  ['aaaaaaaaaaaa', 2, 'Evite repetir'],
  ['SENHA123', 2, 'muito comum'],
  ['Velunor123', 3, 'muito comum'],
  ['abcdefg7', 2, 'ok'],
  ['abcdefgç', 2, 'ok'],
  ['Abcdefghijk1', 4, 'ok'],
  ['Uma frase longa, 16+', 5, 'ok'],
])('%s scores %i and is %s', (password, score, verdict) => {
  expect(passwordStrength(password).score).toBe(score);
  expect(isPasswordAcceptable(password)).toBe(verdict === 'ok');
  const policy = validateNewPassword(password);
  // A weak password passes validateNewPassword although isPasswordAcceptable refuses it. The word
  // short is swapped for a piece of the message about 8 characters; other verdicts are looked for
  // as they stand.
  if (verdict === 'ok' || verdict === 'weak') expect(policy.ok).toBe(true);
  else
    expect(policy).toMatchObject({ message: expect.stringContaining(verdict.replace('short', '8 carac')) });
});
