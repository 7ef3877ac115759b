import { useEffect, useMemo } from 'react';

export interface Timer {
  /** Starts anew; a run that was pending is dropped. */
  start: (run: () => void) => void;
  cancel: () => void;
  /** Does a pending run now. */
  flush: () => void;
  isPending: () => boolean;
}

export function useTimer(delayMs: number): Timer {
  const timer = useMemo(() => {
    let handle: ReturnType<typeof setTimeout> | undefined;
    let pending: (() => void) | undefined;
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
      start: (run: () => void) => {
        cancel();
        pending = run;
        handle = setTimeout(flush, delayMs);
      },
    };
  }, [delayMs]);
  useEffect(() => timer.cancel, [timer]);
  return timer;
}
