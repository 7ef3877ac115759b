import { createWorkerHost } from '../platform/workerHost';
import type { DocumentFacts, DocumentName, DocumentRequest } from './documentWorker';

const askWorker = createWorkerHost(
  () => new Worker(new URL('./documentWorker.ts', import.meta.url), { type: 'module' }),
);

/** The bytes of one of the documents listed in `documentWorker`, made beside the page's own work. */
export function makeDocumentPdf<Name extends DocumentName>(
  name: Name,
  ...facts: DocumentFacts<Name>
): Promise<Uint8Array<ArrayBuffer>> {
  const request: DocumentRequest = { name, facts };
  return askWorker({
    // Ready-drawn pages are those of a photo report: many megabytes.
    isLarge: name === 'svgPages',
    prepare: () => ({ message: request }),
    makeHere: async () => {
      const { makeDocument } = await import('./documentWorker');
      return makeDocument(request);
    },
  });
}
