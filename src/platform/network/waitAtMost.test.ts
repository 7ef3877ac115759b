/*
 * Runs `waitAtMost` on fake timers against answers that are settled already and one that never
 * settles, so that only the advanced clock can end the late cases. The timer count shows that
 * success and failure both clear the timer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { waitAtMost } from './limitTime';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const endless = new Promise<string>(() => {});
const refuse = () => {
  throw new Error('late');
};

test('an answer in time counts, and leaves no timer behind', async () => {
  expect(await waitAtMost(10, Promise.resolve('here'), refuse)).toBe('here');
  await expect(waitAtMost(10, Promise.reject(new Error('failed')), refuse)).rejects.toThrow('failed');
  expect(vi.getTimerCount()).toBe(0);
});

test('a late answer is replaced or refused', async () => {
  const answers = Promise.allSettled([waitAtMost(10, endless, () => null), waitAtMost(10, endless, refuse)]);
  await vi.advanceTimersByTimeAsync(10);
  expect(await answers).toMatchObject([{ value: null }, { reason: new Error('late') }]);
});
