import type { CadEntity } from '../../core/drawing/drawing';
import { entityDrawPoints } from '../../core/drawing/drawingConstructions';
import { latLonToTile, tileSize } from '../../core/earth/webMercator';
import { areBoxesApart, findBox, valueAround } from '../../core/geometry/ring';
import { squaredDistanceToSegment } from '../../core/geometry/segment';
import type { LatLon } from '../../core/records';
import { groundAt, type SurfaceView } from '../../surface/view';
import { countSides, getEntityShape, sideOf } from '../drawing/entityShape';
import type { TapPlace, VertexRef } from '../state/editorState';

/** Pixels of a view that one unit of the world map takes. */
const worldSize = (view: SurfaceView) => tileSize * 2 ** view.zoom;

/** A place of a view on the world map. */
export function toWorldPlace({ view, x, y }: TapPlace) {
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
  let nearest = reachPx / scale;
  let hit: VertexRef | undefined;
  for (const entity of entities) {
    const { vertices } = getEntityShape(entity);
    // Read as numbers, without making places of all of them.
    for (let i = 0; i < vertices.length; i += 2) {
      const dx = vertices[i]! - place.x;
      const dy = vertices[i + 1]! - place.y;
      if (Math.abs(dx) >= nearest || Math.abs(dy) >= nearest) continue;
      const distance = Math.hypot(dx, dy);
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
  let nearest: { point: Point; distancePx: number } | undefined;
  for (const point of points) {
    const { x, y } = latLonToTile(point.lat, point.lon, 0);
    const distancePx = Math.hypot(x - place.x, y - place.y) * scale;
    if (distancePx < (nearest?.distancePx ?? reachPx)) nearest = { point, distancePx };
  }
  return nearest;
}

interface SideHit {
  entity: CadEntity;
  from: LatLon;
  to: LatLon;
}

/** The nearest drawn side within so many pixels; that of a point or a text is its place. */
export function findSide(entities: readonly CadEntity[], at: TapPlace, reachPx: number): SideHit | undefined {
  const place = toWorldPlace(at);
  const placeBox = findBox([place]);
  let nearest = reachPx / worldSize(at.view);
  let hit: { entity: CadEntity; side: number } | undefined;
  for (const entity of entities) {
    const shape = getEntityShape(entity);
    if (areBoxesApart(shape.box, placeBox, nearest)) continue;
    for (let side = 0; side < countSides(shape); side++) {
      const distance = Math.sqrt(squaredDistanceToSegment(place.x, place.y, ...sideOf(shape, side)));
      if (distance >= nearest) continue;
      nearest = distance;
      hit = { entity, side };
    }
  }
  if (!hit) return undefined;
  const { pts } = entityDrawPoints(hit.entity);
  return { entity: hit.entity, from: valueAround(pts, hit.side), to: valueAround(pts, hit.side + 1) };
}
