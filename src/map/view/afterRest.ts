import type { Surface } from '../../surface/surface';

interface ViewWork {
  /** Runs once the view has settled; what ran before ends then. */
  schedule: () => void;
  stop: () => void;
}

/** Work that follows the view: what is read for it, and read anew wherever the map comes to rest. */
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

/** Has the works follow the view; answers the function that ends them. */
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

/** Asks again when the first answers say nothing: some services need a moment after the program has started. */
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
