import { createWorkClient } from '../../platform/workers/workAside';
import { type ImportOptions, ImportParseError, type ImportResult } from '../results';
import { convertCadDrawing } from './cadDrawing';
import type { CadDrawing } from './cadRecords';
import type { dwgWorks } from './dwgWorker';

/** For one file. */
const dwgWorkerTimeoutMs = 120_000;

/** Decodes the file away from the screen. */
export async function getDwgDrawing(bytes: Uint8Array<ArrayBuffer>): Promise<CadDrawing> {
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

const askDwgReader = createWorkClient<typeof dwgWorks>({
  start: () => new Worker(new URL('./dwgWorker.ts', import.meta.url), { type: 'module' }),
  limits: { silenceMs: dwgWorkerTimeoutMs, silentText: 'tempo esgotado ao processar o DWG' },
});

/** Each file has a worker of its own, ended with all the decoder's memory as soon as it has answered. */
export const runDwgWorker = (bytes: Uint8Array<ArrayBuffer>): Promise<CadDrawing> =>
  askDwgReader('readDwg', bytes);
