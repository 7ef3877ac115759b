/*
 * Finds what lies under a tap or inside a window. Entities are projected once into flat arrays of
 * world coordinates and kept by object identity, so an entity must be replaced, not changed in
 * place, for its shape to follow. A search turns the tap into the same coordinates and its reach
 * in pixels into a fraction of the world, then compares plain numbers. Bounding boxes rule out
 * most of the work before sides are measured. The segment tests at the end serve the window search
 * and work in any flat coordinates.
 */
import type { CadEntity } from '../core/drawing';
import { type DrawKind, entityDrawPoints } from '../core/drawingGeometry';
import { type PlaneBox, type PlanePoint, valueAround } from '../core/geometry/ring';
import { squaredDistanceToSegment } from '../core/geometry/segment';
import type { LatLon } from '../core/records';
import { latLonToTile, tileSize } from '../core/webMercator';
import { groundAt, type SurfaceView } from '../surface/view';
import type { TapPlace, VertexRef } from './editorState';

/**
 * An entity on the square of the whole world map, from 0 to 1 each way: the same at every zoom, so that looking for
 * what lies under a finger, or drawing it, needs no projection.
 */
export interface EntityShape {
  kind: DrawKind;
  /** x and y in turn. */
  outline: Float64Array;
  /**
   * May be the very same array as the outline, so neither may be written to.
   */
  vertices: Float64Array;
  /**
   * The bounds are those of the outline as drawn, which can differ from the vertices.
   */
  minX: number;
  minY: number;
  maxX: number;
  maxY: number;
}

/**
 * Weak keys let a shape go together with its entity, so replaced entities need no clearing up.
 */
const shapeOf = new WeakMap<CadEntity, EntityShape>();

export function getEntityShape(entity: CadEntity): EntityShape {
  let shape = shapeOf.get(entity);
  if (!shape) {
    shape = buildShape(entity);
    shapeOf.set(entity, shape);
  }
  return shape;
}

function toWorld(points: readonly LatLon[]): Float64Array {
  const world = new Float64Array(2 * points.length);
  points.forEach(({ lat, lon }, i) => {
    // At zoom 0 the world is a single tile, which is why the results run from 0 to 1.
    const { x, y } = latLonToTile(lat, lon, 0);
    world[2 * i] = x;
    world[2 * i + 1] = y;
  });
  return world;
}

/** One corner of an outline, which has x and y in turn. */
export function cornerOf(outline: Float64Array, index: number): PlanePoint {
  // The index counts corners, not numbers, and must lie within the outline: corner 2 is read from
  // places 4 and 5.
  return { x: outline[2 * index]!, y: outline[2 * index + 1]! };
}

function buildShape(entity: CadEntity): EntityShape {
  const { pts, kind } = entityDrawPoints(entity);
  const outline = toWorld(pts);
  // Where the drawn points are the vertices themselves, a second projection is saved.
  const vertices = pts === entity.vertices ? outline : toWorld(entity.vertices);
  // An entity without points keeps these inverted infinities. findSide then passes it over, but a
  // test for lying inside a window would accept it, so entitiesInWindow checks for it first.
  let [minX, minY, maxX, maxY] = [Infinity, Infinity, -Infinity, -Infinity];
  for (let i = 0; i < pts.length; i++) {
    const { x, y } = cornerOf(outline, i);
    minX = Math.min(minX, x);
    maxX = Math.max(maxX, x);
    minY = Math.min(minY, y);
    maxY = Math.max(maxY, y);
  }
  return { kind, outline, vertices, minX, minY, maxX, maxY };
}

/** Pixels of a view that one unit of the world map takes. */
const worldSize = (view: SurfaceView) => tileSize * 2 ** view.zoom;

function toWorldPlace({ view, x, y }: TapPlace) {
  const { lat, lon } = groundAt(view, x, y);
  return latLonToTile(lat, lon, 0);
}

/** A vertex near a tap. */
interface VertexHit extends VertexRef {
  distancePx: number;
}

