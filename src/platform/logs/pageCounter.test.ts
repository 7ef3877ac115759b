/*
 * Checks that opening the program calls the counter just in the web application of a build that
 * names one.
 */
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

const counter = 'https://contador.example/count?p=/';

test.each([
  ['the web application', counter, false, [counter]],
  ['the phone shell', counter, true, []],
  ['a build without a counter', '', false, []],
])('%s reports its opening as it should', async (_, address, isNative, expected) => {
  vi.resetModules();
  vi.stubEnv('VITE_PAGE_COUNTER_URL', address);
  vi.stubGlobal('Capacitor', { isNativePlatform: () => isNative });
  // The request fails on purpose: a rejection that nobody handles would fail the run.
  const request = vi.fn(async () => Promise.reject(new TypeError('Failed to fetch')));
  vi.stubGlobal('fetch', request);
  const { countPageView } = await import('./usageLog');
  countPageView();
  expect(request.mock.calls.map(([url]: unknown[]) => url)).toEqual(expected);
});
