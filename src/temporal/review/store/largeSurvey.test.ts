/*
 * Runs the survey store against an IndexedDB in memory and a `localStorage` that is new for each
 * test, to see that surveys survive growth, full devices and other windows. Polygons with very
 * long notes make a survey too large for the small record, so that it moves to a record of its
 * own. Most tests save one or more times, partly without waiting, then load the survey again and
 * count its polygons. The order of saves and awaits is what they are about: moving an `await`
 * changes the case that is tested.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { layReserve } from '../../../platform/store/largeMarks';
import { MemoryStorage } from '../../../platform/store/memoryStorage.testkit';
import { emptyTemporalSurvey } from '../record/emptySurvey';
import { chooseLaterSurvey } from '../record/joinSurveys';
import { changeSurvey } from '../record/surveyChanges';
import type { TemporalSurvey } from '../record/surveyModel';
import { squareRing, testVector } from '../survey.testkit';
import { canProjectCarry } from './storedSurvey';
import { goOnFrom, loadTemporalSurvey, saveTemporalSurvey, takeStoredChanges } from './surveyStore';

/**
 * Must equal `storeKey` in smallSurveys.ts. The note of a large survey has a longer key, so this
 * one reads only the record that the small surveys share.
 */
const storeKey = 'velunor:temporal-survey:v1';
/**
 * The notes set the size: 3 polygons are over 600,000 characters, 20 over 4,000,000. The ids
 * depend on the index alone, so `surveyOf(21)` has the polygons of `surveyOf(20)` and one more,
 * v20.
 */
const surveyOf = (count: number): TemporalSurvey => ({
  ...emptyTemporalSurvey(),
  vectors: Array.from({ length: count }, (_, index) =>
    testVector({ id: `v${index}`, rings: [squareRing(index, 0, 0.01)], notes: 'x'.repeat(200_000) }),
  ),
});
const countStored = async () => (await loadTemporalSurvey('t2_a'))?.vectors.length;

// Only `localStorage` starts anew. The large records and the store module's memory outlast a test,
// but without its note `loadLargeSurvey` doesn't look for a record.
beforeEach(() => vi.stubGlobal('localStorage', new MemoryStorage()));

test('a review of a whole region is kept, and leaves the projects their room', async () => {
  const large = surveyOf(20);
  await saveTemporalSurvey('t2_b', surveyOf(1));
  await saveTemporalSurvey('t2_a', surveyOf(3));
  expect(await saveTemporalSurvey('t2_a', large)).toMatchObject({ ok: true, persisted: true });
  // The one polygon of t2_b takes over 200,000 characters. The bound fails if the 600,000 of the
  // former, small t2_a were left behind.
  expect(localStorage.getItem(storeKey)!.length).toBeLessThan(300_000);
  expect(await countStored()).toBe(20);
  expect((await loadTemporalSurvey('t2_b'))!.vectors).toHaveLength(1);
  expect(canProjectCarry(large)).toBe(false);

  // What is left after a deletion stands among the small ones again.
  expect(await saveTemporalSurvey('t2_a', changeSurvey(large, { vectors: [testVector()] }))).toMatchObject({
    ok: true,
  });
  // An entry that can't be read is set aside under a name with 'unread'. None may arise when a
  // survey moves between the stores.
  expect(localStorage.getItem(storeKey)).not.toContain('unread');
  expect(await countStored()).toBe(1);
});

test('a smaller survey saved while a large one is being written is the later one', async () => {
  const large = surveyOf(20);
  // Not awaited, so that the next save begins while the large record is still being written. If
  // the slower write won, 20 polygons would come back.
  const writing = saveTemporalSurvey('t2_a', large);
  await saveTemporalSurvey('t2_a', changeSurvey(large, { vectors: [testVector()] }));
  await writing;
  expect(await countStored()).toBe(1);
});

test('a large survey stays until the smaller one in its place is written', async () => {
  const large = surveyOf(20);
  await saveTemporalSurvey('t2_a', large);
  // An error other than a full store is reported as 'write-failed'. The large record may only be
  // dropped once the smaller survey is written, so 20 polygons must still be there afterwards.
  const refusal = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'UnknownError');
  });
  const smaller = changeSurvey(large, { vectors: [testVector()] });
  expect(await saveTemporalSurvey('t2_a', smaller)).toMatchObject({ ok: false, reason: 'write-failed' });
  refusal.mockRestore();
  expect(await countStored()).toBe(20);
});

