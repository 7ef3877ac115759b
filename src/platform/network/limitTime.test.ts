import { expect, test } from 'vitest';
import { isTimeout, limitTime } from './limitTime';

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
