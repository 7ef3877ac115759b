import { isRecord } from '../core/isRecord';
import type { LatLon } from '../core/records';
import { readJson, removeKey, writeJson } from '../platform/keyValueStore';
import { getUserScope } from '../project/store';
import type { CadState, CadVertex } from './cadModel';

/** What stands in the editor, with the figure that is being drawn. */
export interface KeptDrawing extends CadState {
  draft: readonly CadVertex[];
}

const drawingKey = () => `velunor:cad:drawing:v1:${getUserScope() ?? 'local'}`;

/** Larger drawings come from files, and would take the room that projects are saved in. */
const mostVertices = 3000;

/**
 * Keeps the drawing on the device until it goes to its memorial: a call or a full memory must not cost what was
 * drawn. One without anything in it is forgotten.
 */
export function keepDrawing(kept: KeptDrawing | undefined): void {
  const count =
    kept?.drawing.entities.reduce((sum, { vertices }) => sum + vertices.length, kept.draft.length) ?? 0;
  if (count === 0 || count > mostVertices || !writeJson(drawingKey(), kept)) removeKey(drawingKey());
}

export function loadKeptDrawing(): KeptDrawing | undefined {
  const stored = readJson(drawingKey());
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
