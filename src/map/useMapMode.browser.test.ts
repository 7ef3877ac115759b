/*
 * Checks that pickAreas turns drawing and panning into selecting, but leaves editing and
 * navigating alone, so that arriving areas don't interrupt either of them.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { type MapMode, useMapMode } from './useMapMode';

test.each<[MapMode, MapMode]>([
  ['draw', 'select-public'],
  ['pan', 'select-public'],
  ['edit', 'edit'],
  ['navigate', 'navigate'],
])('once areas have come onto the map, a tap while the mode was "%s" is one of "%s"', async (first, then) => {
  const { result, act } = await renderHook(() => useMapMode(first));
  await act(() => result.current.pickAreas());
  expect(result.current.current).toBe(then);
});
