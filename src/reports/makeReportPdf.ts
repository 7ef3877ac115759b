import { type PackedFacts, packImages } from './packImages';
import type { ReportRequest } from './renderReport';
import type { ReportAnswer } from './reportWorker';

type Bytes = Promise<Uint8Array<ArrayBuffer>>;

interface RunningWorker {
  worker: Worker;
  /** Settles when the worker could not load or broke down. */
  broken: Promise<unknown>;
}

/** The one that stays for the next report; `null` where no worker can run. */
let resident: RunningWorker | null | undefined;

/** A report's bytes, made beside the page's own work, or by the page itself where no worker can run. */
export async function makeReportPdf(...request: ReportRequest): Bytes {
  // A photo report leaves many megabytes behind: a worker of its own takes them along when it ends.
  const isLarge = request[0] === 'photos';
  const running = chooseWorker(isLarge);
  if (!running) return makeHere(request);
  const packed = await packImages(request);
  try {
    return await Promise.race([
      askWorker(running.worker, packed),
      running.broken.then(() => makeHere(request)),
    ]);
  } finally {
    if (isLarge) running.worker.terminate();
  }
}

function chooseWorker(isLarge: boolean): RunningWorker | null {
  if (resident === null) return null;
  if (isLarge) return startWorker();
  resident ??= startWorker();
  return resident;
}

async function makeHere(request: ReportRequest): Bytes {
  const { renderReport } = await import('./renderReport');
  return renderReport(await packImages(request));
}

function startWorker(): RunningWorker | null {
  if (typeof Worker === 'undefined') return null;
  try {
    const worker = new Worker(new URL('./reportWorker.ts', import.meta.url), { type: 'module' });
    const broken = new Promise<void>((resolve) => {
      worker.onerror = (event) => {
        event.preventDefault();
        worker.terminate();
        resident = null;
        resolve();
      };
    });
    return { worker, broken };
  } catch {
    return null;
  }
}

function askWorker(worker: Worker, packed: PackedFacts<ReportRequest>): Bytes {
  const { port1, port2 } = new MessageChannel();
  worker.postMessage(packed, [port2, ...Object.values(packed.images).map((image) => image.buffer)]);
  return new Promise((resolve, reject) => {
    port1.onmessage = ({ data }: MessageEvent<ReportAnswer>) => {
      port1.close();
      if ('bytes' in data) resolve(data.bytes);
      else reject(new Error(data.error));
    };
  });
}
