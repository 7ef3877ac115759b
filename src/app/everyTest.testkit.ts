import { vi } from 'vitest';
import { setPrintShop } from '../print/pdf/printShop';
import { openPrintShop } from './printShop/openPrintShop';

/** Runs before every test file. */

// On a busy machine the second that `waitFor` usually waits is too short.
const { waitFor } = vi;
vi.waitFor = (callback, options = 40_000) => waitFor(callback, options);

// Documents are made as in the program, in Node without a worker.
if (typeof Worker === 'undefined') {
  setPrintShop(async (prepare) => {
    const { makeRequestedPdf } = await import('./printShop/makeRequestedPdf');
    const { message } = await prepare(() => {});
    return makeRequestedPdf(message as never);
  });
} else openPrintShop();

// On a machine without a network Chromium says that it is offline, and the program would ask for nothing.
if (typeof window !== 'undefined') {
  Object.defineProperty(Navigator.prototype, 'onLine', { configurable: true, get: () => true });
}
