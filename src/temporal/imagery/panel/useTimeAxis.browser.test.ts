/*
 * Runs the hook in a real browser to check when the zoom level survives a new list of pictures.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { WaybackRelease } from '../releases/releases';
import { testRelease } from '../timeline.testkit';
import { useTimeAxis } from './useTimeAxis';

test('the enlarged scale stays when a picture is dated, and not for those of another place', async () => {
  const [older, newer] = [testRelease(18, '2017-08-01'), testRelease(22)];
  const { result, act, rerender } = await renderHook((pictures: WaybackRelease[] = [older, newer]) =>
    useTimeAxis(pictures, undefined),
  );
  await act(() => result.current.setTimeZoom(2));
  // The order changes, but the sorted release numbers don't, so the zoom stays. Below, 23 replaces
  // 22 and resets it.
  await rerender([testRelease(22, '2016-03-01'), older]);
  expect(result.current.axis.zoom).toBe(2);
  await rerender([older, testRelease(23)]);
  expect(result.current.axis.zoom).toBe(0);
});
