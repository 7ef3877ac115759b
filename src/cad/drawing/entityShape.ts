import type { CadEntity } from '../../core/drawing/drawing';
import { type DrawKind, entityDrawPoints } from '../../core/drawing/drawingConstructions';
import { latLonToTile } from '../../core/earth/webMercator';
import type { PlaneBox, PlanePoint } from '../../core/geometry/ring';
import type { LatLon } from '../../core/records';

/**
 * An entity on the square of the whole world map, from 0 to 1 each way: the same at every zoom, so that looking for
 * what lies under a finger, or drawing it, needs no projection.
 */
export interface EntityShape {
  kind: DrawKind;
  /** x and y in turn: a drawing may have a hundred thousand vertices. */
  outline: Float64Array;
  vertices: Float64Array;
  /** Around the outline; turned inside out when there is none. */
  box: PlaneBox;
}

const shapeOf = new WeakMap<CadEntity, EntityShape>();

export function getEntityShape(entity: CadEntity): EntityShape {
  let shape = shapeOf.get(entity);
  if (!shape) {
    shape = buildShape(entity);
    shapeOf.set(entity, shape);
  }
  return shape;
}

function buildShape(entity: CadEntity): EntityShape {
  const { pts, kind } = entityDrawPoints(entity);
  const outline = toWorld(pts);
  const vertices = pts === entity.vertices ? outline : toWorld(entity.vertices);
  return { kind, outline, vertices, box: findOutlineBox(outline) };
}

function toWorld(points: readonly LatLon[]): Float64Array {
  const world = new Float64Array(2 * points.length);
  points.forEach(({ lat, lon }, i) => {
    const { x, y } = latLonToTile(lat, lon, 0);
    world[2 * i] = x;
    world[2 * i + 1] = y;
  });
  return world;
}

function findOutlineBox(outline: Float64Array): PlaneBox {
  const box = { minX: Infinity, minY: Infinity, maxX: -Infinity, maxY: -Infinity };
  for (let i = 0; i < outline.length / 2; i++) {
    const { x, y } = cornerOf(outline, i);
    box.minX = Math.min(box.minX, x);
    box.maxX = Math.max(box.maxX, x);
    box.minY = Math.min(box.minY, y);
    box.maxY = Math.max(box.maxY, y);
  }
  return box;
}

/** One corner of an outline, which has x and y in turn. */
export function cornerOf(outline: Float64Array, index: number): PlanePoint {
  return { x: outline[2 * index]!, y: outline[2 * index + 1]! };
}

/** How many sides are drawn. That of a point or a text begins and ends in the same place. */
export function countSides({ kind, outline }: EntityShape): number {
  const cornerCount = outline.length / 2;
  return kind === 'polyline' ? Math.max(0, cornerCount - 1) : cornerCount;
}

export function sideOf({ outline }: EntityShape, index: number): [from: PlanePoint, to: PlanePoint] {
  return [cornerOf(outline, index), cornerOf(outline, (index + 1) % (outline.length / 2))];
}
