/*
 * Checks with fake timers how long a notice of success stays.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useMapNotices } from './useMapNotices';

test('a word of success goes after four seconds, and a whole paragraph once it can be read', async () => {
  const { result, act } = await renderHook(useMapNotices);
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const isShownAfter = async (text: string, ms: number) => {
    await act(() => result.current.tell('done', text));
    await act(() => void vi.advanceTimersByTime(ms));
    return result.current.shown.done !== undefined;
  };
  expect(await isShownAfter('Salvo', 3900)).toBe(true);
  // Telling again restarts the time, so the 3900 ms before don't count.
  expect(await isShownAfter('Salvo', 4100)).toBe(false);
  // 300 characters at 50 ms each give 15 seconds, more than the usual four.
  expect(await isShownAfter('Seis polígonos entraram. '.repeat(12), 12_000)).toBe(true);
});
