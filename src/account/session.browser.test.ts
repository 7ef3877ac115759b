/*
 * Follows one session through its life in a real browser: opened from the address, reported to a
 * listener, kept through a network failure and ended. The steps of the first test build on each
 * other through `localStorage`, the address and the stubbed `fetch`, so their order matters.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { hasStoredAuthToken, onBackendLoaded } from '../platform/backend';
import { fetchCurrentUser, followAuthEvents, getAuthSession, signOutUser } from './accountOperations';

/**
 * The fields that a recovery link carries behind its `#`. All are strings, as they pass through
 * `URLSearchParams`.
 */
const session = {
  access_token: 'an-access-token',
  refresh_token: 'a-refresh-token',
  expires_in: '3600',
  token_type: 'bearer',
  type: 'recovery',
};

afterEach(() => vi.unstubAllGlobals());

test('the session of a followed link is opened, reported and ended without a network', async () => {
  localStorage.clear();
  const onLoaded = vi.fn();
  onBackendLoaded(onLoaded);
  const events: string[] = [];
  const stop = followAuthEvents(async (event) => {
    // A listener that calls the client must not wait for itself.
    const user = await fetchCurrentUser();
    // Records the user together with the event, which shows that the session can already be read,
    // or is already gone, when the listener asks.
    events.push(`${event} ${user?.id ?? 'nobody'}`);
  });

  expect(await getAuthSession()).toBeNull();
  expect(onLoaded, 'nobody is signed in: the client is not needed').not.toHaveBeenCalled();

  vi.stubGlobal('fetch', async () => Response.json({ id: 'user-1', email: 'ana@x.example' }));
  history.replaceState(null, '', `#${new URLSearchParams(session)}`);
  expect(await getAuthSession()).toMatchObject({ user: { id: 'user-1' } });
  expect(hasStoredAuthToken()).toBe(true);
  // Events may arrive after `getAuthSession` has answered, hence the waiting.
  await vi.waitFor(() => expect(events).toContain('PASSWORD_RECOVERY user-1'));

  // From here on each request fails, so the sign-out below has to work on the device alone.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  await expect(fetchCurrentUser(), 'a weak network signs nobody out').rejects.toThrow();
  await signOutUser();
  expect(hasStoredAuthToken()).toBe(false);
  await vi.waitFor(() => expect(events).toContain('SIGNED_OUT nobody'));
  stop();
});

test('a stored record without an access token is no session', () => {
  localStorage.setItem('sb-old-auth-token', '{"user":null}');
  // Holds a token, but its key lacks the `sb-` prefix and must not count.
  localStorage.setItem('other-auth-token', '{"access_token":"a"}');
  expect(hasStoredAuthToken()).toBe(false);
  localStorage.setItem('sb-old-auth-token', '{"access_token":"a"}');
  expect(hasStoredAuthToken()).toBe(true);
  localStorage.clear();
});
