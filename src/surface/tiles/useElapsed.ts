/*
 * Runs a timer while a condition holds and answers true once it has held without a break for the
 * given delay.
 */
import { useEffect, useState } from 'react';

/** Whether something has been so for that long. */
export function useElapsed(isSo: boolean, delayMs: number): boolean {
  const [hasElapsed, setElapsed] = useState(false);
  useEffect(() => {
    if (!isSo) return undefined;
    const timer = setTimeout(setElapsed, delayMs, true);
    return () => {
      clearTimeout(timer);
      setElapsed(false);
    };
  }, [isSo, delayMs]);
  // The condition is checked here as well, because the cleanup resets the flag only after this
  // render.
  return isSo && hasElapsed;
}
