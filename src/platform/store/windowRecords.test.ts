/*
 * Plays several windows of one browser within one process. The windows share one set of locks and
 * one `localStorage`, while each gets its own `sessionStorage` and a freshly imported copy of the
 * module under test. Clearing the held locks stands for windows that died, and what they wrote
 * stays behind. The tests then follow which record name a window claims, exchanges or leaves.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { MemoryStorage } from './memoryStorage.testkit';

/** The locks that the windows of one browser share. */
function sharedLocks() {
  const held = new Set<string>();
  return {
    held,
    request: async (name: string, { ifAvailable, signal }: LockOptions, run: (lock: unknown) => unknown) => {
      if (held.has(name) && ifAvailable) return run(null);
      // A request that waits is never granted here: it ends only when its signal aborts, which
      // `hold` turns into false.
      if (held.has(name)) await new Promise((_, reject) => signal!.addEventListener('abort', reject));
      held.add(name);
      // `run` answers a promise that stays open until the record is released, so the name stays in
      // `held` for that long.
      await run({ name });
      held.delete(name);
    },
    query: async () => ({ held: [...held].map((name) => ({ name })) }),
  };
}

test('windows draw apart, and the next start takes up what was left', async () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  const locks = sharedLocks();
  vi.stubGlobal('navigator', { locks });
  vi.stubGlobal('localStorage', new MemoryStorage());
  const openWindow = async (tab = new MemoryStorage()) => {
    vi.stubGlobal('sessionStorage', tab);
    // The claims and names live in the module's own maps. Without a new copy the second window
    // would get the first one's claim back.
    vi.resetModules();
    const records = await import('./windowRecords');
    await records.claimOwnRecord('drawing');
    return { ...records, name: records.ownRecordKey('drawing') };
  };
  const tab = new MemoryStorage();
  const first = await openWindow(tab);
  const second = await openWindow();
  expect([first.name, second.name]).toEqual(['drawing', 'drawing:2']);

  // Both windows die; only the second had drawn anything.
  localStorage.setItem(second.name, '[]');
  locks.held.clear();
  // `drawing:2` has content and `drawing` has none, so the used one is taken first although it
  // comes later in the list.
  expect((await openWindow()).name).toBe(second.name);
  expect((await openWindow()).name).toBe(first.name);

  // A reload comes back to its own.
  locks.held.clear();
  // The note in this tab's `sessionStorage` is tried before the list; without it the used
  // `drawing:2` would win again.
  expect((await openWindow(tab)).name).toBe(first.name);

  // Where both had drawn, the only window that opens again can go on with either.
  localStorage.setItem(first.name, '[]');
  locks.held.clear();
  const only = await openWindow();
  expect(only.name).toBe(first.name);
  expect(await only.listLeftRecords('drawing')).toEqual([second.name]);
  expect(await only.exchangeOwnRecord('drawing', second.name)).toBe(true);
  expect(only.ownRecordKey('drawing')).toBe(second.name);
  // The old lock is given back only after the released promise has settled, a moment after the
  // exchange has answered.
  await expect.poll(() => only.listLeftRecords('drawing')).toEqual([first.name]);

  // A window that opens meanwhile takes the left one up first.
  expect((await openWindow()).name).toBe(first.name);
  // The newly opened window holds `drawing` by now, so the exchange fails before it changes any
  // name.
  expect(await only.exchangeOwnRecord('drawing', first.name)).toBe(false);
  expect(only.ownRecordKey('drawing')).toBe(second.name);
});

test('a record that is left to the next start stays, also while another window holds an empty one', async () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  vi.stubGlobal('navigator', { locks: sharedLocks() });
  vi.stubGlobal('localStorage', new MemoryStorage());
  vi.stubGlobal('sessionStorage', new MemoryStorage());
  vi.resetModules();
  const first = await import('./windowRecords');
  await first.claimOwnRecord('drawing');
  localStorage.setItem('drawing', '[]');
  vi.stubGlobal('sessionStorage', new MemoryStorage());
  vi.resetModules();
  await (await import('./windowRecords')).claimOwnRecord('drawing');
  await first.leaveOwnRecord('drawing');
  // `drawing` has content and the second window holds the empty `drawing:2`, so the third name is
  // the first that is both empty and free.
  expect(first.ownRecordKey('drawing')).toBe('drawing:3');
});
