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

const nameOf = (base: string, place: number) => (place === 1 ? base : `${base}:${place}`);

/** The name of this window's own record; the first window's until one is claimed. */
export function ownRecordKey(base: string): string {
  return names.get(base) ?? base;
}

/** Settles once this window has its own record of the kind; `isUsed` tells whether one holds anything. */
export function claimOwnRecord(base: string, isUsed: (key: string) => boolean): Promise<void> {
  let claim = claimed.get(base);
  if (!claim) {
    claim = findRecord(base, isUsed).catch(() => {});
    claimed.set(base, claim);
  }
  return claim;
}

async function findRecord(base: string, isUsed: (key: string) => boolean): Promise<void> {
  if (typeof navigator === 'undefined' || !navigator.locks) return;
  const former = readFormer(base);
  if (former && (await holdForGood(former, { signal: AbortSignal.timeout(reloadMs) }))) {
    names.set(base, former);
    return;
  }
  const all = Array.from({ length: mostWindows }, (_, index) => nameOf(base, index + 1));
  for (const name of [...all.filter(isUsed), ...all.filter((key) => !isUsed(key))]) {
    if (!(await holdForGood(name, { ifAvailable: true }))) continue;
    names.set(base, name);
    noteOwn(base, name);
    return;
  }
}

/** Until the page is gone. */
function holdForGood(name: string, options: LockOptions): Promise<boolean> {
  return new Promise((resolve) => {
    navigator.locks
      .request(`velunor-record ${name}`, options, (lock) => {
        resolve(lock !== null);
        return lock && new Promise(() => {});
      })
      .catch(() => resolve(false));
  });
}

/** A reload goes on with the same record. */
function readFormer(base: string): string | null {
  try {
    return sessionStorage.getItem(`${base}:own`);
  } catch {
    return null;
  }
}

function noteOwn(base: string, name: string): void {
  try {
    sessionStorage.setItem(`${base}:own`, name);
  } catch {
    // After a reload the first free one with anything in it is taken.
  }
}
