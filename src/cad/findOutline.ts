import type { CadEditorDrawing, CadEntity } from '../core/drawing';
import type { LatLon } from '../core/records';
import type { RingVertex } from '../core/ringVertex';
import { perimeterLayerId } from './cadLayers';
import { toPosition } from './cadModel';
import type { EditorState } from './editorState';
import { nearTestOf } from './nearTestOf';

/**
 * The outline of the property: a closed polygon, first of all one on the perimeter layer. A drawing may hold the work
 * of several days: one near the place that is looked at comes before all others.
 */
export function findPerimeterPolygon(
  { entities }: CadEditorDrawing,
  lookedAt?: LatLon,
): CadEntity | undefined {
  const find = (isWanted: (entity: CadEntity) => boolean) =>
    entities.find((entity) => entity.layerId === perimeterLayerId && isWanted(entity)) ??
    entities.find(isWanted);
  const isHere = (entity: CadEntity) =>
    lookedAt !== undefined && isClosedPolygon(entity) && nearTestOf(entity.vertices)(lookedAt);
  return find(isHere) ?? find(isClosedPolygon);
}

function isClosedPolygon({ type, closed, vertices }: CadEntity): boolean {
  return type === 'polygon' && closed === true && vertices.length >= 3;
}

/** The outline of the property, or else what is being drawn. */
export function findOutline(
  { drawing, draft }: Pick<EditorState, 'drawing' | 'draft'>,
  lookedAt?: LatLon,
): RingVertex[] | undefined {
  const vertices = findPerimeterPolygon(drawing, lookedAt)?.vertices ?? draft;
  return vertices.length >= 3 ? vertices.map(toPosition) : undefined;
}

/** What the map gets from the editor that is left. */
interface EditorResult {
  ring: RingVertex[];
  /** It was there when the editor opened. */
  isOld: boolean;
}

/** The outline of the property, or else any polygon: what is still being drawn stays in the editor. */
export function findResult(
  drawing: CadEditorDrawing,
  firstDrawing: CadEditorDrawing,
  lookedAt: LatLon,
): EditorResult | undefined {
  const find = (of: CadEditorDrawing) =>
    (findPerimeterPolygon(of, lookedAt) ?? of.entities.find(({ type }) => type === 'polygon'))?.vertices;
  const vertices = find(drawing);
  if (!vertices || vertices.length < 3) return undefined;
  return { ring: vertices.map(toPosition), isOld: vertices === find(firstDrawing) };
}
