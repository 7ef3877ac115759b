/*
 * Runs the real backend client in a browser, with only fetch replaced, to check when a session
 * starts, survives and ends. What is stored in localStorage is the measure: hasStoredAuthToken
 * tells whether the user would still count as signed in. The tests share that storage, so they
 * clear it themselves.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { getBackend, onBackendLoaded } from '../platform/backend/backend';
import { hasStoredAuthToken } from '../platform/backend/storedSession';
import { openSessionLink } from './accountOperations';
import { fetchCurrentUser, followAuthEvents, getAuthSession, signOutUser } from './authSession';

/**
 * Serves as the fields of a link's hash in one test and as the backend's sign-in reply in another.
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
  // A session left in storage would make the first check for nobody signed in fail.
  localStorage.clear();
  const onLoaded = vi.fn();
  onBackendLoaded(onLoaded);
  const events: string[] = [];
  const stop = followAuthEvents(async (event) => {
    // A listener that calls the client must not wait for itself.
    const user = await fetchCurrentUser();
    events.push(`${event} ${user?.id ?? 'nobody'}`);
  });

  expect(await getAuthSession()).toBeNull();
  expect(onLoaded, 'nobody is signed in: the client is not needed').not.toHaveBeenCalled();

  vi.stubGlobal('fetch', async () => Response.json({ id: 'user-1', email: 'ana@x.example' }));
  // The hash must be in place before the client is first loaded, as it looks for a session in the
  // address when it starts. The check above makes sure that has not happened yet.
  history.replaceState(null, '', `#${new URLSearchParams(session)}`);
  expect(await getAuthSession()).toMatchObject({ user: { id: 'user-1' } });
  expect(hasStoredAuthToken()).toBe(true);
  // Events reach the list only after the listener's own request, so the test waits for them.
  await vi.waitFor(() => expect(events).toContain('PASSWORD_RECOVERY user-1'));

  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  // It must throw and not answer null, which would look the same as nobody being signed in.
  await expect(fetchCurrentUser(), 'a weak network signs nobody out').rejects.toThrow();
  // Signing out has to remove the stored token although the backend cannot be told.
  await signOutUser();
  expect(hasStoredAuthToken()).toBe(false);
  await vi.waitFor(() => expect(events).toContain('SIGNED_OUT nobody'));
  stop();
});

// The flag says whether the token stays. A busy backend and pages from something in between, even
// with status 200, prove nothing about the session; only the backend's own refusal of the refresh
// token ends it.
test.each([
  ['asked too often', () => Response.json({ code: 429, msg: 'rate limit' }, { status: 429 }), true],
  ['a proxy', () => new Response('<html>', { status: 403 }), true],
  ['a sign-in page of a hotel', () => new Response('<html>'), true],
  [
    'the session was ended',
    () => Response.json({ error_code: 'refresh_token_not_found', msg: 'Not Found' }, { status: 400 }),
    false,
  ],
])('only the backend ends a session that can’t be renewed: %s', async (name, answer, isKept) => {
  const { auth } = (await getBackend())!;
  const expired = { ...session, refresh_token: name, expires_in: -60, user: { id: 'user-1' } };
  vi.stubGlobal('fetch', async () => Response.json(expired));
  await auth.signInWithPassword({ email: 'ana@x.example', password: 'terra-boa-77' });
  expect(hasStoredAuthToken()).toBe(true);
  // The client tries again for half a minute.
  vi.useFakeTimers();
  vi.stubGlobal('fetch', async () => answer());
  // Not awaited yet: the pauses between tries run on the fake clock, so waiting here, before it is
  // moved on, would never end.
  const renewal = auth.refreshSession();
  await vi.advanceTimersByTimeAsync(60_000);
  await renewal;
  vi.useRealTimers();
  expect(hasStoredAuthToken()).toBe(isKept);
  localStorage.clear();
});

test.each([
  ['that is too old', async () => Response.json({ code: 403, msg: 'expired' }, { status: 403 }), true],
  ['without a network', () => Promise.reject(new TypeError('Failed to fetch')), undefined],
  ['while the backend fails', async () => Response.json({ msg: 'unexpected' }, { status: 500 }), undefined],
])('a link to another account %s', async (_, fetch, isLinkRefused) => {
  // The client reads the token's expiry before using it. An hour ahead makes it ask the backend
  // for the user instead of trying a renewal first.
  const claims = btoa(JSON.stringify({ sub: 'user-2', exp: Date.now() / 1000 + 3600 }));
  const link = { refreshToken: 'b', email: null, currentEmail: null, isRecovery: false };
  vi.stubGlobal('fetch', fetch);
  const result = await openSessionLink({ ...link, accessToken: `e30.${claims.replaceAll('=', '')}.AA` });
  // toMatchObject wants the key to exist even for undefined, so it is put there first and
  // overwritten when the result has one. Only the 403 blames the link; no network and a 500 do
  // not.
  expect({ isLinkRefused: undefined, ...result }).toMatchObject({ ok: false, isLinkRefused });
});

// Both the key's name and its content count: the first record has no token, and the second has one
// under a key without the expected beginning.
test('a stored record without an access token is no session', () => {
  localStorage.setItem('sb-old-auth-token', '{"user":null}');
  localStorage.setItem('other-auth-token', '{"access_token":"a"}');
  expect(hasStoredAuthToken()).toBe(false);
  localStorage.setItem('sb-old-auth-token', '{"access_token":"a"}');
  expect(hasStoredAuthToken()).toBe(true);
  localStorage.clear();
});
