/*
 * Drives the hook with fake time and collects the signal of each run, to see when work starts and
 * when it is aborted.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { createSurface } from '../../surface/surface';
import { useWorkAfterRest } from './useWorkAfterRest';

afterEach(() => vi.useRealTimers());

test('work is done once for each rest of the map, and ended by the next and when the map is left', async () => {
  const surface = createSurface({ lat: 0, lon: 0, zoom: 10, width: 390, height: 844 }, { min: 4, max: 20 });
  const runs: AbortSignal[] = [];
  const { result, unmount } = await renderHook(() =>
    useWorkAfterRest(surface, 250, async (signal) => void runs.push(signal)),
  );
  vi.useFakeTimers();
  surface.show({ lat: 1, lon: 1 });
  vi.advanceTimersByTime(200);
  surface.show({ lat: 2, lon: 2 });
  // 400 ms in all, but only 200 since the second move, which restarted the wait of 250.
  vi.advanceTimersByTime(200);
  expect(runs).toHaveLength(0);
  vi.advanceTimersByTime(50);
  expect(runs).toHaveLength(1);

  // Scheduling alone aborts nothing: the first run is ended when the second begins.
  result.current();
  vi.advanceTimersByTime(250);
  expect(runs.map(({ aborted }) => aborted)).toEqual([true, false]);

  result.current();
  vi.useRealTimers();
  await unmount();
  expect(runs.map(({ aborted }) => aborted)).toEqual([true, true]);
});
