/*
 * Times loadUntilSilence with a mocked fetch and a fake clock, to pin down when a line counts as
 * silent and when it keeps its time. begin() starts work with set arrivals, the test moves the
 * clock, and the result tells whether the work finished or was aborted.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isLineSilent, loadUntilSilence } from './lineSilence';

const fetchMock = vi.fn<(address: string) => Promise<Response>>();
/**
 * Rejects at once, under the name that isTimeout looks for, so silence is found at 8 s and not at
 * 15 s.
 */
const silence = () => Promise.reject(new DOMException('late', 'TimeoutError'));
const refusal = async () => new Response(null, { status: 403 });

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', fetchMock.mockReset());
});

afterEach(() => {
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Work that ends only when it is told to, or when it has what it waits for. */
function begin(waitMs = Number.POSITIVE_INFINITY, arrivalsMs: number[] = []) {
  return loadUntilSilence(['https://tiles.example', 'https://maps.example'], (signal, noteArrival) => {
    for (const ms of arrivalsMs) setTimeout(noteArrival, ms);
    return new Promise<string>((resolve) => {
      signal.addEventListener('abort', () => resolve('given up'));
      if (waitMs < Number.POSITIVE_INFINITY) setTimeout(() => resolve('there'), waitMs);
    });
  });
}

test('a line without any answer is given up, and a moment later nothing waits for it', async () => {
  fetchMock.mockImplementation(silence);
  const picture = begin(45_000);
  await vi.advanceTimersByTimeAsync(9_000);
  expect(await picture).toBe('given up');
  expect(isLineSilent()).toBe(true);
  // Silence was found at 8 s, so by 30 s the 20 s for which it is remembered have passed.
  await vi.advanceTimersByTimeAsync(21_000);
  expect(isLineSilent()).toBe(false);
});

test.each([
  [
    'one server answers, if only to refuse',
    () => fetchMock.mockImplementation(silence).mockImplementationOnce(refusal),
    [],
  ],
  [
    'something comes now and then',
    () => fetchMock.mockImplementation(silence),
    [5_000, 12_000, 19_000, 26_000, 33_000],
  ],
])('a slow line keeps its time as long as %s', async (_, answer, arrivalsMs) => {
  answer();
  // One refusal carries the work to 15 s, as the next check is due at 16 s. The arrivals are at
  // most 7 s apart and restart the 8 s timer before it asks; after the last, at 33 s, it is due at
  // 41 s, when the work is done.
  const picture = begin(arrivalsMs.length > 0 ? 40_000 : 15_000, arrivalsMs);
  await vi.advanceTimersByTimeAsync(40_000);
  expect(await picture).toBe('there');
  expect(isLineSilent()).toBe(false);
});
