/*
 * Gives a component one restartable timeout; a new start, an unmount or a changed delay drops the
 * run still pending.
 */
import { useEffect, useMemo } from 'react';

export interface Timer {
  /** Starts anew; a run that was pending is dropped. */
  start: (run: () => void) => void;
  cancel: () => void;
  isPending: () => boolean;
}

export function useTimer(delayMs: number): Timer {
  const timer = useMemo(() => {
    let handle: ReturnType<typeof setTimeout> | undefined;
    const cancel = () => {
      clearTimeout(handle);
      handle = undefined;
    };
    return {
      cancel,
      isPending: () => handle !== undefined,
      start: (run: () => void) => {
        cancel();
        handle = setTimeout(() => {
          // Cleared before the run, so isPending is already false inside it and the run may start
          // the timer again.
          handle = undefined;
          run();
        }, delayMs);
      },
    };
  }, [delayMs]);
  useEffect(() => timer.cancel, [timer]);
  return timer;
}
