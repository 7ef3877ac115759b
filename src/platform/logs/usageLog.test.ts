/*
 * Checks how usage events are trimmed, kept in an in-memory store and sent, and when an opening is
 * counted. The navigator starts offline, so recorded events stay until a test stubs one that is
 * online. A stored token and a session from the backend are the two signs of a signed-in user, and
 * tests withdraw each in turn.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MemoryStorage } from '../store/memoryStorage.testkit';
import type { UsageEvent } from './usageLog';

const rpc = vi.fn();
const getSession = vi.fn();
const getBackend = vi.fn(async () => ({ rpc, auth: { getSession } }));
let hasToken = true;
// The factories run when restart() imports the log, after the constants above are set; hasToken is
// read at each call, so a test can change it midway.
vi.mock('../backend/backend', () => ({ hasBackend: () => true, getBackend }));
vi.mock('../backend/storedSession', () => ({ hasStoredAuthToken: () => hasToken }));

const queued = (): UsageEvent[] => JSON.parse(localStorage.getItem('velunor:tool-usage:v1') ?? '[]');

async function restart() {
  vi.resetModules();
  return import('./usageLog');
}

beforeEach(() => {
  hasToken = true;
  vi.stubGlobal('localStorage', new MemoryStorage());
  vi.stubGlobal('sessionStorage', new MemoryStorage());
  vi.stubGlobal('navigator', { userAgent: 'Mozilla/5.0 Teste', onLine: false });
  rpc.mockReset().mockResolvedValue({ error: null });
  getSession.mockReset().mockResolvedValue({ data: { session: {} } });
  getBackend.mockClear();
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

test('an event is cut to its limits, with clean metadata and one session id', async () => {
  const log = await restart();
  // An event without an area is not queued, so the cut one below comes first in the store.
  log.recordToolUsage('', 'tool');
  log.recordToolUsage('a'.repeat(70), 't'.repeat(90), 'u'.repeat(50), {
    label: 'l'.repeat(130),
    metadata: {
      'a b': 1,
      yes: true,
      list: [1],
      infinite: Number.POSITIVE_INFINITY,
      nothing: null,
      absent: undefined,
      text: 'x'.repeat(200),
      ...Object.fromEntries(Array.from({ length: 12 }, (_, index) => [`f${index}`, index])),
    },
  });
  log.recordToolUsage('cad', 'snap');
  const [cut, plain] = queued();
  expect([cut?.area, cut?.toolId, cut?.action, cut?.label].map((text) => text?.length)).toEqual([
    60, 80, 40, 120,
  ]);
  // Of nineteen keys fourteen remain: the list and the undefined value drop out, and f9 to f11 are
  // past the limit. JSON knows no infinity, so that value reads back as null.
  expect(cut?.metadata).toEqual({
    a_b: 1,
    yes: true,
    infinite: null,
    nothing: null,
    text: 'x'.repeat(160),
    ...Object.fromEntries(Array.from({ length: 9 }, (_, index) => [`f${index}`, index])),
  });
  expect(plain).toMatchObject({
    action: 'use',
    label: 'snap',
    metadata: {},
    platform: 'pwa - Mozilla/5.0 Teste',
  });
  expect(plain?.sessionId).toMatch(/^s_[0-9a-z]+_[0-9a-z]{8}$/);
  expect(plain?.sessionId).toBe(cut?.sessionId);
});

test('events wait for a signed-in user, and nothing is loaded to find out that there is none', async () => {
  const log = await restart();
  log.recordToolUsage('app', 'app_open', 'open');
  vi.stubGlobal('navigator', { userAgent: '', onLine: true });
  hasToken = false;
  await log.flushToolUsage();
  expect(getBackend).not.toHaveBeenCalled();

  hasToken = true;
  // Now the token is there but the backend knows no session, just this once. The event has to
  // stay, and the next flush, which gets the usual session, sends it.
  getSession.mockResolvedValueOnce({ data: { session: null } });
  await log.flushToolUsage();
  expect(rpc).not.toHaveBeenCalled();
  expect(queued()).toHaveLength(1);

  await log.flushToolUsage();
  expect(rpc).toHaveBeenCalledWith(
    'log_tool_usage_event',
    expect.objectContaining({ p_tool_id: 'app_open' }),
  );
  expect(queued()).toEqual([]);
});

test('a call without an answer is given up after ten seconds and its event kept', async () => {
  const log = await restart();
  log.recordToolUsage('cad', 'snap');
  vi.stubGlobal('navigator', { userAgent: '', onLine: true });
  vi.useFakeTimers();
  rpc.mockReturnValueOnce(new Promise(() => {}));
  // The flush is awaited only after the clock has moved, since its time limit runs on the fake
  // timers and awaiting it first would hang. The later flush shows that a call given up does not
  // block the next.
  const given = log.flushToolUsage();
  await vi.advanceTimersByTimeAsync(10_000);
  await given;
  expect(queued()).toHaveLength(1);
  await log.flushToolUsage();
  expect(queued()).toEqual([]);
});

const counter = 'https://contador.example/count?p=/';

test.each([
  ['the web application', counter, false, [counter]],
  ['the phone shell', counter, true, []],
  ['a build without a counter', '', false, []],
])('%s reports its opening as it should', async (_, address, isNative, expected) => {
  vi.stubEnv('VITE_PAGE_COUNTER_URL', address);
  vi.stubGlobal('Capacitor', { isNativePlatform: () => isNative });
  const request = vi.fn(async () => Promise.reject(new TypeError('Failed to fetch')));
  vi.stubGlobal('fetch', request);
  // The import comes after the stubs, so the module is evaluated with this case's address and
  // shell in place.
  const { countPageView } = await restart();
  countPageView();
  expect(request.mock.calls.map(([url]: unknown[]) => url)).toEqual(expected);
});
