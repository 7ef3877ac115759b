/** Runs only so many tasks at once, the most wanted first and those of equal priority in their order. */
export interface TaskLimiter {
  /** Fails at once, without the task having begun, when the signal ends the wait. */
  run: <Result>(
    task: (signal: AbortSignal) => Promise<Result>,
    signal: AbortSignal,
    priority?: number,
  ) => Promise<Result>;
  setLimit: (limit: number) => void;
}

interface Waiting {
  priority: number;
  start: () => void;
}

export function createTaskLimiter(firstLimit: number): TaskLimiter {
  let limit = normalizeLimit(firstLimit);
  let running = 0;
  const queue: Waiting[] = [];

  const startWaiting = () => {
    while (running < limit && queue.length > 0) {
      // Taken here and not when the task begins: `start` only resolves a promise and the task
      // follows later, so the loop would otherwise let the whole queue through.
      running += 1;
      queue.shift()!.start();
    }
  };

  return {
    setLimit(next) {
      limit = normalizeLimit(next);
      startWaiting();
    },
    async run(task, signal, priority = 0) {
      signal.throwIfAborted();
      await new Promise<void>((resolve, reject) => {
        const leave = () => {
          // Runs only while the entry is still queued, because `start` takes the listener off
          // first. An `indexOf` of -1 would make `splice` remove the last entry, which is another
          // caller's.
          queue.splice(queue.indexOf(waiting), 1);
          reject(signal.reason);
        };
        const waiting: Waiting = {
          priority: Number.isFinite(priority) ? priority : 0,
          start() {
            signal.removeEventListener('abort', leave);
            resolve();
          },
        };
        signal.addEventListener('abort', leave, { once: true });
        // Strictly lower, so equals stay in order: a 0 joining priorities 1, 0, -1 lands at index
        // 2.
        const behind = queue.findIndex((other) => other.priority < waiting.priority);
        queue.splice(behind < 0 ? queue.length : behind, 0, waiting);
        startWaiting();
      });
      try {
        return await task(signal);
      } finally {
        running -= 1;
        startWaiting();
      }
    },
  };
}

function normalizeLimit(limit: number): number {
  // 2.9 gives 2, 0 gives 1, and NaN or Infinity also gives 1.
  return Number.isFinite(limit) ? Math.max(1, Math.floor(limit)) : 1;
}
