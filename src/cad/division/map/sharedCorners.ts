import { findBox, type PlanePoint, sidesOf } from '../../../core/geometry/ring';
import { distanceBetween, squaredDistanceToSegment } from '../../../core/geometry/segment';
import type { LatLon } from '../../../core/records';
import { computeRingAreaEn } from '../../../core/ringGeometry';
import { projectRing, zoneOfRing } from '../../../core/ringMeasures';
import type { RingVertex } from '../../../core/ringVertex';

/** Metres. In earlier versions the ends of long cuts stand so far beside the sides that they end on. */
const mostBesideM = 0.05;
/** Where two sides meet in a sharp corner, what stands on one of them is farther beside the other. */
const besideShare = 0.01;
/** Corners stand on whole millimetres, and so hardly ever exactly on a side. */
const roundedM = 0.0015;
/** Two corners so near to each other are one in documents. */
const sameCornerM = 0.02;

function standsOnSide(corner: PlanePoint, from: PlanePoint, to: PlanePoint): boolean {
  const besideM = Math.sqrt(squaredDistanceToSegment(corner.x, corner.y, from, to));
  if (besideM > mostBesideM) return false;
  const toEndM = Math.min(distanceBetween(corner, from), distanceBetween(corner, to));
  return toEndM > sameCornerM && besideM < Math.max(roundedM, besideShare * toEndM);
}

/** The ring with those of the corners that stand on its sides. */
function addCornersOnSides<Corner extends PlanePoint>(
  ring: readonly Corner[],
  corners: readonly Corner[],
): Corner[] {
  const { minX, minY, maxX, maxY } = findBox(ring);
  const near = corners.filter(
    ({ x, y }) =>
      x > minX - mostBesideM && x < maxX + mostBesideM && y > minY - mostBesideM && y < maxY + mostBesideM,
  );
  return sidesOf(ring).flatMap(([from, to]) => {
    const between = near.filter((corner) => standsOnSide(corner, from, to));
    return [from, ...between.sort((a, b) => distanceBetween(a, from) - distanceBetween(b, from))];
  });
}

/**
 * The lots of a tract, each with the corners that its neighbours have on its sides: a boundary has a corner wherever the
 * neighbour changes.
 */
export function shareCorners<Lot extends { ring: LatLon[]; areaM2: number }>(
  lots: readonly Lot[],
  tract: readonly RingVertex[],
): Lot[] {
  const zone = zoneOfRing([...tract, ...lots.flatMap(({ ring }) => ring)]);
  const outlines = lots.map((lot) => ({
    lot,
    corners: projectRing(lot.ring, zone).map(({ e, n }, i) => ({ x: e, y: n, place: lot.ring[i]! })),
  }));
  const all = outlines.flatMap(({ corners }) => corners);
  const different = [...new Map(all.map((corner) => [`${corner.x} ${corner.y}`, corner])).values()];
  return outlines.map(({ lot, corners }) => {
    const ring = addCornersOnSides(corners, different);
    if (ring.length === lot.ring.length) return lot;
    const places = ring.map(({ place }) => place);
    return { ...lot, ring: places, areaM2: computeRingAreaEn(projectRing(places, zone)) };
  });
}
