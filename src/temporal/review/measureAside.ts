/*
 * Sends a measurement's name and arguments to a worker started for that one call, and returns its
 * answer typed as the measuring function's own result.
 */
import type { MeasureReply, MeasureRequest, MeasuringName, measurings } from './measureWorker';

type Facts<Name extends MeasuringName> = Parameters<(typeof measurings)[Name]>;
type Answer<Name extends MeasuringName> = ReturnType<(typeof measurings)[Name]>;

/** Measures beside the page, which goes on drawing meanwhile; where no worker can run, in its place. */
export async function measureAside<Name extends MeasuringName>(
  name: Name,
  ...facts: Facts<Name>
): Promise<Answer<Name>> {
  const request: MeasureRequest = { name, facts };
  const reply = await askWorker(request);
  // An `error` reply goes on to the fallback like a missing one: the measurement runs again on
  // this thread, and what it throws there reaches the caller.
  if (reply && 'answer' in reply) return reply.answer as Answer<Name>;
  const measure = (await import('./measureWorker')).measurings[name] as (...facts: unknown[]) => unknown;
  return measure(...facts) as Answer<Name>;
}

function askWorker(request: MeasureRequest): Promise<MeasureReply | undefined> {
  return new Promise((resolve) => {
    if (typeof Worker === 'undefined') {
      resolve(undefined);
      return;
    }
    const worker = new Worker(new URL('./measureWorker.ts', import.meta.url), { type: 'module' });
    const settle = (reply?: MeasureReply) => {
      // One worker serves one request, so it ends with its first reply or error.
      worker.terminate();
      resolve(reply);
    };
    worker.onmessage = ({ data }: MessageEvent<MeasureReply>) => settle(data);
    worker.onerror = (event) => {
      event.preventDefault();
      settle();
    };
    worker.postMessage(request);
  });
}
