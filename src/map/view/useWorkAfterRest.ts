import { useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import type { Surface } from '../../surface/surface';

type ViewWork = (signal: AbortSignal) => Promise<void>;

/**
 * Work that is done anew for each view, such as reading its parcels, a moment after the map has come to rest. Returns a
 * function that schedules it for any other reason. A run ends the one before it.
 */
export function useWorkAfterRest(surface: Surface, delayMs: number, work: ViewWork): () => void {
  const latest = useRef(work);
  useLayoutEffect(() => {
    latest.current = work;
  });
  const { schedule, stop } = useMemo(
    () => scheduleWork(delayMs, (signal) => latest.current(signal)),
    [delayMs],
  );
  useEffect(() => {
    const stopListening = surface.onRest(schedule);
    return () => {
      stopListening();
      stop();
    };
  }, [surface, schedule, stop]);
  return schedule;
}

function scheduleWork(delayMs: number, work: ViewWork) {
  let timer: ReturnType<typeof setTimeout>;
  let running: AbortController | undefined;
  return {
    stop() {
      clearTimeout(timer);
      running?.abort();
    },
    schedule() {
      clearTimeout(timer);
      timer = setTimeout(() => {
        running?.abort();
        running = new AbortController();
        void work(running.signal);
      }, delayMs);
    },
  };
}
