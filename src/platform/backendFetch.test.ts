/*
 * Gives fetchFromBackend stubbed network answers and checks its two rewrites: a sign-in answer
 * loses `expires_at` but keeps its headers, and a JSON body has characters replaced before it is
 * sent.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fetchFromBackend } from './backendFetch';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('a session arrives without the server’s time, on an iPhone from before iOS 17 too', async () => {
  const headers = { 'x-supabase-api-version': '2024-01-01' };
  const answer = Response.json({ access_token: 'a', expires_in: 3600, expires_at: 1 }, { headers });
  vi.stubGlobal('fetch', async () => answer);
  // From here on only the Response constructor works, so the answer is made beforehand.
  vi.spyOn(Response, 'json').mockImplementation(() => {
    throw new TypeError('Response.json is not a function');
  });
  const response = await fetchFromBackend('/backend/auth/v1/token?grant_type=password');
  expect(await response.json()).toEqual({ access_token: 'a', expires_in: 3600 });
  expect(response.headers.get('x-supabase-api-version'), 'tells where an error’s code stands').toBe(
    '2024-01-01',
  );
});

test('a record never holds what the database refuses', async () => {
  // Sends the request's body back as the answer, so what is read below is what went out.
  const ask = vi.fn(async (_: unknown, init?: RequestInit) => new Response(init?.body));
  vi.stubGlobal('fetch', ask);
  // Only the first two values become escapes that are replaced; the third holds a real backslash,
  // which JSON doubles and the pattern steps over.
  const body = JSON.stringify({ name: 'a\0b', half: '\ud83c', path: 'C:\\u0000' });
  const stored = await (await fetchFromBackend('/backend/rest/v1/projects', { body })).json();
  expect(stored).toEqual({ name: 'a\ufffdb', half: '\ufffd', path: 'C:\\u0000' });
});