/** The nearest vertex within so many pixels. */
export function findVertex(
  entities: readonly CadEntity[],
  at: TapPlace,
  reachPx: number,
  isWanted: (entity: CadEntity, index: number) => boolean = () => true,
): VertexHit | undefined {
  const place = toWorldPlace(at);
  const scale = worldSize(at.view);
  // The reach is converted once instead of each vertex: 8 pixels on a world 1024 pixels wide are
  // 0.0078125.
  let nearest = reachPx / scale;
  let hit: VertexRef | undefined;
  for (const entity of entities) {
    const { vertices } = getEntityShape(entity);
    // A drawing may have a hundred thousand vertices: their numbers are read without making places of them.
    for (let i = 0; i < vertices.length; i += 2) {
      const dx = vertices[i]! - place.x;
      const dy = vertices[i + 1]! - place.y;
      // Two subtractions rule out far vertices before the costlier root. The limit shrinks with
      // each hit, so this gets stricter as the search goes on.
      if (Math.abs(dx) >= nearest || Math.abs(dy) >= nearest) continue;
      const distance = Math.hypot(dx, dy);
      // The caller's test comes last, only for vertices that would win. A rejected one doesn't
      // shrink the reach, so a wanted one farther off can still be found. Of equally near ones the
      // first stays.
      if (distance >= nearest || !isWanted(entity, i / 2)) continue;
      nearest = distance;
      hit = { entityId: entity.id, index: i / 2 };
    }
  }
  return hit && { ...hit, distancePx: nearest * scale };
}

/** The nearest of some loose points within so many pixels. */
export function findPoint<Point extends LatLon>(
  points: readonly Point[],
  at: TapPlace,
  reachPx: number,
): { point: Point; distancePx: number } | undefined {
  const place = toWorldPlace(at);
  const scale = worldSize(at.view);
  let nearest = reachPx;
  let hit: Point | undefined;
  for (const point of points) {
    // Loose points have no kept shape and are projected at each call; the distance is held in
    // pixels here.
    const { x, y } = latLonToTile(point.lat, point.lon, 0);
    const distance = Math.hypot(x - place.x, y - place.y) * scale;
    if (distance >= nearest) continue;
    nearest = distance;
    hit = point;
  }
  return hit && { point: hit, distancePx: nearest };
}

interface SideHit {
  entity: CadEntity;
  from: LatLon;
  to: LatLon;
}

/** The nearest drawn side within so many pixels, or the nearest point or text where those count too. */
export function findSide(
  entities: readonly CadEntity[],
  at: TapPlace,
  reachPx: number,
  withPoints: boolean,
): SideHit | undefined {
  const { x, y } = toWorldPlace(at);
  let nearest = reachPx / worldSize(at.view);
  let hit: { entity: CadEntity; from: number } | undefined;
  for (const entity of entities) {
    const shape = getEntityShape(entity);
    // The box is widened by the nearest distance so far, so after a close hit more entities are
    // passed over without measuring their sides.
    const isBeside =
      x <= shape.minX - nearest ||
      x >= shape.maxX + nearest ||
      y <= shape.minY - nearest ||
      y >= shape.maxY + nearest;
    if (isBeside) continue;
    const { outline, kind } = shape;
    const count = outline.length / 2;
    const isSingle = kind === 'point' || kind === 'text';
    if (isSingle && !withPoints) continue;
    // A polygon of 4 corners has 4 sides, the last from corner 3 back to 0; an open line has 3. A
    // single point counts as one side from itself to itself.
    const sideCount = kind === 'polygon' || isSingle ? count : count - 1;
    for (let from = 0; from < sideCount; from++) {
      const to = (from + 1) % count;
      const distance = Math.sqrt(
        squaredDistanceToSegment(x, y, cornerOf(outline, from), cornerOf(outline, to)),
      );
      if (distance >= nearest) continue;
      nearest = distance;
      hit = { entity, from };
    }
  }
  if (!hit) return undefined;
  // Geographic points are needed only for the winner, so they are fetched after the search.
  const { pts } = entityDrawPoints(hit.entity);
  return { entity: hit.entity, from: valueAround(pts, hit.from), to: valueAround(pts, hit.from + 1) };
}

