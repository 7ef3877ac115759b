import { createTaskLimiter } from '../../core/taskLimiter';
import { limitTime } from '../network/limitTime';

/** Ends when its signal does. */
type Download<Result> = (ending: AbortSignal) => Promise<Result>;

/** On a weak line many at once would all come late: the nearest tiles are asked for first. */
const downloadsAtOnce = 6;
const downloads = createTaskLimiter(downloadsAtOnce);
/** One that hangs must not keep the others waiting. */
export const downloadTimeoutMs = 15_000;

/** Runs the download in its turn; a higher priority comes first. */
export function queueDownload<Result>(
  download: Download<Result>,
  signal: AbortSignal,
  priority: number,
): Promise<Result> {
  return downloads.run((ending) => download(limitTime(downloadTimeoutMs, ending)), signal, priority);
}

let lastArrivalMs = 0;

/** Called for each tile that arrives: a line that brings others is slow, and not silent. */
export function noteArrival(): void {
  lastArrivalMs = performance.now();
}

let awaitedCount = 0;

/**
 * Begins at once a download that somebody waits for; new ones of the queue stand back until it is there. Those under way
 * go on, so the line is given up only once it brings nothing at all.
 */
export async function downloadFirst<Result>(
  download: Download<Result>,
  signal: AbortSignal,
): Promise<Result> {
  signal.throwIfAborted();
  const silence = new AbortController();
  signal.addEventListener('abort', () => silence.abort(signal.reason), { signal: silence.signal });
  const begunMs = performance.now();
  const watch = setInterval(() => {
    const silentMs = performance.now() - Math.max(begunMs, lastArrivalMs);
    if (silentMs > downloadTimeoutMs) silence.abort(new DOMException('The line is silent.', 'TimeoutError'));
  }, 500);
  awaitedCount += 1;
  downloads.setLimit(1);
  try {
    return await download(limitTime(2 * downloadTimeoutMs, silence.signal));
  } finally {
    clearInterval(watch);
    silence.abort();
    awaitedCount -= 1;
    if (awaitedCount === 0) downloads.setLimit(downloadsAtOnce);
  }
}
