/*
 * Runs loading, saving and joining of surveys against a storage held in memory, and checks both
 * the results and the raw entries left under the store key. A second window is imitated in two
 * ways: by a survey with a change count of its own, or by an entry written straight into the
 * storage. The joining cases rely on order: a survey must first be saved through the module, which
 * then remembers it as the common ground for later changes.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryStorage } from '../../../platform/store/memoryStorage.testkit';
import { setUserScope } from '../../../platform/store/userScope';
import { emptyTemporalSurvey } from '../record/emptySurvey';
import { changeSurvey } from '../record/surveyChanges';
import { temporalSurveyKey } from '../record/surveyKey';
import type { TemporalSurvey } from '../record/surveyModel';
import { squareRing, testVector } from '../survey.testkit';
import { loadTemporalSurvey, saveTemporalSurvey, takeStoredChanges } from './surveyStore';

const storeKey = 'velunor:temporal-survey:v1';
const readStore = () => JSON.parse(localStorage.getItem(storeKey)!) as Record<string, { savedAt: string }>;
const writeStore = (store: unknown) => localStorage.setItem(storeKey, JSON.stringify(store));
const filled = (): TemporalSurvey => ({ ...emptyTemporalSurvey(), vectors: [testVector()] });
const old = { vectors: [testVector()], imagerySource: '', updatedAt: '2020', reviewedYears: [1900, 2012] };

// Storage and user start afresh for each test, but the module's `lastSeen` map lives on. A test
// that depends on the common survey must therefore save or load it first.
beforeEach(() => {
  vi.stubGlobal('localStorage', new MemoryStorage());
  setUserScope(null);
});

test('each user finds their own surveys', async () => {
  setUserScope('42');
  expect(await saveTemporalSurvey('t2_a', filled())).toMatchObject({
    ok: true,
    persisted: true,
    reason: 'saved',
  });
  expect(Object.keys(readStore())).toEqual(['user:42:t2_a']);
  expect((await loadTemporalSurvey('t2_a'))!.vectors).toHaveLength(1);
  setUserScope(null);
  expect(await loadTemporalSurvey('t2_a')).toBeNull();
});

test('finds what older versions stored, under the bare and under the former key', async () => {
  const geometry = { type: 'Polygon' as const, coordinates: [squareRing(-48, -2, 0.01)] };
  const key = temporalSurveyKey(geometry)!;
  writeStore({ t2_bare: { survey: old, savedAt: '2020' } });
  expect((await loadTemporalSurvey('t2_bare'))!.reviewedYears).toEqual([2012]);
  // Loading has copied the entry to the scoped key, with `local` standing in for the user when
  // none is set, and has left the bare one in place.
  expect(Object.keys(readStore())).toEqual(['t2_bare', 'user:local:t2_bare']);
  writeStore({ tkey: { survey: old, savedAt: '2020' } });
  // The entry under `tkey` is found only when that former key is passed as well.
  expect(await loadTemporalSurvey(key)).toBeNull();
  expect((await loadTemporalSurvey(key, 'tkey'))!.vectors).toHaveLength(1);
});

test('an empty survey takes no other’s place', async () => {
  await saveTemporalSurvey('t2_a', filled());
  expect(await saveTemporalSurvey('t2_a', emptyTemporalSurvey())).toMatchObject({
    ok: true,
    persisted: false,
  });
  expect((await loadTemporalSurvey('t2_a'))!.vectors).toHaveLength(1);
});

test.each(['user:local:t2_a', 't2_a'])('an empty survey takes the empty one under %s away', async (name) => {
  writeStore({ [name]: { survey: emptyTemporalSurvey(), savedAt: '1' } });
  // Nothing is saved, yet `persisted` is true because one empty entry was deleted, whether it lay
  // under the scoped or the bare key.
  expect(await saveTemporalSurvey('t2_a', emptyTemporalSurvey())).toMatchObject({
    persisted: true,
    prunedEmpty: 1,
  });
  expect(readStore()).toEqual({});
});

test('two windows that change one review at the same moment keep both words', async () => {
  const common = changeSurvey(filled(), {});
  await saveTemporalSurvey('t2_a', common);
  const one = changeSurvey(common, { vectors: [...common.vectors, testVector({ id: 'one', year: 2011 })] });
  // Built from `common`, not from `one`, and given a count under `other`, as a window would do
  // that hasn't seen the first change. The join must end with three vectors: the common one and
  // one from each window.
  const other = {
    ...changeSurvey(common, { vectors: [...common.vectors, testVector({ id: 'other', year: 2012 })] }),
    changes: { ...common.changes, other: 1 },
  };
  await saveTemporalSurvey('t2_a', one);
  const { survey } = await saveTemporalSurvey('t2_a', other);
  const ids = survey!.vectors.map(({ id }) => id);
  expect([ids.includes('one'), ids.includes('other'), ids.length]).toEqual([true, true, 3]);
  expect(await loadTemporalSurvey('t2_a')).toEqual(survey);
});

const nameIt = (survey: TemporalSurvey, fields: Partial<TemporalSurvey['campaign']>) =>
  changeSurvey(survey, { campaign: { ...survey.campaign, ...fields } });

/** A stored survey, to which another window has given a name since. */
async function storeNamedElsewhere() {
  const common = changeSurvey(filled(), {});
  await saveTemporalSurvey('t2_a', common);
  const elsewhere = { ...nameIt(common, { name: 'Série A' }), changes: { ...common.changes, other: 1 } };
  // Written past `saveTemporalSurvey`, so `lastSeen` still holds `common`, as in a window that
  // hasn't yet read the new name.
  writeStore({ 'user:local:t2_a': { survey: elsewhere, savedAt: '2031' } });
  return common;
}

