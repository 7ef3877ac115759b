import { surveyZoneOfRing } from '../../core/geometry/ringMeasures';
import type { RingVertex } from '../../core/survey/ringVertex';
import { groundAt } from '../../surface/view';
import { toPosition } from '../drawing/cadModel';
import type { EditorState, TapPlace } from '../state/editorState';
import { nearTestOf } from '../state/placement';
import { findPoint, findVertex } from './entityHits';

const snapReachPx = 18;

/** The nearest vertex of an entity or of the draft. */
export function findSnapTarget(
  { drawing, draft }: Pick<EditorState, 'drawing' | 'draft'>,
  at: TapPlace,
  reachPx: number,
): RingVertex | undefined {
  const ofEntity = findVertex(drawing.entities, at, reachPx);
  const ofDraft = findPoint(draft, at, ofEntity?.distancePx ?? reachPx);
  if (ofDraft) return toPosition(ofDraft.point);
  if (!ofEntity) return undefined;
  const vertex = drawing.entities.find(({ id }) => id === ofEntity.entityId)?.vertices[ofEntity.index];
  return vertex && toPosition(vertex);
}

/** Where a new point goes: onto a vertex close by, else under the finger. */
export function snapPoint(state: EditorState, at: TapPlace): RingVertex {
  return findSnapTarget(state, at, snapReachPx) ?? joinSurvey(state, findGround(at));
}

/** The place under a finger, and how what is drawn there came about. */
export function findGround({ view, x, y, isBlank }: TapPlace): RingVertex {
  return { ...groundAt(view, x, y), ...(isBlank && { source: 'sketched' }) };
}

/** The place in the UTM zone of the survey beside which it is drawn, even if the land lies in another zone. */
export function joinSurvey(
  { drawing, draft }: Pick<EditorState, 'drawing' | 'draft'>,
  place: RingVertex,
): RingVertex {
  if (place.zone) return place;
  const isNear = nearTestOf([place]);
  const beside = [{ vertices: draft }, ...drawing.entities].find(({ vertices }) =>
    vertices.some((vertex) => vertex.zone && isNear(vertex)),
  );
  return beside ? { ...place, zone: surveyZoneOfRing(beside.vertices) } : place;
}
