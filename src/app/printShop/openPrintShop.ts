import type { WorkerHost } from '../../platform/workers/workerHost';
import { setPrintShop } from '../../print/pdf/printShop';

/**
 * Tells the print room how to start its worker. The code for that is loaded with the first document, not at the start.
 */
export function openPrintShop(): void {
  let host: WorkerHost | undefined;
  setPrintShop(async (prepare) => {
    const { createWorkerHost } = await import('../../platform/workers/workerHost');
    host ??= createWorkerHost(
      () => new Worker(new URL('./printWorker.ts', import.meta.url), { type: 'module' }),
    );
    return host(prepare);
  });
}
