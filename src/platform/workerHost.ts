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

type Answer = { bytes: Bytes } | { error: { name: string; message: string } };

/** Idle this long, a worker ends and gives back the memory of what it loaded. */
const idleMs = 20_000;

/** Longer than any job takes on a slow phone: a worker still silent then never answers. */
export const silenceMs = 180_000;

/**
 * Hands jobs to a worker that starts with the first of them, so that the page goes on drawing meanwhile. They run
 * one after another: each has the device's memory for itself, and one that never ends doesn't take others along.
 */
export function createWorkerHost(start: () => Worker): WorkerHost {
  let resident: Worker | undefined;
  let wear = 0;
  let lastJob: Promise<unknown> = Promise.resolve();
  let openJobs = 0;
  let idleTimer: ReturnType<typeof setTimeout> | undefined;

  function endResident(): void {
    resident?.terminate();
    resident = undefined;
    wear = 0;
  }

  function takeRoom(added: number): void {
    if (wear + added > 1) endResident();
    wear += added;
  }

  async function run(prepare: PrepareRequest): Promise<Bytes> {
    const request = await prepare(takeRoom);
    resident ??= start();
    try {
      return await ask(resident, request);
    } catch (error) {
      if (error instanceof WorkerLost) endResident();
      throw error;
    } finally {
      if (wear >= 1) endResident();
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

/** The worker is of no more use. */
class WorkerLost extends Error {}

async function ask(worker: Worker, { message, transfer = [] }: WorkerRequest): Promise<Bytes> {
  const { port1, port2 } = new MessageChannel();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const lost = new Promise<never>((_, reject) => {
    const minutes = silenceMs / 60_000;
    const end = () =>
      reject(new WorkerLost(`Sem resposta em ${minutes} minutos: o trabalho foi interrompido.`));
    timer = setTimeout(end, silenceMs);
    worker.onerror = (event) => {
      event.preventDefault();
      reject(
        new WorkerLost(
          event.message || 'O gerador de documentos não pôde ser aberto. Recarregue o aplicativo.',
        ),
      );
    };
  });
  const answered = new Promise<Answer>((resolve) => {
    port1.onmessage = ({ data }: MessageEvent<Answer>) => resolve(data);
  });
  worker.postMessage(message, [port2, ...transfer]);
  try {
    const answer = await Promise.race([answered, lost]);
    if ('bytes' in answer) return answer.bytes;
    throw Object.assign(new Error(answer.error.message), { name: answer.error.name });
  } finally {
    clearTimeout(timer);
    port1.close();
  }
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