/** Another window, with a memory of its own, adds a polygon. */
async function addElsewhere(common: TemporalSurvey) {
  // The next import gives a fresh module with its own `knownNotes`, while `localStorage` and
  // IndexedDB stay shared, as between two windows.
  vi.resetModules();
  const otherWindow = await import('./surveyStore');
  // The changes are set by hand, so the added polygon counts as the work of `other` and not of
  // this window.
  await otherWindow.saveTemporalSurvey('t2_a', {
    ...changeSurvey(common, { vectors: surveyOf(21).vectors }),
    changes: { ...common.changes, other: 1 },
  });
}

test('polygons that another window adds stay, also when something is typed while they are read', async () => {
  const common = changeSurvey(surveyOf(20), {});
  await saveTemporalSurvey('t2_a', common);
  await addElsewhere(common);
  let own = common;
  // The survey is passed as a function, since `own` is replaced on the next line while the stored
  // one is still being read. The result must have both the typed source and the 21st polygon.
  const taking = takeStoredChanges('t2_a', () => own);
  own = changeSurvey(common, { imagerySource: 'Landsat' });
  await taking;
  await saveTemporalSurvey('t2_a', own);
  expect(await loadTemporalSurvey('t2_a')).toMatchObject({ imagerySource: 'Landsat' });
  expect(await countStored()).toBe(21);
});

test.each([1, 2])('they stay when %i changes are made while this window’s own are written', async (count) => {
  const common = changeSurvey(surveyOf(20), {});
  await saveTemporalSurvey('t2_a', common);
  await addElsewhere(common);
  const given = changeSurvey(common, { imagerySource: 'Landsat' });
  const saving = saveTemporalSurvey('t2_a', given);
  // `typed` goes on from `given` and has only 20 polygons, though the save's answer has 21.
  // `goOnFrom` names `given` as the survey this window went on from, and the last save must bring
  // in the 21st again.
  let typed = given;
  for (let i = 0; i < count; i++) typed = changeSurvey(typed, { imagerySource: 'Landsat 5/8' });
  expect((await saving).survey!.vectors).toHaveLength(21);
  goOnFrom('t2_a', given);
  await saveTemporalSurvey('t2_a', typed);
  expect(await loadTemporalSurvey('t2_a')).toMatchObject({ imagerySource: 'Landsat 5/8' });
  expect(await countStored()).toBe(21);
});

test('a survey that the projects leave no room for is kept all the same', async () => {
  // The two texts leave less than 42,880 of 5,242,880 characters, while two polygons need over
  // 400,000: the survey can only go to the large store.
  localStorage.setItem('projects', 'x'.repeat(5_000_000));
  localStorage.setItem('more', 'x'.repeat(200_000));
  expect(await saveTemporalSurvey('t2_a', surveyOf(2))).toMatchObject({ ok: true });
  expect(await countStored()).toBe(2);
});

test('a new survey is kept on a device that is full to the last character', async () => {
  layReserve();
  // The empty entry makes the key itself count among the used characters, so the filling below
  // ends exactly at the limit. `layReserve` has to run before that, while there is room.
  localStorage.setItem('more', '');
  const store = localStorage as unknown as MemoryStorage;
  localStorage.setItem('more', 'x'.repeat(5_242_880 - store.usedCharacters()));
  // Proves the device full: not even a key of one character with an empty value fits.
  expect(() => localStorage.setItem('b', '')).toThrow();
  expect(await saveTemporalSurvey('t2_a', surveyOf(1))).toMatchObject({ ok: true });
  expect(await saveTemporalSurvey('t2_a', surveyOf(2))).toMatchObject({ ok: true });
  expect(await countStored()).toBe(2);
});

test('what was added since the project could carry the survey outlasts a change on another device', () => {
  const travelled = surveyOf(3);
  const grown = changeSurvey(travelled, { vectors: surveyOf(12).vectors });
  // The other device has only v0 to v2, as they travelled with the project. That v3 to v11 are
  // missing there must not count as a deletion: its newer source is taken, and the 12 polygons
  // stay.
  const elsewhere = {
    ...changeSurvey(grown, { ...travelled, imagerySource: 'Landsat' }),
    changes: { tablet: 1 },
  };
  const chosen = chooseLaterSurvey(elsewhere, grown)!;
  expect(chosen.imagerySource).toBe('Landsat');
  expect(chosen.vectors).toHaveLength(12);
});
