/*
 * Turns each entity into the points and the kind of shape to draw, computing circles and arcs once
 * and keeping the answer. The cache is keyed by the entity object, so a changed entity must be a
 * new object, or its old points come back.
 */
import type { LatLon } from '../records';
import type { CadEntity } from './drawing';
import { arcThroughPoints, circleRing } from './drawingConstructions';

export type DrawKind = 'point' | 'text' | 'polygon' | 'polyline';

interface DrawPoints {
  pts: readonly LatLon[];
  kind: DrawKind;
}

const drawPointsOf = new WeakMap<CadEntity, DrawPoints>();

/** The points that stand for an entity wherever it is drawn, picked or selected. */
export function entityDrawPoints(entity: CadEntity): DrawPoints {
  let drawn = drawPointsOf.get(entity);
  if (!drawn) {
    drawn = computeDrawPoints(entity);
    drawPointsOf.set(entity, drawn);
  }
  return drawn;
}

function computeDrawPoints({ type, vertices, radiusM = 1 }: CadEntity): DrawPoints {
  const [first, second, third] = vertices;
  if (type === 'point' || type === 'text') return { pts: vertices.slice(0, 1), kind: type };
  if (type === 'circle' && first) return { pts: circleRing(first, radiusM), kind: 'polygon' };
  // A third vertex implies the first two. With fewer, an unfinished arc falls through to a plain
  // line along its vertices.
  if (type === 'arc' && third) return { pts: arcThroughPoints(first!, second!, third), kind: 'polyline' };
  return { pts: vertices, kind: type === 'polygon' ? 'polygon' : 'polyline' };
}
