/*
 * Checks that a device whose storage refuses writes still reads the session it holds, and that
 * sessionStore keeps a new one in memory. Both lie under the same key, so reading must prefer the
 * newer and removal must clear both.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { settings } from '../settings';
import { getBackend, sessionStore } from './backend';
import { hasStoredAuthToken, removeStoredSession } from './storedSession';

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

test('a full device keeps its user signed in, and can sign one in', async () => {
  const key = `sb-${new URL(settings.backendUrl, location.href).hostname.split('.')[0]}-auth-token`;
  const session = {
    access_token: 'a-token',
    refresh_token: 'r',
    token_type: 'bearer',
    expires_in: 3600,
    expires_at: Date.now() / 1000 + 3600,
    user: { id: 'user-1' },
  };
  // Has to be stored before setItem begins to throw.
  localStorage.setItem(key, JSON.stringify(session));
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  const { data } = await (await getBackend()!).auth.getSession();
  expect(data.session?.user.id).toBe('user-1');

  sessionStore.setItem(key, JSON.stringify({ ...session, access_token: 'another-token' }));
  expect(removeStoredSession()).toBe('another-token');
  // If only the copy in memory were removed, the older text in localStorage would show through
  // again.
  expect(hasStoredAuthToken()).toBe(false);
});