test('what is typed while another window’s words are read leaves them there', async () => {
  const common = await storeNamedElsewhere();
  let own = common;
  // `takeStoredChanges` fetches the open survey before its first wait, and the next line replaces
  // it before the reading ends. The two then differ, so it returns undefined and leaves `lastSeen`
  // at `common`. The save below can thus still tell which side changed the name and which the
  // method.
  const taking = takeStoredChanges('t2_a', () => own);
  own = nameIt(common, { method: 'Visual' });
  expect(await taking).toBeUndefined();
  const { survey } = await saveTemporalSurvey('t2_a', own);
  expect(survey!.campaign).toMatchObject({ name: 'Série A', method: 'Visual' });
});

test('what the device had no room for stays beside another window’s words', async () => {
  // Never saved, so the typed method exists only in this object, and the join has to take the name
  // from the store without losing it.
  const unsaved = nameIt(await storeNamedElsewhere(), { method: 'Visual' });
  const joined = await takeStoredChanges('t2_a', () => unsaved);
  expect(joined!.campaign).toMatchObject({ name: 'Série A', method: 'Visual' });
});

test.each([
  ['damaged', { vectors: [{ id: 7 }] }],
  ['of a later version', { schemaVersion: 3 }],
])('puts a survey aside that is %s before it writes another', async (_, fields) => {
  const strange = { survey: { ...filled(), ...fields }, savedAt: '2031' };
  writeStore({ 'user:local:t2_a': strange });
  expect(await loadTemporalSurvey('t2_a')).toBeNull();
  await saveTemporalSurvey('t2_a', filled());
  // The second save finds a sound entry, so the strange one must have been put aside exactly once
  // and unaltered.
  await saveTemporalSurvey('t2_a', filled());
  const { 'user:local:t2_a': written, ...others } = readStore();
  expect(written).toBeDefined();
  expect(Object.values(others)).toEqual([strange]);
});

test('writes nothing over a damaged store, nor what can’t be read again', async () => {
  // Readable JSON, but a list instead of a record of entries. The save must fail and leave the
  // text as it was.
  localStorage.setItem(storeKey, '[1]');
  expect(await saveTemporalSurvey('t2_a', filled())).toMatchObject({ ok: false, reason: 'store-corrupt' });
  expect(localStorage.getItem(storeKey)).toBe('[1]');
  const broken = { ...filled(), vectors: [testVector({ year: 1900 })] };
  expect((await saveTemporalSurvey('t2_a', broken)).reason).toBe('invalid-data');
});

test('says when the device is full, and keeps what was stored', async () => {
  await saveTemporalSurvey('t2_a', filled());
  const before = localStorage.getItem(storeKey);
  const notes = 'x'.repeat(6_000_000);
  // Six million characters exceed the length for small records, so `writeSurvey` goes straight to
  // the large store. That one doesn't take the survey here either, and the small entry saved
  // before must survive.
  const result = await saveTemporalSurvey('t2_a', { ...filled(), imagerySource: notes });
  expect(result).toMatchObject({
    ok: false,
    reason: 'quota-exceeded',
    message: expect.stringMatching(/^O armazenamento deste aparelho está cheio/),
  });
  expect(localStorage.getItem(storeKey)).toBe(before);
});

test('of many surveys only empty ones go, the oldest first', async () => {
  const entry = (survey: TemporalSurvey, savedAt: string) => ({ survey, savedAt });
  const full = Array.from({ length: 22 }, (_, i) => [`f${i}`, entry(filled(), '0')]);
  const empty = ['3', '1', '2'].map((savedAt) => [`e${savedAt}`, entry(emptyTemporalSurvey(), savedAt)]);
  writeStore(Object.fromEntries([...full, ...empty]));
  // With the new survey there are 22 + 3 + 1 = 26 entries. Deleting the two oldest empty ones,
  // `e1` and `e2`, leaves 24, which is within the limit, so `e3` stays.
  expect(await saveTemporalSurvey('t2_a', filled())).toMatchObject({ prunedEmpty: 2, overSoftLimit: false });
  expect(Object.keys(readStore())).toContain('e3');
  // Now 24 entries with content and one more make 25. None is empty, so nothing may be deleted and
  // the result only reports that the limit is passed.
  writeStore(Object.fromEntries([...full, ['x', entry(filled(), '0')], ['y', entry(filled(), '0')]]));
  expect(await saveTemporalSurvey('t2_a', filled())).toMatchObject({ prunedEmpty: 0, overSoftLimit: true });
});
