/*
 * Finds the entities that a selection box on the screen catches. The box is converted once from
 * pixels to world places, and each entity's shape is then compared with it there. Comparing boxes
 * settles the clear cases; sides are tried one by one only for an entity that is neither held nor
 * clearly apart.
 */
import type { CadEntity } from '../core/drawing';
import { type PlaneBox, type PlanePoint, sidesOf } from '../core/geometry/ring';
import type { SurfaceView } from '../surface/view';
import { areBoxesApart } from './areBoxesApart';
import { toWorldPlace } from './entityHits';
import { countSides, getEntityShape, sideOf } from './entityShape';

/** Segments on one line never cross. */
function screenSegmentsCross(a1: PlanePoint, a2: PlanePoint, b1: PlanePoint, b2: PlanePoint): boolean {
  const divisor = (a2.x - a1.x) * (b2.y - b1.y) - (a2.y - a1.y) * (b2.x - b1.x);
  if (divisor === 0) return false;
  // Fractions of the way along each segment, with both ends included. From (0,0) to (4,0) and from
  // (1,-1) to (1,3), the divisor is 16 and both fractions are 4/16 = 0.25, so they cross at (1,0).
  const onA = ((b1.x - a1.x) * (b2.y - b1.y) - (b1.y - a1.y) * (b2.x - b1.x)) / divisor;
  const onB = ((b1.x - a1.x) * (a2.y - a1.y) - (b1.y - a1.y) * (a2.x - a1.x)) / divisor;
  return onA >= 0 && onA <= 1 && onB >= 0 && onB <= 1;
}

const isInBox = ({ x, y }: PlanePoint, { minX, minY, maxX, maxY }: PlaneBox) =>
  x >= minX && x <= maxX && y >= minY && y <= maxY;

function segmentTouchesBox(a: PlanePoint, b: PlanePoint, box: PlaneBox): boolean {
  // Needed for a segment wholly inside, which crosses no side of the box.
  if (isInBox(a, box) || isInBox(b, box)) return true;
  const corners = [
    { x: box.minX, y: box.minY },
    { x: box.maxX, y: box.minY },
    { x: box.maxX, y: box.maxY },
    { x: box.minX, y: box.maxY },
  ];
  // A segment along one side is parallel to it, but still meets the two adjoining sides.
  return sidesOf(corners).some(([from, to]) => screenSegmentsCross(a, b, from, to));
}

/** The entities among these that a box of the view touches, or holds entirely. */
export function entitiesInWindow(
  entities: readonly CadEntity[],
  view: SurfaceView,
  box: PlaneBox,
  entire: boolean,
): string[] {
  const low = toWorldPlace({ view, x: box.minX, y: box.minY });
  const high = toWorldPlace({ view, x: box.maxX, y: box.maxY });
  // Relies on both world axes growing the way the pixels do; otherwise the minimum and maximum
  // would be swapped.
  const window: PlaneBox = { minX: low.x, minY: low.y, maxX: high.x, maxY: high.y };
  const isCaught = entire ? isHeldBy : isTouchedBy;
  return entities.filter((entity) => isCaught(window, entity)).map(({ id }) => id);
}

function isHeldBy(window: PlaneBox, entity: CadEntity): boolean {
  const { outline, box } = getEntityShape(entity);
  // Without an outline there is nothing to hold, whatever the box says.
  if (outline.length === 0) return false;
  return isInBox({ x: box.minX, y: box.minY }, window) && isInBox({ x: box.maxX, y: box.maxY }, window);
}

function isTouchedBy(window: PlaneBox, entity: CadEntity): boolean {
  if (isHeldBy(window, entity)) return true;
  const shape = getEntityShape(entity);
  if (areBoxesApart(shape.box, window)) return false;
  for (let side = 0; side < countSides(shape); side++) {
    if (segmentTouchesBox(...sideOf(shape, side), window)) return true;
  }
  // Also reached by a window lying entirely within a large figure: it touches no side, so the
  // figure isn't caught.
  return false;
}
