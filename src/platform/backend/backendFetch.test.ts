/*
 * Runs fetchFromBackend against stubbed fetches and checks what it changes on the way: the body
 * that is sent, the session that arrives, and how long a silent line is borne. Each test puts its
 * own fetch on the global object, and the clean-up after each brings back the real one and the
 * real clock.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fetchFromBackend } from './backendFetch';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('a session arrives without the server’s time, on an iPhone from before iOS 17 too', async () => {
  const headers = { 'x-supabase-api-version': '2024-01-01' };
  const answer = Response.json({ access_token: 'a', expires_in: 3600, expires_at: 1 }, { headers });
  vi.stubGlobal('fetch', async () => answer);
  // The answer above has to be built first: from here on Response.json throws, so the code under
  // test must get by with the constructor.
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
  const ask = vi.fn(async (_: unknown, init?: RequestInit) => new Response(init?.body));
  vi.stubGlobal('fetch', ask);
  const body = JSON.stringify({ name: 'a\0b', half: '\ud83c', path: 'C:\\u0000' });
  const stored = await (await fetchFromBackend('/backend/rest/v1/projects', { body })).json();
  expect(stored).toEqual({ name: 'a\ufffdb', half: '\ufffd', path: 'C:\\u0000' });
});

test('an answer without content arrives, though Chromium gives it a body', async () => {
  const answer = new Response(null, { status: 204 });
  // The constructor takes no body with status 204, so one is laid over the property; building a
  // new response from this one would throw.
  Object.defineProperty(answer, 'body', { value: new ReadableStream() });
  vi.stubGlobal('fetch', async () => answer);
  expect((await fetchFromBackend('/backend/auth/v1/logout', { method: 'POST' })).status).toBe(204);
});

// At 5 characters per ms, 600,000 add 120 s to the minute: 180 s. Two pieces 50 s apart each start
// the minute anew: 50 + 50 + 60 = 160 s. The slow answer takes 150 s, but is never silent for 60.
test.each([
  ['no answer', '', [], 60_000],
  ['no answer to a long record', 'x'.repeat(600_000), [], 180_000],
  ['an answer that stops', '', [50_000, 50_000], 160_000],
  ['a slow answer', '', [50_000, 50_000, 50_000, 0], undefined],
])('%s is waited for as long as it shows a sign of life', async (_, body, pausesMs, endsAfterMs) => {
  vi.useFakeTimers();
  const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  vi.stubGlobal('fetch', (_: unknown, { signal }: { signal: AbortSignal }) => {
    const ended = new Promise<never>((_, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason));
    });
    const pauses = [...pausesMs];
    const answer = new ReadableStream({
      async pull(controller) {
        const ms = pauses.shift();
        // Once the pauses are used up only the abort ends the wait; its reason breaks the stream
        // and reaches text() as the TimeoutError.
        await (ms === undefined ? ended : Promise.race([ended, pause(ms)]));
        if (ms === 0) controller.close();
        else controller.enqueue(new TextEncoder().encode('a'));
      },
    });
    return pausesMs.length > 0 ? Promise.resolve(new Response(answer)) : ended;
  });
  const begunMs = Date.now();
  const outcome = fetchFromBackend('/backend/rest/v1/rpc/list', { method: 'POST', body })
    .then((response) => response.text())
    .catch(({ name }: Error) => ({ name, afterMs: Date.now() - begunMs }));
  await vi.runAllTimersAsync();
  expect(await outcome).toEqual(endsAfterMs ? { name: 'TimeoutError', afterMs: endsAfterMs } : 'aaa');
});
