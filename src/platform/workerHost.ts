type Bytes = Uint8Array<ArrayBuffer>;

export interface WorkerRequest {
  message: unknown;
  /** Buffers that are handed over instead of copied. */
  transfer?: Transferable[];
}

export interface WorkerJob {
  prepare: () => WorkerRequest | Promise<WorkerRequest>;
  /** The same work on the page itself, for where no worker can run. */
  makeHere: () => Promise<Bytes>;
  /** In a worker of its own that ends with the job and takes its memory along. */
  isLarge?: boolean;
}

type Answer = { bytes: Bytes } | { error: { name: string; message: string } };

interface RunningWorker {
  worker: Worker;
  /** Settles when the worker could not load or broke down. */
  broken: Promise<void>;
}

/** Idle this long, a worker ends and gives back the memory of what it loaded. */
const idleMs = 20_000;

/** Hands jobs to a worker that starts with the first of them, so that the page goes on drawing meanwhile. */
export function createWorkerHost(start: () => Worker): (job: WorkerJob) => Promise<Bytes> {
  /** `null` where no worker can run. */
  let resident: RunningWorker | null | undefined;
  let openJobs = 0;
  let idleTimer: ReturnType<typeof setTimeout> | undefined;

  function startWorker(): RunningWorker | null {
    if (typeof Worker === 'undefined') return null;
    try {
      const worker = start();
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

  function endIdleWorker(): void {
    resident?.worker.terminate();
    if (resident) resident = undefined;
  }

  return async ({ prepare, makeHere, isLarge = false }) => {
    if (!isLarge && resident === undefined) resident = startWorker();
    const running = isLarge && resident !== null ? startWorker() : resident;
    if (!running) return makeHere();
    clearTimeout(idleTimer);
    openJobs += 1;
    try {
      return await Promise.race([ask(running.worker, await prepare()), running.broken.then(makeHere)]);
    } finally {
      openJobs -= 1;
      if (isLarge) running.worker.terminate();
      if (openJobs === 0) idleTimer = setTimeout(endIdleWorker, idleMs);
    }
  };
}

function ask(worker: Worker, { message, transfer = [] }: WorkerRequest): Promise<Bytes> {
  const { port1, port2 } = new MessageChannel();
  worker.postMessage(message, [port2, ...transfer]);
  return new Promise((resolve, reject) => {
    port1.onmessage = ({ data }: MessageEvent<Answer>) => {
      port1.close();
      if ('bytes' in data) resolve(data.bytes);
      else reject(Object.assign(new Error(data.error.message), { name: data.error.name }));
    };
  });
}

/** The worker's side: each request brings the port that its answer goes to. */
export function answerRequests<Message>(make: (message: Message) => Promise<Bytes>): void {
  self.onmessage = async ({ data, ports: [port] }: MessageEvent<Message>) => {
    try {
      const bytes = await make(data);
      port!.postMessage({ bytes } satisfies Answer, [bytes.buffer]);
    } catch (thrown) {
      const { name, message } = thrown instanceof Error ? thrown : new Error(String(thrown));
      port!.postMessage({ error: { name, message } } satisfies Answer);
    }
  };
}
