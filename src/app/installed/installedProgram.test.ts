/*
 * Drives registerWorker with a fake container and fake workers, whose state the tests change by
 * hand, to tell failures that are retried from those that are passed on.
 */
import { expect, test, vi } from 'vitest';
import { registerWorker } from './installedProgram';

const makeWorker = (state: string) => Object.assign(new EventTarget(), { state });

test('a first installation that lost its line is tried again until it succeeds', async () => {
  vi.useFakeTimers();
  const [lost, whole] = [makeWorker('installing'), makeWorker('installing')];
  const register = vi
    .fn()
    .mockResolvedValueOnce({ active: null, installing: lost })
    .mockRejectedValueOnce(new TypeError('An unknown error occurred when fetching the script.'))
    .mockResolvedValueOnce({ active: null, installing: whole });
  const registered = registerWorker({ register } as unknown as ServiceWorkerContainer);
  for (const [worker, state] of [[lost, 'redundant'] as const, [whole, 'installed'] as const]) {
    // Longer than two waits of 20 seconds. After 'redundant' the second try comes at 20 s and
    // fails with the TypeError, the third at 40 s, so the second round finds the last worker
    // already being watched.
    await vi.advanceTimersByTimeAsync(60_000);
    worker.state = state;
    worker.dispatchEvent(new Event('statechange'));
  }
  expect(await registered).toEqual({ active: null, installing: whole });
  expect(register).toHaveBeenCalledTimes(3);
  vi.useRealTimers();
});

test('a browser that refuses is not asked again', async () => {
  // Rejects every call: a DOMException is no TypeError, so the first one must end the loop.
  const register = vi.fn().mockRejectedValue(new DOMException('denied', 'SecurityError'));
  const container = { register } as unknown as ServiceWorkerContainer;
  await expect(registerWorker(container)).rejects.toThrow('denied');
  expect(register).toHaveBeenCalledTimes(1);
});
