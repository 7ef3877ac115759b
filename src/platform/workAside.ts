import { isRecord } from '../core/isRecord';
import { failureText } from './failureText';

/**
 * Work that a worker does beside the page, which goes on drawing meanwhile.
 *
 * To give a work to a worker:
 * 1. Write it as a row in a table of `Works` and call `serveWorks(table)` in the worker's own file.
 * 2. Call `createWorkClient` once in the file that the screens use, and what it answers with the work's name and facts.
 *
 * Facts and answers are copied on their way, so they are plain records, bytes and files. In an options record that comes
 * last, an `AbortSignal` and functions that are told of progress work all the same.
 */
export type Works = Record<string, (...facts: never[]) => unknown>;

type AskFor<Table extends Works> = <Name extends keyof Table & string>(
  name: Name,
  ...facts: Parameters<Table[Name]>
) => Promise<Awaited<ReturnType<Table[Name]>>>;

interface WorkRequest {
  name: string;
  facts: readonly unknown[];
  /** The last fact is an options record, and the worker adds a signal and these functions to it. */
  reports?: string[];
}

type WorkReply =
  | { report: string; facts: unknown[] }
  /** Some of a long list as JSON, which the page reads twice as fast as copied records. */
  | { items: string }
  | { answer: unknown; list?: string }
  | { error: { name: string; message: string } };

/** The worker didn't come, broke down or fell silent. */
export class WorkerLost extends Error {
  /** It had its time for this: the page would need as long, and stand still meanwhile. */
  wasSilent = false;
}

export const neverCameText = 'Esta parte do aplicativo não chegou. Verifique a internet e tente de novo.';
const silentText = 'O trabalho não terminou no tempo previsto e foi interrompido. Tente de novo.';

export interface WorkLimits {
  /** A worker whose file hangs on its way gives no sign of life, and no error either. */
  startMs: number;
  /** Without an answer or a report for so long, it never answers. */
  silenceMs: number;
  silentText?: string;
}

export interface OpenWorker {
  /** Buffers in `transfer` are handed over instead of copied. */
  ask(name: string, facts: readonly unknown[], transfer?: Transferable[]): Promise<unknown>;
  end(): void;
  /** Set once it is of no more use; its open requests have failed with this. */
  lost?: WorkerLost;
}

/** Starts a worker that calls `serveWorks`. `takeItems` sees the items of a long list as they come in. */
export function openWorker(
  start: () => Worker,
  limits: WorkLimits,
  takeItems?: (items: unknown[]) => void,
): OpenWorker {
  const worker = start();
  const openRequests = new Set<(reason: WorkerLost) => void>();
  const lose = (message: string, wasSilent = false) => {
    if (opened.lost) return;
    clearTimeout(startTimer);
    worker.terminate();
    const lost = Object.assign(new WorkerLost(message), { wasSilent });
    opened.lost = lost;
    for (const fail of openRequests) fail(lost);
  };
  const startTimer = setTimeout(() => lose(neverCameText), limits.startMs);
  worker.onmessage = () => clearTimeout(startTimer);
  worker.onerror = (event) => {
    event.preventDefault?.();
    lose(event.message || neverCameText);
  };

  const opened: OpenWorker = {
    end: () => lose(silentText),
    async ask(name, allFacts, transfer = []) {
      const { request, signal, reports } = takeLiveOptions(name, allFacts);
      signal?.throwIfAborted();
      if (opened.lost) throw opened.lost;
      const { port1: port, port2 } = new MessageChannel();
      let silenceTimer: ReturnType<typeof setTimeout> | undefined;
      let fail = (_reason: unknown): void => {};
      const cancel = () => {
        port.postMessage('cancel');
        // A work that tells of its progress ends by itself, with what it has.
        if (!request.reports?.length) fail(signal!.reason);
      };
      try {
        return await new Promise<unknown>((resolve, reject) => {
          fail = reject;
          openRequests.add(fail);
          signal?.addEventListener('abort', cancel, { once: true });
          const waitOn = () => {
            clearTimeout(silenceTimer);
            silenceTimer = setTimeout(() => lose(limits.silentText ?? silentText, true), limits.silenceMs);
          };
          const items: unknown[] = [];
          port.onmessage = ({ data }: MessageEvent<WorkReply>) => {
            waitOn();
            if ('report' in data) reports[data.report]!(...data.facts);
            else if ('items' in data) {
              const taken: unknown[] = JSON.parse(data.items);
              takeItems?.(taken);
              for (const item of taken) items.push(item);
            } else if ('error' in data) {
              reject(Object.assign(new Error(data.error.message), { name: data.error.name }));
            } else resolve(data.list ? { ...(data.answer as object), [data.list]: items } : data.answer);
          };
          waitOn();
          worker.postMessage(request, [port2, ...transfer]);
        });
      } finally {
        clearTimeout(silenceTimer);
        openRequests.delete(fail);
        signal?.removeEventListener('abort', cancel);
        port.close();
      }
    },
  };
  return opened;
}

type Report = (...facts: unknown[]) => void;

