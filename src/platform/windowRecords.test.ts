/*
 * Plays several windows of one browser against shared locks to check which record each one claims.
 * A window is a fresh import of the module plus a sessionStorage, and passing the same storage
 * again makes it a reload. Clearing the locks stands for closing the windows.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { MemoryStorage } from './memoryStorage';

/** The locks that the windows of one browser share. */
function sharedLocks() {
  const held = new Set<string>();
  return {
    held,
    request: async (name: string, { ifAvailable, signal }: LockOptions, run: (lock: unknown) => unknown) => {
      if (held.has(name) && ifAvailable) return run(null);
      if (held.has(name)) await new Promise((_, reject) => signal!.addEventListener('abort', reject));
      held.add(name);
      return run({ name });
    },
  };
}

test('windows draw apart, and the next start takes up what was left', async () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  const locks = sharedLocks();
  vi.stubGlobal('navigator', { locks });
  const kept = new Set<string>();
  const openWindow = async (tab = new MemoryStorage()) => {
    vi.stubGlobal('sessionStorage', tab);
    vi.resetModules();
    const { claimOwnRecord, ownRecordKey } = await import('./windowRecords');
    await claimOwnRecord('drawing', (key) => kept.has(key));
    return ownRecordKey('drawing');
  };
  const tab = new MemoryStorage();
  const first = await openWindow(tab);
  const second = await openWindow();
  expect([first, second]).toEqual(['drawing', 'drawing:2']);

  // Both windows die; only the second had drawn anything.
  kept.add(second);
  locks.held.clear();
  // drawing:2 holds something, so it is tried before the empty drawing; the window after this one
  // finds it locked and gets drawing.
  expect(await openWindow()).toBe(second);
  expect(await openWindow()).toBe(first);

  // A reload comes back to its own.
  locks.held.clear();
  // The name noted in this tab's storage wins: a new window would get drawing:2 here.
  expect(await openWindow(tab)).toBe(first);
});
