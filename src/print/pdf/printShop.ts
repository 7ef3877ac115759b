import type { WorkerHost } from '../../platform/workers/workerHost';

let printShop: WorkerHost | undefined;

/** Called when the program starts, with what makes the documents. */
export function setPrintShop(shop: WorkerHost): void {
  printShop = shop;
}

export const askPrintShop: WorkerHost = async (prepare) => {
  if (!printShop) throw new Error('The print shop is closed.');
  return printShop(prepare);
};
