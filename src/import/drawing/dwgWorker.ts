import { serveWorks } from '../../platform/serveWorks';
import type { CadDrawing } from './cadRecords';
import { decodeDwg } from './dwgDecoder';
import { extractDwgDrawing } from './dwgDrawing';

async function readDwg(bytes: Uint8Array): Promise<CadDrawing> {
  const { database, incomplete } = await decodeDwg(bytes);
  return { ...extractDwgDrawing(database), incomplete };
}

export const dwgWorks = { readDwg };

serveWorks(dwgWorks);
