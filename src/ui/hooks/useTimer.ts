import { useEffect, useMemo } from 'react';

export interface Timer {
  /** Starts anew; a run that was pending is dropped. `ownDelayMs` counts this once. */
  start: (run: () => void, ownDelayMs?: number) => void;
  cancel: () => void;
  /** Does a pending run now. */
  flush: () => void;
  isPending: () => boolean;
}

/** A flat battery takes no more than a second of what is being typed or drawn: the rest is the disk's time. */
export const longestUnsavedMs = 600;

/** With `longestMs`, starting anew puts a run off no longer than that: who types on and on is saved in between. */
export function useTimer(delayMs: number, longestMs = Number.POSITIVE_INFINITY): Timer {
  const timer = useMemo(() => {
    let handle: ReturnType<typeof setTimeout> | undefined;
    let pending: (() => void) | undefined;
    let latest = Number.POSITIVE_INFINITY;
    const cancel = () => {
      clearTimeout(handle);
      pending = undefined;
    };
    const flush = () => {
      const run = pending;
      cancel();
      run?.();
    };
    return {
      cancel,
      flush,
      isPending: () => pending !== undefined,
      start: (run: () => void, ownDelayMs = delayMs) => {
        const now = performance.now();
        if (!pending) latest = now + longestMs;
        cancel();
        pending = run;
        handle = setTimeout(flush, Math.max(0, Math.min(ownDelayMs, latest - now)));
      },
    };
  }, [delayMs, longestMs]);
  useEffect(() => timer.cancel, [timer]);
  return timer;
}
