import { useLayoutEffect } from 'react';
import { onAppLeaving } from '../../platform/device/appLeaving';
import { type Timer, useTimer } from './useTimer';

/** A timer for what has to be saved: a pending run is done at once when the screen or the program is left. */
export function useSavingTimer(delayMs: number, longestMs: number): Timer {
  const timer = useTimer(delayMs, longestMs);
  // As a layout effect this ends before the timer does, which drops what is pending.
  useLayoutEffect(() => {
    const stopListening = onAppLeaving(timer.flush);
    return () => {
      stopListening();
      timer.flush();
    };
  }, [timer]);
  return timer;
}
