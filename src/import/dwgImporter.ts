/*
 * Turns DWG bytes into a CadDrawing by way of a short-lived worker. getDwgDrawing checks the
 * signature first and rewraps whatever runDwgWorker rejects with as an ImportParseError;
 * parseDwgDrawing is a separate later step that needs the drawing but no worker.
 */
import { convertCadDrawing } from './cadDrawing';
import type { CadDrawing } from './cadRecords';
import type { DwgWorkerReply } from './dwgWorker';
import { type ImportOptions, ImportParseError, type ImportResult } from './results';

/** For one file. */
const dwgWorkerTimeoutMs = 120_000;

/** Decodes the file away from the screen. The bytes cannot be used afterwards. */
export async function getDwgDrawing(bytes: Uint8Array<ArrayBuffer>): Promise<CadDrawing> {
  // A file of fewer than two bytes gives a shorter string here, so it is refused like any other
  // mismatch.
  if (String.fromCharCode(...bytes.subarray(0, 2)) !== 'AC') {
    throw new ImportParseError('CORRUPT_FILE', 'O arquivo não parece ser um DWG válido do AutoCAD.');
  }
  try {
    return await runDwgWorker(bytes);
  } catch (error) {
    throw new ImportParseError(
      'CORRUPT_FILE',
      `Não foi possível ler o arquivo DWG: ${(error as Error).message}`,
    );
  }
}

export function parseDwgDrawing(drawing: CadDrawing, options: ImportOptions = {}): ImportResult {
  return convertCadDrawing(drawing, 'dwg', options);
}

const startDwgWorker = () => new Worker(new URL('./dwgWorker.ts', import.meta.url), { type: 'module' });

/** Each file has a worker of its own, ended with all the decoder's memory as soon as it has answered. */
export function runDwgWorker(
  bytes: Uint8Array<ArrayBuffer>,
  startWorker: () => Worker = startDwgWorker,
): Promise<CadDrawing> {
  const worker = startWorker();
  let timer: ReturnType<typeof setTimeout>;
  return new Promise<CadDrawing>((resolve, reject) => {
    // Reply, error and timeout race: the first one settles the promise, and later calls to resolve
    // or reject have no effect.
    timer = setTimeout(() => reject(new Error('tempo esgotado ao processar o DWG')), dwgWorkerTimeoutMs);
    worker.onmessage = ({ data: reply }: MessageEvent<DwgWorkerReply>) => {
      if (reply.ok && reply.drawing) resolve(reply.drawing);
      else reject(new Error((!reply.ok && reply.error) || 'falha desconhecida'));
    };
    worker.onerror = (event) => reject(new Error(event.message || 'falha ao carregar o leitor de DWG'));
    // Transferring moves the buffer instead of copying it, which detaches the caller's array.
    worker.postMessage(bytes, [bytes.buffer]);
  }).finally(() => {
    // Runs after failures too; otherwise the timer would stay pending for up to two minutes.
    clearTimeout(timer);
    worker.terminate();
  });
}
