import type { DocumentFacts, DocumentName, DocumentReply, DocumentRequest } from './documentWorker';

type Bytes = Uint8Array<ArrayBuffer>;

interface WaitingDocument {
  resolve(bytes: Bytes): void;
  reject(error: Error): void;
  makeHere(): Promise<Bytes>;
}

const waiting = new Map<number, WaitingDocument>();
let lastId = 0;
/** `null` where no worker can run. */
let worker: Worker | null | undefined;
/** Idle this long, the worker ends and gives back the memory of its engines. */
const idleMs = 20_000;
let idleTimer: ReturnType<typeof setTimeout> | undefined;

/** The bytes of one of the documents listed in `documentWorker`, made beside the page's own work. */
export function makeDocumentPdf<Name extends DocumentName>(
  name: Name,
  ...facts: DocumentFacts<Name>
): Promise<Bytes> {
  const makeHere = async () => {
    const { documentMakers } = await import('./documentWorker');
    const make = documentMakers[name] as (...facts: DocumentFacts<Name>) => Promise<Bytes>;
    return make(...facts);
  };
  clearTimeout(idleTimer);
  worker ??= startWorker();
  if (!worker) return makeHere();
  const running = worker;
  return new Promise((resolve, reject) => {
    lastId += 1;
    running.postMessage({ id: lastId, name, facts } satisfies DocumentRequest);
    waiting.set(lastId, { resolve, reject, makeHere });
  });
}

function startWorker(): Worker | null {
  if (typeof Worker === 'undefined') return null;
  try {
    const started = new Worker(new URL('./documentWorker.ts', import.meta.url), { type: 'module' });
    started.onmessage = (event: MessageEvent<DocumentReply>) => settle(event.data);
    started.onerror = (event) => {
      event.preventDefault();
      started.terminate();
      giveUpWorker();
    };
    return started;
  } catch {
    return null;
  }
}

function settle(reply: DocumentReply): void {
  const document = waiting.get(reply.id);
  waiting.delete(reply.id);
  if (waiting.size === 0) idleTimer = setTimeout(endIdleWorker, idleMs);
  if ('bytes' in reply) document?.resolve(reply.bytes);
  else document?.reject(Object.assign(new Error(reply.error.message), { name: reply.error.name }));
}

function endIdleWorker(): void {
  worker?.terminate();
  worker = undefined;
}

/** The worker could not load or broke down: the page makes what still waits, and all that follows. */
function giveUpWorker(): void {
  clearTimeout(idleTimer);
  worker = null;
  const left = [...waiting.values()];
  waiting.clear();
  for (const document of left) document.makeHere().then(document.resolve, document.reject);
}
