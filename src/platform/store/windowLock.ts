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
