import type { ReportRequest } from './renderReport';
import type { ReportAnswer } from './reportWorker';

type Bytes = Promise<Uint8Array<ArrayBuffer>>;

interface RunningWorker {
  worker: Worker;
  /** Settles when the worker could not load or broke down. */
  broken: Promise<unknown>;
}

/** `null` where no worker can run. */
let running: RunningWorker | null | undefined;

/** A report's bytes, made beside the page's own work, or by the page itself where no worker can run. */
export async function makeReportPdf(...request: ReportRequest): Bytes {
  if (running === undefined) running = startWorker();
  if (!running) return makeHere(request);
  return Promise.race([askWorker(running.worker, request), running.broken.then(() => makeHere(request))]);
}

async function makeHere(request: ReportRequest): Bytes {
  const { renderReport } = await import('./renderReport');
  return renderReport(...request);
}

function startWorker(): RunningWorker | null {
  if (typeof Worker === 'undefined') return null;
  try {
    const worker = new Worker(new URL('./reportWorker.ts', import.meta.url), { type: 'module' });
    const broken = new Promise<void>((resolve) => {
      worker.onerror = (event) => {
        event.preventDefault();
        worker.terminate();
        running = null;
        resolve();
      };
    });
    return { worker, broken };
  } catch {
    return null;
  }
}

function askWorker(worker: Worker, request: ReportRequest): Bytes {
  const { port1, port2 } = new MessageChannel();
  worker.postMessage(request, [port2]);
  return new Promise((resolve, reject) => {
    port1.onmessage = ({ data }: MessageEvent<ReportAnswer>) => {
      port1.close();
      if ('bytes' in data) resolve(data.bytes);
      else reject(new Error(data.error));
    };
  });
}
