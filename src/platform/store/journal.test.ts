/*
 * Plays out crashes and restarts of a device that keeps its records twice, in a small store held
 * in memory and in a journal in a fake database. A copy of the small store stands for what had
 * reached the disk, and later writes are then found in the journal alone. Starting the program on
 * that copy shows what comes back. Writes need a settle before the next start or copy, because the
 * journal commits after the call has returned.
 */
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryStorage } from './memoryStorage.testkit';

/** The small store as it stood on the disk: a copy that later writes don't reach. */
function copyStore(store: MemoryStorage, limit?: { characters: number }): MemoryStorage {
  // The limit isn't taken over from the original, so tests of a full device hand it in again.
  const copy = new MemoryStorage(limit);
  for (let index = 0; index < store.length; index += 1) {
    const key = store.key(index)!;
    copy.setItem(key, store.getItem(key)!);
  }
  return copy;
}

/**
 * Acts as a page load: the modules are evaluated anew and forget what they held in memory, while
 * the test's database stays. A module imported afterwards without another reset is the same
 * instance that the program uses.
 */
async function startProgram(store: MemoryStorage) {
  vi.stubGlobal('localStorage', store);
  vi.resetModules();
  const { restoreWrites } = await import('./restoreWrites');
  await restoreWrites();
  return import('./keyValueStore');
}

/** What was written is on the disk some milliseconds later. */
const settle = () => new Promise((resolve) => setTimeout(resolve, 30));

// Each test begins with an empty journal; the starts within one test share it, as restarts of one
// device do.
beforeEach(() => vi.stubGlobal('indexedDB', new IDBFactory()));

test('a start after a flat battery takes what the small store had not put on the disk', async () => {
  const store = new MemoryStorage();
  const program = await startProgram(store);
  program.writeText('velunor:project:a', 'old');
  program.writeText('velunor:project:gone', 'x');
  await settle();
  // The copy has "old" and the record that is removed below. The next three changes reach the
  // journal but not this copy, and the removal must come back as well as the texts.
  const onDisk = copyStore(store);
  program.writeText('velunor:project:a', 'new');
  program.writeText('velunor:project:b', 'first');
  program.removeKey('velunor:project:gone');
  await settle();

  const again = await startProgram(onDisk);
  const texts = ['a', 'b', 'gone'].map((name) => again.readText(`velunor:project:${name}`));
  expect(texts).toEqual(['new', 'first', null]);
});

test('after a flat battery whoever signed in last is signed in, and whoever signed out stays out', async () => {
  const key = 'sb-x-auth-token';
  const store = new MemoryStorage();
  const program = await startProgram(store);
  const signedOut = copyStore(store);
  program.writeText(key, 'ana');
  await settle();
  const signedIn = copyStore(store);
  // The copy from before the sign-in has no session, so "ana" can come only from the journal.
  expect((await startProgram(signedOut)).readText(key)).toBe('ana');

  // The check above made another copy the current store, so the live one is put back before the
  // next change.
  const next = await startProgram(store);
  next.removeKey(key);
  await settle();
  // Started on a copy of the copy, because signedIn itself must still hold "ana" for the last
  // check, where "rui" has to replace it.
  expect((await startProgram(copyStore(signedIn))).readText(key)).toBeNull();
  const last = await startProgram(store);
  last.writeText(key, 'rui');
  await settle();
  expect((await startProgram(signedIn)).readText(key)).toBe('rui');
});

test('a second flat battery takes nothing either, days after the first and right after a reload', async () => {
  const store = new MemoryStorage();
  // Taken before the first write and never started on directly, so it stays empty: both records
  // expected at the end must come from the journal.
  const onDisk = copyStore(store);
  const program = await startProgram(store);
  for (const name of ['a', 'b']) {
    program.writeText(`velunor:project:${name}`, 'new');
    // Settling after each write gives the two records separate transactions and rising stamps.
    await settle();
  }
  const days = 3 * 24 * 60 * 60 * 1000;
  // Only the date is faked; the real setTimeout must go on running for settle.
  vi.useFakeTimers({ now: Date.now() + days, toFake: ['Date'] });
  const charged = copyStore(onDisk);
  for (const _ of ['start', 'reload']) await startProgram(charged);
  await settle();
  // None of what the two starts restored counts as having reached the disk. The journal must
  // therefore still hold both records after they have been taken from it once.
  const again = await startProgram(copyStore(onDisk));
  vi.useRealTimers();
  expect(['a', 'b'].map((name) => again.readText(`velunor:project:${name}`))).toEqual(['new', 'new']);
});

