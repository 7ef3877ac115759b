/*
 * Checks that `limitTime` passes on the reason of whichever signal ends first, and that
 * `waitAtMost` settles by the answer or by the clock. The first test runs on real time, because
 * the fake timers are installed only inside the group below it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { isTimeout, limitTime, waitAtMost } from './limitTime';

/**
 * Must be called before the signal ends: an abort that has already happened fires no event, and
 * the promise would stay open.
 */
const whenEnded = (signal: AbortSignal) =>
  new Promise((resolve) => signal.addEventListener('abort', () => resolve(signal.reason)));

test('a request ends by whichever comes first, the caller or the time, and says which', async () => {
  const caller = new AbortController();
  const cancelled = limitTime(60_000, caller.signal);
  expect(cancelled.aborted).toBe(false);
  caller.abort('left the screen');
  expect(cancelled.reason).toBe('left the screen');
  expect(limitTime(60_000, caller.signal).reason).toBe('left the screen');

  const late = limitTime(5, new AbortController().signal);
  expect(isTimeout(await whenEnded(late))).toBe(true);
});

describe('an answer that is waited for', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  const endless = new Promise<string>(() => {});
  const refuse = () => {
    throw new Error('late');
  };

  test('counts in time, and leaves no timer behind', async () => {
    expect(await waitAtMost(10, Promise.resolve('here'), refuse)).toBe('here');
    await expect(waitAtMost(10, Promise.reject(new Error('failed')), refuse)).rejects.toThrow('failed');
    expect(vi.getTimerCount()).toBe(0);
  });

  test('is replaced or refused when it is late', async () => {
    // `allSettled` takes up the refusal before the clock moves, so that it never counts as an
    // unhandled rejection.
    const answers = Promise.allSettled([
      waitAtMost(10, endless, () => null),
      waitAtMost(10, endless, refuse),
    ]);
    await vi.advanceTimersByTimeAsync(10);
    expect(await answers).toMatchObject([{ value: null }, { reason: new Error('late') }]);
  });
});
