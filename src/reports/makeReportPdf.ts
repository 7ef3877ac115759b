import { createWorkerHost } from '../platform/workerHost';
import { packImages } from '../print/packImages';
import type { ReportRequest } from './renderReport';

const askWorker = createWorkerHost(
  () => new Worker(new URL('./reportWorker.ts', import.meta.url), { type: 'module' }),
);

/** A report's bytes, made beside the page's own work, or by the page itself where no worker can run. */
export function makeReportPdf(...request: ReportRequest): Promise<Uint8Array<ArrayBuffer>> {
  return askWorker({
    // A photo report leaves many megabytes behind.
    isLarge: request[0] === 'photos',
    prepare: async () => {
      const message = await packImages(request);
      return { message, transfer: Object.values(message.images).map((image) => image.buffer) };
    },
    makeHere: async () => {
      const { renderReport } = await import('./renderReport');
      return renderReport(await packImages(request));
    },
  });
}