test('on a full device a record comes back that found room only after another had shrunk', async () => {
  const limit = { characters: 300 };
  const store = new MemoryStorage(limit);
  const program = await startProgram(store);
  program.writeText('survey', 'x'.repeat(200));
  await settle();
  const onDisk = copyStore(store, limit);
  program.writeText('survey', 'small');
  program.writeText('drawing', 'y'.repeat(200));
  await settle();
  // This later write gives the survey a newer stamp than the drawing. In order of stamps the
  // drawing comes first, but its 200 characters don't fit beside the survey's old 200 under a
  // limit of 300, so it can return only after the survey has shrunk.
  program.writeText('survey', 'small too');
  await settle();
  const again = await startProgram(onDisk);
  expect([again.readText('survey'), again.readText('drawing')]).toEqual(['small too', 'y'.repeat(200)]);
});

test('on a full device a record comes back that was written where a kept answer had been', async () => {
  const limit = { characters: 300 };
  const store = new MemoryStorage(limit);
  const program = await startProgram(store);
  program.writeText('velunor:dossie:clima:a', 'x'.repeat(200));
  await settle();
  // In this copy the answer still takes 200 of the 300 characters, so the drawing's 200 fit only
  // once the answer has gone.
  const onDisk = copyStore(store, limit);
  program.removeKey('velunor:dossie:clima:a');
  program.writeText('drawing', 'y'.repeat(200));
  await settle();
  expect((await startProgram(onDisk)).readText('drawing')).toBe('y'.repeat(200));
});

test('on a full device kept answers give way to the user’s work, but not in vain', async () => {
  const program = await startProgram(new MemoryStorage({ characters: 300 }));
  const answer = 'velunor:dossie:clima:a';
  program.writeText(answer, 'x'.repeat(200));
  // 400 characters exceed the limit of 300 even in an empty store, so giving up the answer would
  // gain nothing and it must stay.
  expect(program.tryWriteText('drawing', 'y'.repeat(400))).toBe('full');
  expect(program.readText(answer)).toHaveLength(200);
  // One kept answer doesn't push out another: 200 and 200 are too many, and the newcomer is
  // refused. The drawing of the same size is user's work, and for it the old answer goes.
  expect(program.tryWriteText('velunor:dossie:clima:b', 'z'.repeat(200))).toBe('full');
  expect(program.tryWriteText('drawing', 'y'.repeat(200))).toBe('written');
  expect(program.readText(answer)).toBeNull();
});

test('a write reaches the journal although the phone had closed its database', async () => {
  const store = new MemoryStorage();
  const program = await startProgram(store);
  program.writeText('velunor:project:a', 'old');
  await settle();
  const onDisk = copyStore(store);
  // The first transaction throws, as on a connection that the system has closed. The journal must
  // then forget that connection, open a new one and write there; the mock acts once, so the second
  // attempt goes through.
  const begin = vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementationOnce(() => {
    throw new DOMException('The database connection is closing.', 'InvalidStateError');
  });
  program.writeText('velunor:project:a', 'new');
  await settle();
  begin.mockRestore();
  expect((await startProgram(onDisk)).readText('velunor:project:a')).toBe('new');
});

test('what the small store has is never replaced by an older write', async () => {
  const store = new MemoryStorage();
  const program = await startProgram(store);
  program.writeText('velunor:project:a', 'old');
  await settle();
  // The page died after the small store took the write and before the journal did.
  store.setItem('velunor:project:a', 'new');
  const again = await startProgram(copyStore(store));
  // The journal's "old" has the very stamp that the copy holds, and readWritesSince takes only
  // greater stamps.
  expect(again.readText('velunor:project:a')).toBe('new');
});

