/*
 * Checks that a save made while IndexedDB refuses to answer cannot replace a large stored review.
 * Two program starts share one fake storage: the first fills it, the second fails to read and
 * write, then saves again once the refusal ends.
 */
import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import { MemoryStorage } from '../../../platform/store/memoryStorage.testkit';
import { squareRing, testVector } from '../survey.testkit';

/** The program as a new page begins it. */
async function openProgram() {
  // Fresh modules forget what the first start held in memory, while the stubbed storage stays.
  vi.resetModules();
  const [store, { changeSurvey }, { emptyTemporalSurvey }] = await Promise.all([
    import('./surveyStore'),
    import('../record/surveyChanges'),
    import('../record/emptySurvey'),
  ]);
  const write = (vectors: ReturnType<typeof testVector>[]) =>
    store.saveTemporalSurvey('t2_a', changeSurvey(emptyTemporalSurvey(), { vectors }));
  return { write, read: () => store.loadTemporalSurvey('t2_a') };
}

test('a large review that the device does not hand over for a while is not written over', async () => {
  vi.stubGlobal('localStorage', new MemoryStorage());
  const first = await openProgram();
  const clearing = (i: number) => testVector({ id: `v${i}`, rings: [squareRing(-48 - i / 1000, -2, 0.001)] });
  await first.write(Array.from({ length: 9000 }, (_, i) => clearing(i)));

  const second = await openProgram();
  const refusal = vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(() => {
    throw new DOMException('', 'UnknownError');
  });
  expect(await second.read()).toBeNull();
  expect(await second.write([clearing(9000)])).toMatchObject({ ok: false, reason: 'storage-unavailable' });
  refusal.mockRestore();
  // This write knows a single polygon, so 9001 shows that the 9000 stored ones were joined with
  // it.
  await second.write([clearing(9000)]);
  expect((await second.read())!.vectors).toHaveLength(9001);
});
