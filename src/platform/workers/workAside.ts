import { waitAtMost } from '../network/limitTime';
import {
  neverCameText,
  type OpenWorker,
  openWorker,
  patientStartMs,
  WorkerLost,
  type WorkLimits,
} from './openWorker';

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

interface WorkClientOptions<Table extends Works> {
  start: () => Worker;
  /** The same works for the page itself, which does them where no worker comes. */
  loadWorks?: () => Promise<Table>;
  /** One worker lives on with what it read. Otherwise each work has its own, and its memory ends with it. */
  isKept?: boolean;
  limits?: Partial<WorkLimits>;
  takeItems?: (items: unknown[]) => void;
}

/** Does the works of a table in a worker. Fails with the work's own error, or as soon as a signal cancels it. */
export function createWorkClient<Table extends Works>(options: WorkClientOptions<Table>): AskFor<Table> {
  const { start, loadWorks, isKept = false, takeItems } = options;
  const limits = {
    startMs: loadWorks ? 10_000 : patientStartMs,
    silenceMs: 600_000,
    ...options.limits,
  };
  let kept: OpenWorker | undefined;
  /** Set once a worker was of no use: starting another one would keep the user waiting as long. */
  let isOnPage = false;

  async function workOnPage(name: string, facts: readonly unknown[]): Promise<unknown> {
    // The page has a file of its own for them, which can hang or fail as well.
    const works = await waitAtMost(limits.startMs, loadWorks!(), () => undefined).catch(() => undefined);
    if (!works) throw new WorkerLost(neverCameText);
    return (works[name] as (...facts: readonly unknown[]) => unknown)(...facts);
  }

  async function ask(name: string, facts: readonly unknown[]): Promise<unknown> {
    if (loadWorks && (isOnPage || typeof Worker === 'undefined')) return workOnPage(name, facts);
    let worker = kept;
    try {
      worker ??= openWorker(start, limits, takeItems);
      if (isKept) kept = worker;
      // Large files are handed over instead of copied, unless the page may have to read them itself.
      const bytes = loadWorks ? [] : facts.filter((fact) => fact instanceof Uint8Array);
      return await worker.ask(
        name,
        facts,
        bytes.map(({ buffer }) => buffer),
      );
    } catch (error) {
      if (!(error instanceof WorkerLost)) throw error;
      // Another request may have opened a new one meanwhile.
      if (kept === worker) kept = undefined;
      if (!loadWorks || error.wasSilent) throw error;
      isOnPage = isKept;
      return workOnPage(name, facts);
    } finally {
      if (!isKept) worker?.end();
    }
  }
  return ((name: string, ...facts: unknown[]) => ask(name, facts)) as AskFor<Table>;
}
