import { type OpenWorker, openWorker, patientStartMs } from './openWorker';

type Bytes = Uint8Array<ArrayBuffer>;

interface WorkerRequest {
  message: unknown;
  /** Buffers that are handed over instead of copied. */
  transfer?: Transferable[];
}

/**
 * Called before a large request is put together, with what the job leaves behind in its worker's memory as a share of
 * what a small phone can spare: a worker ends before it holds more.
 */
type TakeRoom = (wear: number) => void;

type PrepareRequest = (takeRoom: TakeRoom) => Promise<WorkerRequest>;

/** Prepares a request when its turn has come, and answers it. */
export type WorkerHost = (prepare: PrepareRequest) => Promise<Bytes>;

/** Idle this long, a worker ends and gives back the memory of what it loaded. */
const idleMs = 20_000;

/** Longer than any job takes on a slow phone: a worker still silent then never answers. */
export const silenceMs = 180_000;

const silentText = `Sem resposta em ${silenceMs / 60_000} minutos: o trabalho foi interrompido.`;

/**
 * Hands jobs to a worker that starts with the first of them, so that the page goes on drawing meanwhile. They run
 * one after another: each has the device's memory for itself, and one that never ends doesn't take others along.
 * The worker serves one work, `makeBytes`. One that gives no sign of life within `startMs` is given up.
 */
export function createWorkerHost(start: () => Worker, startMs = patientStartMs): WorkerHost {
  let resident: OpenWorker | undefined;
  let wear = 0;
  let lastJob: Promise<unknown> = Promise.resolve();
  let openJobs = 0;
  let idleTimer: ReturnType<typeof setTimeout> | undefined;

  function endResident(): void {
    resident?.end();
    resident = undefined;
    wear = 0;
  }

  function takeRoom(added: number): void {
    if (wear + added > 1) endResident();
    wear += added;
  }

  async function run(prepare: PrepareRequest): Promise<Bytes> {
    const { message, transfer } = await prepare(takeRoom);
    resident ??= openWorker(start, { startMs, silenceMs, silentText });
    try {
      return (await resident.ask('makeBytes', [message], transfer)) as Bytes;
    } finally {
      if (resident.lost || wear >= 1) endResident();
    }
  }

  return async (prepare) => {
    clearTimeout(idleTimer);
    openJobs += 1;
    const result = lastJob.then(() => run(prepare));
    lastJob = result.catch(() => undefined);
    try {
      return await result;
    } finally {
      openJobs -= 1;
      if (openJobs === 0) idleTimer = setTimeout(endResident, idleMs);
    }
  };
}
