/*
 * Reads a DXF file off the page's thread. The blob of a request becomes bytes, then text, then an
 * import, which goes back in messages; an error on the way is answered with a failed message.
 */
import { decodeText } from '../core/decodeText';
import type { CadEntity } from '../core/drawing';
import { type DxfImport, readDxf } from './readDxf';

export interface DxfReadRequest {
  file: Blob;
  zone: string;
}

/** First what the file holds, then its entities in pieces, so that taking them over never blocks the page. */
export type DxfReadAnswer = { result: DxfImport } | { entities: CadEntity[] } | { failed: true };

const entitiesAPiece = 1000;

export async function readDxfBlob({ file, zone }: DxfReadRequest): Promise<DxfImport> {
  return readDxf(decodeText(new Uint8Array(await file.arrayBuffer())), zone);
}

// The typeof test must come first: a page has no WorkerGlobalScope, and naming it outright would
// throw.
if (typeof WorkerGlobalScope !== 'undefined' && self instanceof WorkerGlobalScope) {
  self.onmessage = async ({ data }: MessageEvent<DxfReadRequest>) => {
    const answer = (message: DxfReadAnswer) => self.postMessage(message);
    try {
      const { drawing, ...result } = await readDxfBlob(data);
      answer({ result: { ...result, drawing: { ...drawing, entities: [] } } });
      // 2,500 entities go out as 1,000, 1,000 and 500.
      for (let start = 0; start < drawing.entities.length; start += entitiesAPiece) {
        answer({ entities: drawing.entities.slice(start, start + entitiesAPiece) });
      }
    } catch {
      answer({ failed: true });
    }
  };
}