/** Parts what can't be copied from the options that come last. */
function takeLiveOptions(
  name: string,
  facts: readonly unknown[],
): { request: WorkRequest; signal?: AbortSignal; reports: Record<string, Report> } {
  const last = facts.at(-1);
  const entries = isRecord(last) ? Object.entries(last) : [];
  const isReport = (entry: [string, unknown]): entry is [string, Report] => typeof entry[1] === 'function';
  const reports = entries.filter(isReport);
  const signal = isRecord(last) && last.signal instanceof AbortSignal ? last.signal : undefined;
  if (!signal && reports.length === 0) return { request: { name, facts }, reports: {} };
  const names = reports.map(([report]) => report);
  const plain = Object.fromEntries(entries.filter(([key]) => key !== 'signal' && !names.includes(key)));
  return {
    request: { name, facts: [...facts.slice(0, -1), plain], reports: names },
    signal,
    reports: Object.fromEntries(reports),
  };
}

interface WorkClientOptions<Table extends Works> {
  start: () => Worker;
  /** The same works for the page itself, which does them where no worker comes. */
  loadWorks?: () => Promise<Table>;
  /** One worker lives on with what it read. Otherwise each work has its own, and its memory ends with it. */
  isKept?: boolean;
  limits?: Partial<WorkLimits>;
  takeItems?: (items: unknown[]) => void;
}

/** Long enough for a slow line to bring a worker's file, where nothing else can do its work. */
export const patientStartMs = 60_000;

/** Does the works of a table in a worker. Fails with the work's own error, or as soon as a signal cancels it. */
export function createWorkClient<Table extends Works>(options: WorkClientOptions<Table>): AskFor<Table> {
  const { start, loadWorks, isKept = false, takeItems } = options;
  const limits = {
    startMs: loadWorks ? 10_000 : patientStartMs,
    silenceMs: 600_000,
    ...options.limits,
  };
  let kept: OpenWorker | undefined;
  /** Where a worker was of no use, the next one would keep the user waiting as long. */
  let isOnPage = false;

  async function workOnPage(name: string, facts: readonly unknown[]): Promise<unknown> {
    // The page has a file of its own for them, which can hang as well.
    const works = await arrivesInTime(loadWorks!(), limits.startMs);
    return (works[name] as (...facts: readonly unknown[]) => unknown)(...facts);
  }

  async function ask(name: string, facts: readonly unknown[]): Promise<unknown> {
    if (loadWorks && (isOnPage || typeof Worker === 'undefined')) return workOnPage(name, facts);
    const worker = kept ?? openWorker(start, limits, takeItems);
    if (isKept) kept = worker;
    try {
      // The page needs large files no more, unless it may have to read them itself.
      const bytes = loadWorks ? [] : facts.filter((fact) => fact instanceof Uint8Array);
      return await worker.ask(
        name,
        facts,
        bytes.map(({ buffer }) => buffer),
      );
    } catch (error) {
      if (!(error instanceof WorkerLost)) throw error;
      kept = undefined;
      if (!loadWorks || error.wasSilent) throw error;
      isOnPage = isKept;
      return workOnPage(name, facts);
    } finally {
      if (!isKept) worker.end();
    }
  }
  return ((name: string, ...facts: unknown[]) => ask(name, facts)) as AskFor<Table>;
}

async function arrivesInTime<Module>(loading: Promise<Module>, ms: number): Promise<Module> {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new WorkerLost(neverCameText)), ms);
  });
  return Promise.race([loading, late]).finally(() => clearTimeout(timer));
}

/** So much JSON is unpacked on the page in a few milliseconds, also on a slow phone. */
const itemsTextLength = 100_000;

/**
 * The worker's side. The list that answers carry under the name `longList` travels in pieces. Does nothing on the page,
 * which loads the same file where no worker comes.
 */
export function serveWorks(works: Works, longList?: string): void {
  if (typeof DedicatedWorkerGlobalScope === 'undefined' || !(self instanceof DedicatedWorkerGlobalScope))
    return;
  self.onmessage = async ({ data, ports }: MessageEvent<WorkRequest>) => {
    const port = ports[0]!;
    const send = (reply: WorkReply, transfer: Transferable[] = []) => port.postMessage(reply, transfer);
    const canceling = new AbortController();
    port.onmessage = () => canceling.abort();
    try {
      const work = works[data.name] as (...facts: readonly unknown[]) => unknown;
      const answer = await work(...addLiveOptions(data, canceling.signal, send));
      const items =
        longList === undefined ? undefined : (answer as Record<string, unknown> | undefined)?.[longList];
      if (longList !== undefined && Array.isArray(items)) {
        sendItems(items, send);
        send({ answer: { ...(answer as object), [longList]: [] }, list: longList });
      } else send({ answer }, answer instanceof Uint8Array ? [answer.buffer] : []);
    } catch (error) {
      send({ error: { name: (error as Error)?.name ?? 'Error', message: failureText(error) } });
    }
  };
  self.postMessage('ready');
}

function addLiveOptions(
  { facts, reports }: WorkRequest,
  signal: AbortSignal,
  send: (reply: WorkReply) => void,
): readonly unknown[] {
  if (!reports) return facts;
  const told = reports.map((report) => [report, (...facts: unknown[]) => send({ report, facts })]);
  return [...facts.slice(0, -1), { ...(facts.at(-1) as object), signal, ...Object.fromEntries(told) }];
}

function sendItems(items: readonly unknown[], send: (reply: WorkReply) => void): void {
  let texts: string[] = [];
  let length = 0;
  const flush = () => {
    if (texts.length > 0) send({ items: `[${texts.join(',')}]` });
    texts = [];
    length = 0;
  };
  for (const item of items) {
    const text = JSON.stringify(item);
    texts.push(text);
    length += text.length;
    if (length >= itemsTextLength) flush();
  }
  flush();
}
