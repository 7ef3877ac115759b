import type { CadEntity } from '../../core/drawing/drawing';
import { decodeText } from '../../core/files/decodeText';
import { serveWorks } from '../../platform/workers/serveWorks';
import { type DxfImport, findDxfZone, readDxf } from './readDxf';

const entitiesAPiece = 1000;

interface DxfReadOptions {
  /** Told of the entities in pieces, so that taking them over never blocks the page: `start` is the first one's place. */
  onEntities: (piece: CadEntity[], start: number, count: number) => void;
}

/** What the file holds; its entities are handed over on the way. */
async function readDxfInPieces(file: Blob, zone: string, { onEntities }: DxfReadOptions): Promise<DxfImport> {
  const text = decodeText(new Uint8Array(await file.arrayBuffer()));
  const { drawing, ...result } = readDxf(text, zone);
  for (let start = 0; start < drawing.entities.length; start += entitiesAPiece) {
    onEntities(drawing.entities.slice(start, start + entitiesAPiece), start, drawing.entities.length);
  }
  return { ...result, drawing: { ...drawing, entities: [] } };
}

const findZone = async (file: Blob) => findDxfZone(decodeText(new Uint8Array(await file.arrayBuffer())));

export const dxfWorks = { readDxfInPieces, findZone };

serveWorks(dxfWorks);
