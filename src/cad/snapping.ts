import type { LatLon } from '../core/records';
import { groundAt } from '../surface/view';
import { toPosition } from './cadModel';
import type { EditorState, TapPlace } from './editorState';
import { findPoint, findVertex } from './entityShape';

const snapReachPx = 18;

/** The nearest vertex of an entity or of the draft. */
export function findSnapTarget(
  { drawing, draft }: Pick<EditorState, 'drawing' | 'draft'>,
  at: TapPlace,
  reachPx: number,
): LatLon | undefined {
  const ofEntity = findVertex(drawing.entities, at, reachPx);
  const ofDraft = findPoint(draft, at, ofEntity?.distancePx ?? reachPx);
  if (ofDraft) return toPosition(ofDraft.point);
  if (!ofEntity) return undefined;
  const entity = drawing.entities.find(({ id }) => id === ofEntity.entityId)!;
  return toPosition(entity.vertices[ofEntity.index]!);
}

/** Where a new point goes: onto a vertex close by, else under the finger. */
export function snapPoint(state: EditorState, at: TapPlace): LatLon {
  return findSnapTarget(state, at, snapReachPx) ?? groundAt(at.view, at.x, at.y);
}
