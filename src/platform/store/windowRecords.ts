import { readSessionNote, readText, writeSessionNote } from './keyValueStore';

/**
 * Drawings that several windows may be making at once: each window has its own record. What a window left that is
 * closed is taken up by the next that asks, before an empty one.
 */

const mostWindows = 8;
/** A window that reloads gives its record back a moment late. */
const reloadMs = 1000;

/** By the name that the record has in the first window. */
const claimed = new Map<string, Promise<void>>();
const names = new Map<string, string>();

/** Gives a record back to the other windows. */
const releases = new Map<string, () => void>();

/** The name of this window's own record; the first window's until one is claimed. */
export function ownRecordKey(base: string): string {
  return names.get(base) ?? base;
}

/** Settles once this window has its own record of the kind. */
export function claimOwnRecord(base: string): Promise<void> {
  let claim = claimed.get(base);
  if (!claim) {
    claim = findRecord(base).catch(() => {});
    claimed.set(base, claim);
  }
  return claim;
}

async function findRecord(base: string): Promise<void> {
  if (typeof navigator === 'undefined' || !navigator.locks) return;
  const former = readSessionNote(noteOf(base));
  if (former && (await hold(former, { signal: AbortSignal.timeout(reloadMs) }))) {
    names.set(base, former);
    return;
  }
  const all = listNames(base);
  for (const name of [...all.filter(isUsed), ...all.filter((other) => !isUsed(other))]) {
    if (!(await hold(name, { ifAvailable: true }))) continue;
    names.set(base, name);
    writeSessionNote(noteOf(base), name);
    return;
  }
}

const listNames = (base: string) =>
  Array.from({ length: mostWindows }, (_, index) => (index === 0 ? base : `${base}:${index + 1}`));
const isUsed = (name: string) => readText(name) !== null;
/** Where the window notes which record is its own: a reload goes on with it. */
const noteOf = (base: string) => `${base}:own`;
const lockOf = (name: string) => `velunor-record ${name}`;

/** What closed windows left of the kind, beside this window's own record. */
export async function listLeftRecords(base: string): Promise<string[]> {
  await claimOwnRecord(base);
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  const inUse = new Set(held.map(({ name }) => name));
  return listNames(base).filter((name) => isUsed(name) && !inUse.has(lockOf(name)));
}

/**
 * This window goes on with a record that another one left, and leaves its own; unless a third window holds that record
 * by now.
 */
export async function exchangeOwnRecord(base: string, name: string): Promise<boolean> {
  const own = ownRecordKey(base);
  if (navigator.locks && !(await hold(name, { ifAvailable: true }))) return false;
  names.set(base, name);
  writeSessionNote(noteOf(base), name);
  releases.get(own)?.();
  return true;
}

/** This window begins another record, and leaves its own to the next start of the program. */
export async function leaveOwnRecord(base: string): Promise<void> {
  for (const next of listNames(base).filter((name) => !isUsed(name))) {
    // Another window may hold it, with nothing in it yet.
    if (await exchangeOwnRecord(base, next)) return;
  }
}

/** Until the page is gone, or gives it back. */
function hold(name: string, options: LockOptions): Promise<boolean> {
  return new Promise((resolve) => {
    navigator.locks
      .request(lockOf(name), options, (lock) => {
        resolve(lock !== null);
        return lock && new Promise<void>((release) => releases.set(name, release));
      })
      .catch(() => resolve(false));
  });
}

/**
 * Work that only one window of the program may do at a time. Answers the function that gives the lock back, or
 * nothing when another window holds it; `wait` stays until it is free.
 */
export function holdWindowLock(name: string, { wait }: { wait: boolean }): Promise<(() => void) | undefined> {
  if (typeof navigator === 'undefined' || !navigator.locks) return Promise.resolve(() => {});
  return new Promise((resolve) => {
    navigator.locks
      .request(name, { ifAvailable: !wait }, (lock) => {
        if (!lock) return resolve(undefined);
        return new Promise<void>((release) => resolve(release));
      })
      .catch(() => resolve(() => {}));
  });
}

/** Whether another window waits for the lock. */
export async function isWindowLockAwaited(name: string): Promise<boolean> {
  const { pending = [] } = (await navigator.locks?.query()) ?? {};
  return pending.some((request) => request.name === name);
}
