import { expect, it, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { LatLon } from '../core/records';
import type { Surface } from '../surface/surface';
import { useCadMode } from './useCadMode';
import type { DrawnArea } from './useDrawnArea';

/**
 * A triangle with legs of 0.001 degrees: for -2 the third corner lies at -1.999.
 */
const ringAt = (lat: number): LatLon[] => [
  { lat, lon: -48 },
  { lat, lon: -47.999 },
  { lat: lat + 0.001, lon: -48 },
];

it('asks before an outline of the editor takes the place of what was drawn on the map, but not of its own', async () => {
  const surface = {
    latest: () => ({ lat: -2, lon: -48, zoom: 14, width: 390, height: 844 }),
  } as unknown as Surface;
  // Only notes the work it is given, so that work runs when the test calls it by hand.
  const makeRoom = vi.fn<(work: () => void) => void>();
  const area = {
    vertices: ringAt(-2),
    makeRoom,
    replace: (vertices: LatLon[]) => {
      area.vertices = vertices;
    },
  };
  const { result, rerender, act } = await renderHook(() =>
    useCadMode(surface, area as unknown as DrawnArea, { keep: vi.fn(), begin: vi.fn() }),
  );
  const [first, second] = [ringAt(-2.001), ringAt(-2.002)];
  await act(() => result.current.leave(first));
  // `toBe` compares identity, so an equal copy of the ring wouldn't pass for it.
  expect(area.vertices).not.toBe(first);
  makeRoom.mock.calls[0]![0]();
  expect(area.vertices).toBe(first);
  await rerender();
  await act(() => result.current.leave(second));
  expect(area.vertices).toBe(second);
  expect(makeRoom).toHaveBeenCalledOnce();
});
