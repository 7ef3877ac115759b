/*
 * Checks which record names a user gets across sign-ins and restarts, with a fresh store for each
 * test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryStorage } from './memoryStorage.testkit';

/** A start of the program on this device. */
async function start() {
  // The module remembers the user in a variable; a fresh import loses it, while the stubbed
  // localStorage stays, as in a restart.
  vi.resetModules();
  return import('./userScope');
}

beforeEach(() => vi.stubGlobal('localStorage', new MemoryStorage()));

test('records without a user stay with whoever was signed in when records got owners', async () => {
  localStorage.setItem('velunor:user-scope:v1', 'ana');
  const { setUserScope, userKey } = await start();
  expect(userKey('farms')).toBe('farms');
  // No owners are noted yet, so signing out notes ana as the first; without that, bia would get
  // the plain name.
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
