/** Ends a request, its body included, after the time or when the caller cancels; late ones fail as "TimeoutError". */
export function limitTime(limitMs: number, signal?: AbortSignal): AbortSignal {
  const limit = AbortSignal.timeout(limitMs);
  if (!signal) return limit;
  // What `AbortSignal.any` does, which Safari has only from 17.4.
  const ending = new AbortController();
  for (const source of [signal, limit]) {
    if (source.aborted) ending.abort(source.reason);
    else {
      const end = () => ending.abort(source.reason);
      source.addEventListener('abort', end, { once: true, signal: ending.signal });
    }
  }
  return ending.signal;
}

export function isTimeout(error: unknown): boolean {
  return error instanceof Error && error.name === 'TimeoutError';
}

/** What the promise answers, or what `late` does when that takes longer. The work behind the promise goes on. */
export async function waitAtMost<Answer, Late>(
  limitMs: number,
  answer: Answer,
  late: () => Late,
): Promise<Awaited<Answer> | Late> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeIsUp = new Promise<void>((resolve) => {
    timer = setTimeout(resolve, limitMs);
  });
  try {
    return await Promise.race([answer, timeIsUp.then(late)]);
  } finally {
    clearTimeout(timer);
  }
}
