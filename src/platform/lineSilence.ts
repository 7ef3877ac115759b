import { isTimeout, limitTime } from './limitTime';

/** How long nothing may come before the servers are asked for a sign of life, and how long they have for one. */
const quietMs = 8_000;
const answerMs = 7_000;
/** A line without any answer is given up after this long. */
export const silenceMs = quietMs + answerMs;
/** So long nothing else waits for a line that was found silent. */
const rememberedMs = 20_000;

let foundSilentMs = Number.NEGATIVE_INFINITY;

/** Whether nothing answered a moment ago, though the device says that it has a network. */
export const isLineSilent = () => performance.now() - foundSilentMs < rememberedMs;

/**
 * Lets the work load what it needs, and ends it through its signal once nothing comes any more and none of the addresses
 * answers. A slow line keeps its time: any answer counts, a refusal too.
 */
export async function loadUntilSilence<Result>(
  addresses: readonly string[],
  work: (signal: AbortSignal, noteArrival: () => void) => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  const ending = new AbortController();
  const end = () => ending.abort(signal?.reason);
  if (signal?.aborted) end();
  else signal?.addEventListener('abort', end, { signal: ending.signal });
  let isDone = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const listen = () => {
    clearTimeout(timer);
    if (!isDone) timer = setTimeout(check, quietMs);
  };
  const check = async () => {
    const askedFor = timer;
    const isAlive = await hasAnswer(addresses);
    // Something may have come while the question was under way.
    if (isDone || timer !== askedFor) return;
    if (isAlive) return listen();
    foundSilentMs = performance.now();
    ending.abort();
  };
  listen();
  try {
    return await work(ending.signal, () => {
      foundSilentMs = Number.NEGATIVE_INFINITY;
      listen();
    });
  } finally {
    isDone = true;
    clearTimeout(timer);
    signal?.removeEventListener('abort', end);
  }
}

async function hasAnswer(addresses: readonly string[]): Promise<boolean> {
  const answers = addresses.map(async (address) => {
    try {
      await fetch(address, {
        method: 'HEAD',
        mode: 'no-cors',
        cache: 'no-store',
        signal: limitTime(answerMs),
      });
      return true;
    } catch (error) {
      return !isTimeout(error);
    }
  });
  return (await Promise.all(answers)).includes(true);
}
