/*
 * Runs the division hook in a browser against localStorage, from opening the panel to applying its
 * lots, and checks the stored layer, the state on the map and the line told to the user. Both
 * tests start from a panel that is already open.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { loadSubdivisionLayer } from './divisionStore';
import { useDivision } from './useDivision';

// The hook loads its state from storage, so lots left by one test would otherwise show up in the
// next.
afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

const area = [
  { lat: -15, lon: -50 },
  { lat: -15, lon: -49.99 },
  { lat: -15.01, lon: -49.99 },
  { lat: -15.01, lon: -50 },
];

async function openPanel() {
  const say = vi.fn();
  const { result, act } = await renderHook(() => useDivision(area, say, () => 'farm'));
  await act(() => result.current.start());
  return { say, result, act };
}

test('applied lots are kept, and so is what is changed in one of them', async () => {
  const { say, result, act } = await openPanel();
  await act(() => result.current.panel!.apply());
  const { parcels: lots, projectId } = loadSubdivisionLayer()!;
  expect(projectId).toBe('farm');
  expect(lots.length).toBeGreaterThan(1);
  expect(say).toHaveBeenLastCalledWith(expect.stringContaining(`✓ ${lots.length} lotes aplicados`));
  expect(result.current.panel).toBeUndefined();

  await act(() => result.current.applied!.editLot(1, { remanescente: true }));
  // Comparing the whole list also proves that the other lots stayed as they were.
  expect(loadSubdivisionLayer()!.parcels).toEqual(lots.with(1, { ...lots[1]!, remanescente: true }));
});

test('lots that the device has no room for stand on the map, and the user is told', async () => {
  const { say, result, act } = await openPanel();
  // Refuses writes only from here on, after the panel has opened.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await act(() => result.current.panel!.apply());
  // The hook puts the layer in its state before saving it, so a refused write leaves the lots
  // applied.
  expect(result.current.applied?.layer.parcels.length).toBeGreaterThan(1);
  expect(say).toHaveBeenLastCalledWith(expect.stringContaining('não foram guardados'), true);
});
