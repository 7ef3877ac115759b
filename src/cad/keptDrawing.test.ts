/*
 * Checks that a drawing moves between the small store and the large one as its size changes, with
 * both browser stores replaced in memory.
 */
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import { MemoryStorage } from '../platform/memoryStorage';
import { createEmptyDrawing } from './cadModel';
import { isLargeDrawingKept, keepDrawing, loadKeptDrawing, loadLargeDrawing } from './keptDrawing';

it('keeps a drawing from a file beside the small records', async () => {
  vi.stubGlobal('localStorage', new MemoryStorage());
  const center = { lat: -15, lon: -48 };
  const draft = Array.from({ length: 4000 }, (_, i) => ({ lat: -15 - i / 1e5, lon: -48, id: `v${i}` }));
  const kept = { drawing: createEmptyDrawing(), draft, center, zoom: 17 };
  keepDrawing(kept);
  // The small store holds only a mark now, which doesn't pass for a drawing.
  expect(loadKeptDrawing()).toBeUndefined();
  expect(isLargeDrawingKept()).toBe(true);
  expect(await loadLargeDrawing()).toEqual(kept);

  keepDrawing({ ...kept, draft: draft.slice(0, 3) });
  expect(isLargeDrawingKept()).toBe(false);
  expect(loadKeptDrawing()?.draft).toHaveLength(3);
  // keepDrawing doesn't wait for the large record to be removed, so the test polls.
  await vi.waitFor(async () => expect(await loadLargeDrawing()).toBeUndefined());
});
