/*
 * Follows which name `userKey` gives a record as users come and go. Each `start` loads the module
 * anew over the same `localStorage`, so two starts act as two windows, or as one program before
 * and after a restart. What a window remembers is its own; the stored user and owners are shared.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryStorage } from './memoryStorage.testkit';

/** A start of the program on this device. */
async function start() {
  // Without this the import would return the loaded module, with its remembered user.
  vi.resetModules();
  return import('./userScope');
}

beforeEach(() => vi.stubGlobal('localStorage', new MemoryStorage()));

test('records without a user stay with whoever was signed in when records got owners', async () => {
  localStorage.setItem('velunor:user-scope:v1', 'ana');
  const { setUserScope, userKey } = await start();
  expect(userKey('farms')).toBe('farms');
  // Signing out notes 'ana' as first owner, since none was noted yet; 'bia' therefore gets a
  // suffix.
  setUserScope(null);
  expect(userKey('farms')).toBe('farms');
  setUserScope('bia');
  expect(userKey('farms')).toBe('farms:user=bia');

  const later = await start();
  expect(later.userKey('farms')).toBe('farms:user=bia');
  later.setUserScope('ana');
  expect(later.userKey('farms')).toBe('farms');
});

test('they are the first user’s where nobody was', async () => {
  const { setUserScope, userKey } = await start();
  expect(userKey('farms')).toBe('farms');
  setUserScope('bia');
  expect(userKey('farms')).toBe('farms');
  setUserScope('ana');
  expect(userKey('farms')).toBe('farms:user=ana');
});

test('another window that signs in moves none of this one’s records', async () => {
  localStorage.setItem('velunor:user-scope:v1', 'ana');
  const here = await start();
  here.setUserScope(null);
  const other = await start();
  expect(other.userKey('farms')).toBe('farms');

  other.setUserScope('bia');
  expect(other.userKey('farms')).toBe('farms:user=bia');
  expect(here.userKey('farms')).toBe('farms');
  // From the next start on it is like any window in which nobody signed in since.
  other.setUserScope(null);
  // No user is stored now, so the new start opens the records of the last owner, 'bia'.
  expect((await start()).userKey('farms')).toBe('farms:user=bia');

  here.setUserScope('bia');
  expect(here.userKey('farms')).toBe('farms:user=bia');
});

test('nor does it where nobody ever was signed in', async () => {
  const here = await start();
  // This first call fixes the window's user; made only after the sign-ins below, it would find
  // 'bia'.
  expect(here.userKey('farms')).toBe('farms');
  const other = await start();
  other.setUserScope('ana');
  other.setUserScope('bia');
  expect(here.userKey('farms')).toBe('farms');
});
