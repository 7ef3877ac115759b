/*
 * Stores overlaid plans in an in-memory IndexedDB to check that a place is written only once its
 * picture is kept.
 */
import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import { writeLargeRecord } from '../../platform/store/largeRecords';
import { noteKept } from '../../platform/store/refusedWrites';
import { keepPlan, loadKeptPlan, movePlan } from './useImageOverlay';

vi.mock('../../platform/store/largeRecords', { spy: true });
vi.mock('../../platform/store/refusedWrites', { spy: true });

const plan = { src: 'data:,first', lat: -2, lon: -48, widthM: 100, rot: 0, opacity: 0.6, aspect: 1 };

test('a plan that is moved while its picture is still being stored comes back where it was put', async () => {
  // Both calls wait for the same picture write, then store their places in call order, so lat -3
  // lands last.
  await Promise.all([keepPlan(plan), movePlan({ ...plan, lat: -3 })]);
  expect(await loadKeptPlan()).toEqual({ ...plan, lat: -3 });
});

test('a plan whose picture found no room does not count as kept once it is moved', async () => {
  await keepPlan(plan);
  // Refuses only the next write, the second picture; both places are then skipped and the first
  // plan stays whole.
  vi.mocked(writeLargeRecord).mockResolvedValueOnce(false);
  const other = { ...plan, src: 'data:,second', lat: -4 };
  await keepPlan(other);
  await movePlan(other);
  expect(noteKept).toHaveBeenLastCalledWith('a planta sobreposta', false);
  expect(await loadKeptPlan()).toEqual(plan);
});