test('a journal that takes long to open comes in late, but not over what was written meanwhile', async () => {
  const store = new MemoryStorage();
  const program = await startProgram(store);
  program.writeText('velunor:project:a', 'old');
  await settle();
  const onDisk = copyStore(store);
  for (const name of ['a', 'b']) program.writeText(`velunor:project:${name}`, 'new');
  await settle();

  const heard: string[] = [];
  // Stand for the browser's window and event class, so that the test can hear the announcement of
  // records that come in late.
  vi.stubGlobal('StorageEvent', class extends Event {});
  vi.stubGlobal('window', { dispatchEvent: ({ type }: Event) => heard.push(type) });
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const open = indexedDB.open.bind(indexedDB);
  let answer = () => {};
  vi.spyOn(indexedDB, 'open').mockImplementation((...database) => {
    const request = open(...database);
    // Catches the handler instead of attaching it, so the database seems silent until answer() is
    // called. By then the real request has finished and its result can be read.
    Object.defineProperty(request, 'onsuccess', {
      set(succeed: (event: Event) => void) {
        answer = () => succeed.call(request, new Event('success'));
      },
    });
    return request;
  });
  const starting = startProgram(onDisk);
  // The start asks for the database only after its imports have loaded, so the clock is moved once
  // that has happened.
  await vi.waitFor(() => expect(indexedDB.open).toHaveBeenCalled());
  vi.advanceTimersByTime(60_000);
  const late = await starting;
  vi.useRealTimers();
  expect(late.readText('velunor:project:b')).toBeNull();
  // Written before the journal answers, so its "new" for this record is now the older text and
  // must be passed over, while "b" is still taken.
  late.writeText('velunor:project:a', 'newest');
  answer();
  await expect.poll(() => late.readText('velunor:project:b')).toBe('new');
  expect(late.readText('velunor:project:a')).toBe('newest');
  expect(heard).toEqual(['storage']);
});

test('records that belong together are written all or not at all', async () => {
  const limit = { characters: 60 };
  const { writeTogether, readText } = await startProgram(new MemoryStorage(limit));
  expect(writeTogether({ farm: 'seen', alert: 'new' })).toBe('written');
  limit.characters = 90;
  // The alert's 100 characters can't fit into 90, whereas the farm's "later" could by itself. A
  // write done by halves would show as a changed farm.
  expect(writeTogether({ farm: 'later', alert: 'x'.repeat(100) })).toBe('full');
  expect([readText('farm'), readText('alert')]).toEqual(['seen', 'new']);
});

test('a full device that refuses the journal is told of, and what it refused is written once there is room', async () => {
  const store = new MemoryStorage();
  const program = await startProgram(store);
  const { listenToRefusals } = await import('./journalRefusals');
  const told: boolean[] = [];
  listenToRefusals((isRefusing) => told.push(isRefusing));
  program.writeText('velunor:project:a', 'old');
  await settle();
  const onDisk = copyStore(store);
  // Kept before the spy takes its place, since the mock still needs real transactions to abort.
  const begin = IDBDatabase.prototype.transaction;
  const full = vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(function (
    this: IDBDatabase,
    ...facts
  ) {
    const transaction = begin.apply(this, facts);
    // The abort is made to look like one for want of room: the journal reads this error in onabort
    // and notes the texts as refused.
    Object.defineProperty(transaction, 'error', { value: new DOMException('full', 'QuotaExceededError') });
    Object.defineProperty(transaction, 'commit', { value: () => transaction.abort() });
    return transaction;
  });
  for (const text of ['first', 'second']) {
    program.writeText('velunor:project:a', text);
    await settle();
  }
  // Two refusals in a row are told of once.
  expect(told).toEqual([true]);
  full.mockRestore();
  // A write of another record succeeds, and its completion sends the refused text again. Once that
  // is through as well, nothing is left refused and the listener hears false.
  program.removeKey('velunor:project:other');
  await settle();
  expect(told).toEqual([true, false]);
  // The copy has "old", so "second" shows that the retry reached the journal with the latest
  // refused text.
  expect((await startProgram(onDisk)).readText('velunor:project:a')).toBe('second');
});