/** Segments on one line never cross. */
export function screenSegmentsCross(a1: PlanePoint, a2: PlanePoint, b1: PlanePoint, b2: PlanePoint): boolean {
  // For a from (0,0) to (4,0) and b from (1,-1) to (1,3) the divisor is 16 and both fractions are
  // 4/16: they meet a quarter of the way along each, at (1,0). A divisor of 0 means parallel lines
  // or a segment without length.
  const divisor = (a2.x - a1.x) * (b2.y - b1.y) - (a2.y - a1.y) * (b2.x - b1.x);
  if (divisor === 0) return false;
  const onA = ((b1.x - a1.x) * (b2.y - b1.y) - (b1.y - a1.y) * (b2.x - b1.x)) / divisor;
  const onB = ((b1.x - a1.x) * (a2.y - a1.y) - (b1.y - a1.y) * (a2.x - a1.x)) / divisor;
  // Both ends count, so segments that merely touch do cross.
  return onA >= 0 && onA <= 1 && onB >= 0 && onB <= 1;
}

const isInBox = ({ x, y }: PlanePoint, { minX, minY, maxX, maxY }: PlaneBox) =>
  x >= minX && x <= maxX && y >= minY && y <= maxY;

export function segmentTouchesBox(a: PlanePoint, b: PlanePoint, box: PlaneBox): boolean {
  // A segment wholly inside crosses no edge of the box, so its ends must be tested first.
  if (isInBox(a, box) || isInBox(b, box)) return true;
  const corners = [
    { x: box.minX, y: box.minY },
    { x: box.maxX, y: box.minY },
    { x: box.maxX, y: box.maxY },
    { x: box.minX, y: box.maxY },
  ];
  return corners.some((corner, i) => screenSegmentsCross(a, b, corner, valueAround(corners, i + 1)));
}

/** The entities among these that a box of the view touches, or holds entirely. */
export function entitiesInWindow(
  entities: readonly CadEntity[],
  view: SurfaceView,
  box: PlaneBox,
  entire: boolean,
): string[] {
  // Tile y grows southward, like y down a north-up view, so the box's upper corner gives the lower
  // bounds.
  const low = toWorldPlace({ view, x: box.minX, y: box.minY });
  const high = toWorldPlace({ view, x: box.maxX, y: box.maxY });
  const world: PlaneBox = { minX: low.x, minY: low.y, maxX: high.x, maxY: high.y };
  const isCaught = (entity: CadEntity) => {
    const shape = getEntityShape(entity);
    const { outline, kind } = shape;
    if (outline.length === 0) return false;
    const isInside =
      shape.minX >= world.minX &&
      shape.maxX <= world.maxX &&
      shape.minY >= world.minY &&
      shape.maxY <= world.maxY;
    // With entire set, this answer is final. Otherwise a drawn entity that is not inside may still
    // be touched.
    if (isInside || entire) return isInside;
    const isApart =
      shape.maxX < world.minX ||
      shape.minX > world.maxX ||
      shape.maxY < world.minY ||
      shape.minY > world.maxY;
    // Overlapping bounds prove nothing yet: a diagonal line can pass a corner of the window, so
    // its sides are tested below.
    if (isApart) return false;

    const count = outline.length / 2;
    // A lone point gets no sides here, and needs none: its bounds are the point itself, so it was
    // already settled as inside or apart.
    const sideCount = kind === 'polygon' ? count : count - 1;
    for (let from = 0; from < sideCount; from++) {
      const to = (from + 1) % count;
      if (segmentTouchesBox(cornerOf(outline, from), cornerOf(outline, to), world)) return true;
    }
    return false;
  };
  return entities.filter(isCaught).map(({ id }) => id);
}
