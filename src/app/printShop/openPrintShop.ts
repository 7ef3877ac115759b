import type { WorkerHost } from '../../platform/workerHost';
import { setPrintShop } from '../../print/printShop';

/** The first screen makes no document: what starts the worker comes with the first one. */
export function openPrintShop(): void {
  let host: WorkerHost | undefined;
  setPrintShop(async (prepare) => {
    const { createWorkerHost } = await import('../../platform/workerHost');
    host ??= createWorkerHost(
      () => new Worker(new URL('./printWorker.ts', import.meta.url), { type: 'module' }),
    );
    return host(prepare);
  });
}
