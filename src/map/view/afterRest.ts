import type { Surface } from '../../surface/surface';

export interface ViewWork {
  /** Runs the work after the delay, and aborts the run before it. */
  schedule: () => void;
  stop: () => void;
}

/** Work that is done anew for each view, such as reading its parcels, a moment after the map has come to rest. */
export function workAfterRest(delayMs: number, run: (signal: AbortSignal) => Promise<void>): ViewWork {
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
        void run(running.signal);
      }, delayMs);
    },
  };
}

/** Schedules the works whenever the map comes to rest. Returns a function that ends that. */
export function followRest(surface: Surface, ...works: readonly ViewWork[]): () => void {
  const stopListening = surface.onRest(() => {
    for (const { schedule } of works) schedule();
  });
  return () => {
    stopListening();
    for (const { stop } of works) stop();
  };
}

const attempts = 4;
const pauseMs = 1500;

/** Asks up to four times until an answer says something: right after the start some services aren't ready yet. */
export async function askPatiently<Answer>(
  ask: () => Promise<Answer>,
  saysSomething: (answer: Answer) => boolean,
  signal: AbortSignal,
): Promise<Answer> {
  for (let attempt = 1; ; attempt++) {
    const answer = await ask();
    if (saysSomething(answer) || attempt === attempts || signal.aborted) return answer;
    await new Promise((resolve) => setTimeout(resolve, pauseMs));
  }
}
