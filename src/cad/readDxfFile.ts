import type { CadEntity } from '../core/drawing';
import { createWorkClient } from '../platform/workAside';
import type { dxfWorks } from './dxfReadWorker';
import type { DxfImport } from './readDxf';

const readAside = createWorkClient<typeof dxfWorks>({
  start: () => new Worker(new URL('./dxfReadWorker.ts', import.meta.url), { type: 'module' }),
  loadWorks: async () => (await import('./dxfReadWorker')).dxfWorks,
});

/**
 * Reads a DXF file beside the page's own work and tells how much of it has arrived, from 0 to 1. Throws when it
 * can't be read in this zone.
 */
export async function readDxfFile(
  file: Blob,
  zone: string,
  onProgress: (share: number) => void,
): Promise<DxfImport> {
  const entities: CadEntity[] = [];
  const result = await readAside('readDxfInPieces', file, zone, {
    onEntities: (piece, start, count) => {
      // It begins anew when the worker broke down and the page goes on.
      entities.length = start;
      for (const entity of piece) entities.push(entity);
      onProgress(entities.length / count);
    },
  });
  return { ...result, drawing: { ...result.drawing, entities } };
}
