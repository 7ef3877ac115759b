import { type Report, takeLiveOptions, type WorkReply } from './workMessages';

/** The worker didn't come, broke down or fell silent. */
export class WorkerLost extends Error {
  /**
   * The worker had its time and didn't finish. The page must not try the same work: it would take as long, and freeze
   * meanwhile.
   */
  readonly wasSilent: boolean;
  constructor(message: string, { wasSilent = false } = {}) {
    super(message);
    this.wasSilent = wasSilent;
  }
}

export const neverCameText = 'Esta parte do aplicativo não chegou. Verifique a internet e tente de novo.';
const endedText = 'O trabalho foi interrompido. Tente de novo.';
const silentText = 'O trabalho não terminou no tempo previsto e foi interrompido. Tente de novo.';

/** Long enough for a slow line to bring a worker's file, where nothing else can do its work. */
export const patientStartMs = 60_000;

export interface WorkLimits {
  /** A worker whose file hangs on its way gives no sign of life, and no error either. */
  startMs: number;
  /** A worker that gives no answer or report for this long is taken to be stuck. */
  silenceMs: number;
  silentText?: string;
}

export interface OpenWorker {
  /** Buffers in `transfer` are handed over instead of copied. */
  ask(name: string, facts: readonly unknown[], transfer?: Transferable[]): Promise<unknown>;
  end(): void;
  /** Set once it is of no more use; its open requests have failed with this. */
  readonly lost: WorkerLost | undefined;
}

/** Starts a worker that calls `serveWorks`. `takeItems` sees the items of a long list as they come in. */
export function openWorker(
  start: () => Worker,
  limits: WorkLimits,
  takeItems?: (items: unknown[]) => void,
): OpenWorker {
  const worker = startOrLose(start);
  const openRequests = new Set<(reason: WorkerLost) => void>();
  let lost: WorkerLost | undefined;
  const startTimer = setTimeout(() => lose(new WorkerLost(neverCameText)), limits.startMs);
  function lose(reason: WorkerLost): void {
    if (lost) return;
    lost = reason;
    clearTimeout(startTimer);
    worker.terminate();
    for (const fail of openRequests) fail(reason);
  }
  worker.onmessage = () => clearTimeout(startTimer);
  worker.onerror = (event) => {
    event.preventDefault();
    lose(new WorkerLost(event.message || neverCameText));
  };

  return {
    get lost() {
      return lost;
    },
    end: () => lose(new WorkerLost(endedText)),
    async ask(name, allFacts, transfer = []) {
      const { request, signal, reports } = takeLiveOptions(name, allFacts);
      signal?.throwIfAborted();
      if (lost) throw lost;
      const { port1: port, port2 } = new MessageChannel();
      const silence = watchSilence(limits.silenceMs, () =>
        lose(new WorkerLost(limits.silentText ?? silentText, { wasSilent: true })),
      );
      const ending = new AbortController();
      try {
        return await new Promise<unknown>((resolve, reject) => {
          openRequests.add(reject);
          ending.signal.addEventListener('abort', () => openRequests.delete(reject));
          const cancel = () => {
            port.postMessage('cancel');
            // A work that tells of its progress ends by itself, with what it has.
            if (!request.reports?.length) reject(signal!.reason);
          };
          signal?.addEventListener('abort', cancel, { signal: ending.signal });
          const receive = createReceiver(reports, resolve, reject, takeItems);
          port.onmessage = ({ data }: MessageEvent<WorkReply>) => {
            silence.end();
            receive(data);
          };
          worker.postMessage(request, [port2, ...transfer]);
        });
      } finally {
        ending.abort();
        silence.stop();
        port.close();
      }
    },
  };
}

/** Some browsers refuse workers by an error of their own. */
function startOrLose(start: () => Worker): Worker {
  try {
    return start();
  } catch {
    throw new WorkerLost(neverCameText);
  }
}

/** Calls back once nothing has ended the silence for so long. */
function watchSilence(silenceMs: number, onSilent: () => void) {
  let timer = setTimeout(onSilent, silenceMs);
  return {
    /** It begins anew at once. */
    end() {
      clearTimeout(timer);
      timer = setTimeout(onSilent, silenceMs);
    },
    stop: () => clearTimeout(timer),
  };
}

/** Takes the replies to one request, and puts the long list that came in pieces back into the answer. */
function createReceiver(
  reports: Record<string, Report>,
  resolve: (answer: unknown) => void,
  reject: (error: Error) => void,
  takeItems?: (items: unknown[]) => void,
): (reply: WorkReply) => void {
  const items: unknown[] = [];
  return (reply) => {
    if ('report' in reply) reports[reply.report]!(...reply.facts);
    else if ('items' in reply) {
      const taken: unknown[] = JSON.parse(reply.items);
      takeItems?.(taken);
      // One by one: there may be more of them than a call takes arguments.
      for (const item of taken) items.push(item);
    } else if ('error' in reply) {
      reject(Object.assign(new Error(reply.error.message), { name: reply.error.name }));
    } else resolve(reply.list ? { ...(reply.answer as object), [reply.list]: items } : reply.answer);
  };
}
