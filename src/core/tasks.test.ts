/*
 * Checks `runWithConcurrency` with timed work, counting how many workers run at the same moment.
 */
import { expect, it } from 'vitest';
import { runWithConcurrency } from './tasks';

it('runs every item once, within the limit, and keeps the order', async () => {
  let running = 0;
  let most = 0;
  // Unequal delays let later items end first, so results gathered by completion would fail.
  const delays = [30, 1, 20, 1, 10, 1, 1];
  const results = await runWithConcurrency(delays, 3, async (delay, index) => {
    most = Math.max(most, ++running);
    await new Promise((resolve) => setTimeout(resolve, delay));
    running--;
    return index * 2;
  });
  expect(results).toEqual([0, 2, 4, 6, 8, 10, 12]);
  expect(most).toBe(3);
  expect(running).toBe(0);
});
