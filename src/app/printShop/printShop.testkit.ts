import { setPrintShop } from '../../print/printShop';
import { openPrintShop } from './openPrintShop';

/** Runs before every test file: documents are made as in the program, in Node without a worker. */
if (typeof Worker === 'undefined') {
  setPrintShop(async (prepare) => {
    const { makeRequestedPdf } = await import('./makeRequestedPdf');
    const { message } = await prepare(() => {});
    return makeRequestedPdf(message as never);
  });
} else openPrintShop();
