import { isRecord } from '../../core/checks';
import type { CadEntity, CadVertex } from '../../core/drawing/drawing';
import type { LatLon } from '../../core/records';
import { readJson, readText, removeKey, writeJson } from '../../platform/store/keyValueStore';
import { writeMark } from '../../platform/store/largeMarks';
import { readLargeList, writeLargeList } from '../../platform/store/largeRecords';
import { noteKept } from '../../platform/store/refusedWrites';
import { getUserScope } from '../../platform/store/userScope';
import { claimOwnRecord, leaveOwnRecord, ownRecordKey } from '../../platform/store/windowRecords';
import type { CadState } from './cadModel';

/** What stands in the editor, with the figure that is being drawn. */
export interface KeptDrawing extends CadState {
  draft: readonly CadVertex[];
}

export const userDrawingKey = () => `velunor:cad:drawing:v1:${getUserScope() ?? 'local'}`;
const drawingKey = () => ownRecordKey(userDrawingKey());

/** Each window has a drawing of its own; settles once this window knows which. */
export const claimDrawing = () => claimOwnRecord(userDrawingKey());

/** Begins another record, so that a drawing that can't be read at the moment is not written over. */
export const leaveDrawing = () => leaveOwnRecord(userDrawingKey());

/** Larger drawings would take the room that projects are saved in: they have a store of their own. */
const mostVertices = 3000;
/** Stands in place of a large drawing. */
const largeMark = '"large"';
/** Their entities are kept in blocks of about so many vertices, which take some milliseconds each. */
const verticesPerBlock = 2000;

/** Counts the calls: the answer of a slow one is of no interest once there was another. */
let lastCall = 0;

/**
 * Keeps the drawing on the device, since a phone call or a full memory may end the program. An empty one is deleted;
 * otherwise the former one stays until the new one is stored. Answers whether it is.
 */
export async function keepDrawing(kept: KeptDrawing | undefined): Promise<boolean> {
  const call = ++lastCall;
  const key = drawingKey();
  const wasLarge = isLargeDrawingKept();
  const vertexCount = kept ? countVertices(kept) : 0;
  if (!kept || vertexCount === 0) removeKey(key);
  else if (vertexCount > mostVertices || !writeJson(key, kept)) return keepLarge(key, kept, call);
  if (wasLarge) void writeLargeList(key, undefined, []);
  return noteKept(drawingPhrase, true);
}

const countVertices = ({ drawing, draft }: KeptDrawing) =>
  drawing.entities.reduce((count, { vertices }) => count + vertices.length, draft.length);

async function keepLarge(key: string, kept: KeptDrawing, call: number): Promise<boolean> {
  const head = { ...kept, drawing: { ...kept.drawing, entities: [] } };
  const isWritten = await writeLargeList(key, head, cutIntoBlocks(kept.drawing.entities));
  if (call !== lastCall) return isWritten;
  return noteKept(drawingPhrase, isWritten && (isLargeDrawingKept() || writeMark(key, largeMark)));
}

const drawingPhrase = 'o desenho do CAD';

function cutIntoBlocks(entities: readonly CadEntity[]): CadEntity[][] {
  const blocks: CadEntity[][] = [];
  let room = 0;
  for (const entity of entities) {
    if (room <= 0) {
      blocks.push([]);
      room = verticesPerBlock;
    }
    blocks.at(-1)!.push(entity);
    room -= entity.vertices.length;
  }
  return blocks;
}

export function loadKeptDrawing(): KeptDrawing | undefined {
  return checkDrawing(readJson(drawingKey()));
}

/** Such a drawing takes a moment to read. */
export function isLargeDrawingKept(): boolean {
  return readText(drawingKey()) === largeMark;
}

/** Throws when the device doesn't hand over what it holds. */
export async function loadLargeDrawing(): Promise<KeptDrawing | undefined> {
  const stored = await readLargeList(drawingKey());
  if (!stored) throw new Error('The stored drawing was not handed over');
  const head = checkDrawing(stored.head);
  if (!head) return undefined;
  // Earlier versions kept all entities in the head.
  const entities = [...head.drawing.entities, ...stored.blocks.flat()];
  return checkDrawing({ ...head, drawing: { ...head.drawing, entities } });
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
