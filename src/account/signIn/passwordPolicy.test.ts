/*
 * Runs every sample password through all four functions of the policy, so that score, verdict and
 * refusal sentence can't drift apart.
 */
import { expect, test } from 'vitest';
import {
  isPasswordAcceptable,
  passwordStrength,
  refusePassword,
  validateNewPassword,
} from './passwordPolicy';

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
  // Turns the short verdicts into a piece of the expected sentence; the other verdicts already are
  // such a piece.
  const sentence = verdict.replace('short', '8 carac').replace('weak', 'muito fraca');
  if (verdict === 'ok') expect(refusePassword(password)).toBeNull();
  else expect(refusePassword(password)).toContain(sentence);
  // A weak password passes validateNewPassword; refusePassword is what turns it down.
  expect(validateNewPassword(password).ok).toBe(verdict === 'ok' || verdict === 'weak');
});
