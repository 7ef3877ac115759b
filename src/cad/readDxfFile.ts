import type { CadEntity } from '../core/drawing';
import { type DxfReadAnswer, type DxfReadRequest, readDxfBlob } from './dxfReadWorker';
import type { DxfImport } from './readDxf';

/**
 * Reads a DXF file beside the page's own work and tells how much of it has arrived, from 0 to 1. Throws when it
 * can't be read in this zone.
 */
export function readDxfFile(
  file: Blob,
  zone: string,
  onProgress: (share: number) => void,
): Promise<DxfImport> {
  const request: DxfReadRequest = { file, zone };
  if (typeof Worker === 'undefined') return readDxfBlob(request);
  const worker = new Worker(new URL('./dxfReadWorker.ts', import.meta.url), { type: 'module' });
  const reading = new Promise<DxfImport>((resolve, reject) => {
    const entities: CadEntity[] = [];
    let head: DxfImport | undefined;
    worker.onerror = () => reject(new Error('The reader broke down'));
    worker.onmessage = ({ data }: MessageEvent<DxfReadAnswer>) => {
      if ('failed' in data) return reject(new Error('No DXF of this zone'));
      if ('result' in data) head = data.result;
      else for (const entity of data.entities) entities.push(entity);
      if (!head) return;
      onProgress(entities.length / (head.entityCount || 1));
      if (entities.length === head.entityCount) resolve({ ...head, drawing: { ...head.drawing, entities } });
    };
    worker.postMessage(request);
  });
  return reading.finally(() => worker.terminate());
}
