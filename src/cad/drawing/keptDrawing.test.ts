/*
 * Checks that a drawing comes back equal whichever way it is kept: a small one through
 * loadKeptDrawing, a large one through loadLargeDrawing, which reads IndexedDB. Each test gets an
 * empty localStorage, but nothing here resets IndexedDB or the module's own state between tests,
 * so each begins by keeping the drawing it needs.
 */
import 'fake-indexeddb/auto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { CadEntity } from '../../core/drawing/drawing';
import { writeLargeRecord } from '../../platform/store/largeRecords';
import { MemoryStorage } from '../../platform/store/memoryStorage.testkit';
import { addEntity, createEmptyDrawing } from './cadModel';
import {
  isLargeDrawingKept,
  type KeptDrawing,
  keepDrawing,
  loadKeptDrawing,
  loadLargeDrawing,
} from './keptDrawing';

const lot = (id: string, lat = -15): CadEntity => ({
  id,
  type: 'polygon',
  layerId: 'perimetro',
  closed: true,
  vertices: [0, 1, 2, 3].map((i) => ({ lat: lat - i / 1e5, lon: -48, id: `${id}v${i}` })),
});

const keep = (entities: readonly CadEntity[]): KeptDrawing => ({
  drawing: { ...createEmptyDrawing(), entities },
  draft: [],
  center: { lat: -15, lon: -48 },
  zoom: 17,
});

describe('a drawing from a file', () => {
  // 1500 lots of four vertices are enough to count as large; the first test shows that three lots
  // are not.
  const lots = Array.from({ length: 1500 }, (_, i) => lot(`e${i}`));
  const imported = keep(lots);

  beforeEach(() => vi.stubGlobal('localStorage', new MemoryStorage()));

  it('is kept beside the small records, until it is small', async () => {
    await keepDrawing(imported);
    expect(loadKeptDrawing()).toBeUndefined();
    expect(isLargeDrawingKept()).toBe(true);
    expect(await loadLargeDrawing()).toEqual(imported);

    await keepDrawing(keep(lots.slice(0, 3)));
    expect(isLargeDrawingKept()).toBe(false);
    expect(loadKeptDrawing()?.drawing.entities).toHaveLength(3);
    expect(await loadLargeDrawing()).toBeUndefined();
  });

  it('takes every edit, writing only what changed', async () => {
    await keepDrawing(imported);
    // Starts from the loaded entities, so all but number 750 are the very objects that loading
    // gave.
    const { entities } = (await loadLargeDrawing())!.drawing;
    const put = vi.spyOn(IDBObjectStore.prototype, 'put');
    const moved = keep(entities.with(750, lot('e750', -16)));
    await keepDrawing(moved);
    expect(await loadLargeDrawing()).toEqual(moved);
    // Counts only writes whose key is an array of two; one changed lot in 1500 must cause just one
    // of them.
    expect(put.mock.calls.filter(([, key]) => Array.isArray(key) && key.length === 2)).toHaveLength(1);
    put.mockRestore();
    // The edits follow one another in the same store: the first leaves 1000 lots, the second
    // brings the 500 back and adds one at the end.
    for (const edited of [
      keep(lots.toSpliced(10, 500)),
      keep(addEntity(imported.drawing, lot('new')).entities),
    ]) {
      await keepDrawing(edited);
      expect(await loadLargeDrawing()).toEqual(edited);
    }
  });

  it('is never mixed with that of another window', async () => {
    await keepDrawing(imported);
    // The import after this gets a fresh copy of the module, with its own state but the same
    // storage, as a second window would.
    vi.resetModules();
    const other = await import('./keptDrawing');
    await other.keepDrawing(keep(lots.map(({ id }) => lot(id, -20))));
    await other.loadLargeDrawing();
    // Differs in one lot from what this copy last kept, while the store now holds the other's lots
    // at latitude -20. Writing that one lot alone would leave a mixture.
    const moved = keep(lots.with(0, lot('e0', -16)));
    await keepDrawing(moved);
    expect(await loadLargeDrawing()).toEqual(moved);
  });

  it('is read as earlier versions wrote it', async () => {
    await keepDrawing(imported);
    await keepDrawing(undefined);
    // Lays down the older form by hand: a marker in localStorage, and the whole drawing as a
    // single large record under the same key.
    localStorage.setItem('velunor:cad:drawing:v1:local', '"large"');
    await writeLargeRecord('velunor:cad:drawing:v1:local', imported);
    expect(await loadLargeDrawing()).toEqual(imported);
    // Keeping the drawing again on top of the older form must leave it just as readable.
    await keepDrawing(imported);
    expect(await loadLargeDrawing()).toEqual(imported);
  });
});
