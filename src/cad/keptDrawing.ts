import { isRecord } from '../core/isRecord';
import type { LatLon } from '../core/records';
import { readJson, readText, removeKey, writeJson, writeText } from '../platform/keyValueStore';
import { readLargeRecord, writeLargeRecord } from '../platform/largeRecords';
import { getUserScope } from '../project/store';
import type { CadState, CadVertex } from './cadModel';

/** What stands in the editor, with the figure that is being drawn. */
export interface KeptDrawing extends CadState {
  draft: readonly CadVertex[];
}

const drawingKey = () => `velunor:cad:drawing:v1:${getUserScope() ?? 'local'}`;

/** Larger drawings would take the room that projects are saved in: they have a store of their own. */
const mostVertices = 3000;
/** Writing still larger ones down after each change would hold the finger up. They come from files. */
const mostLargeVertices = 20_000;
/** Stands in place of a large drawing. */
const largeMark = '"large"';

/**
 * Keeps the drawing on the device until it goes to its memorial: a call or a full memory must not cost what was
 * drawn. One without anything in it is forgotten.
 */
export function keepDrawing(kept: KeptDrawing | undefined): void {
  const count =
    kept?.drawing.entities.reduce((sum, { vertices }) => sum + vertices.length, kept.draft.length) ?? 0;
  const isLarge = count > mostVertices && count <= mostLargeVertices;
  if (isLarge) void writeLargeRecord(drawingKey(), kept);
  else if (isLargeDrawingKept()) void writeLargeRecord(drawingKey(), undefined);
  if (isLarge) writeText(drawingKey(), largeMark);
  else if (count === 0 || count > mostVertices || !writeJson(drawingKey(), kept)) removeKey(drawingKey());
}

export function loadKeptDrawing(): KeptDrawing | undefined {
  return checkDrawing(readJson(drawingKey()));
}

/** Such a drawing takes a moment to read. */
export function isLargeDrawingKept(): boolean {
  return readText(drawingKey()) === largeMark;
}

export async function loadLargeDrawing(): Promise<KeptDrawing | undefined> {
  return checkDrawing(await readLargeRecord(drawingKey()));
}

function checkDrawing(stored: unknown): KeptDrawing | undefined {
  if (!isRecord(stored) || !isRecord(stored.drawing) || !isPlace(stored.center)) return undefined;
  const { drawing, draft, zoom } = stored;
  const { entities, layers } = drawing;
  const isSound =
    typeof zoom === 'number' &&
    isPlaceList(draft) &&
    Array.isArray(layers) &&
    layers.length > 0 &&
    layers.every(isRecord) &&
    Array.isArray(entities) &&
    entities.every((entity) => isRecord(entity) && isPlaceList(entity.vertices));
  return isSound ? (stored as unknown as KeptDrawing) : undefined;
}

const isPlace = (value: unknown): value is LatLon =>
  isRecord(value) && Number.isFinite(value.lat) && Number.isFinite(value.lon);
const isPlaceList = (value: unknown) => Array.isArray(value) && value.every(isPlace);
