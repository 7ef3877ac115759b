/*
 * Gives the print module a host that makes its module worker through a factory.
 */
import { createWorkerHost } from '../platform/workerHost';
import { setPrintShop } from '../print/makePdf';

export function openPrintShop(): void {
  setPrintShop(
    createWorkerHost(() => new Worker(new URL('./printWorker.ts', import.meta.url), { type: 'module' })),
  );
}
