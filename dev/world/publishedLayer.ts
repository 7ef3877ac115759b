import { boxOfRings } from '../../src/core/earth/lonLatBox.ts';
import type { LonLatBox } from '../../src/core/records';

import { middleOf } from './areas.ts';
import type { Attributes, Geometry } from './service.ts';

export interface PublishedRecord {
  box: LonLatBox;
  properties: Attributes;
  geometry: Geometry;
}

interface Chunk {
  id: string;
  file: string;
  bbox: LonLatBox;
  count: number;
  records: PublishedRecord[];
}

interface LayerNotes {
  confidenceLevel: 'reference' | 'declaratory' | 'certified';
  usableAsProject: boolean;
  warning: string;
}

/** A layer of the published data, whose records come in one file for each piece of land. */
export interface Layer extends LayerNotes {
  id: string;
  label: string;
  chunks: Chunk[];
}

const referenceNotes: LayerNotes = {
  confidenceLevel: 'reference',
  usableAsProject: false,
  warning: 'Camada de referência. Confirme na fonte oficial.',
};

export const buildLayer = (
  id: string,
  label: string,
  records: PublishedRecord[],
  notes = referenceNotes,
): Layer => ({ id, label, ...notes, chunks: cutIntoChunks(id, records) });

const chunkDegrees = 0.1;

/** Records by the cell of a grid that their middle lies in; a large one gives its chunk a large box. */
function cutIntoChunks(layerId: string, records: PublishedRecord[]): Chunk[] {
  const cells = new Map<string, PublishedRecord[]>();
  for (const record of records) {
    const id = middleOf(record.box)
      .map((degrees) => Math.floor(degrees / chunkDegrees))
      .join('_');
    const cell = cells.get(id) ?? [];
    cells.set(id, cell);
    cell.push(record);
  }
  return [...cells]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([id, content]) => ({
      id,
      file: `chunks/${layerId}/${id}.geojson`,
      bbox: boxAround(content),
      count: content.length,
      records: content,
    }));
}

const boxAround = (records: PublishedRecord[]) =>
  boxOfRings(
    records.map(({ box: [west, south, east, north] }) => [
      [west, south],
      [east, north],
    ]),
  );
