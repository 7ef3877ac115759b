import { listSpans } from './commonGround';
import { findBox, isPointInRing, meanPoint, type PlanePoint, ringAreaCentroid, sidesOf } from './ring';

/**
 * A place well within a ring, for its name: the centroid, or the middle of the widest stretch at its height where the
 * ring bends around it.
 */
export function findInteriorPoint(ring: readonly PlanePoint[]): PlanePoint {
  const centroid = ringAreaCentroid(ring);
  if (centroid && isPointInRing(centroid, ring)) return centroid;
  const { minY, maxY } = findBox(ring);
  const y = centroid?.y ?? (minY + maxY) / 2;
  const stretches = listSpans(sidesOf(ring), y).map(([from, to]) => ({
    middle: from + (to - from) / 2,
    width: to - from,
  }));
  // Sorting keeps the first of equally wide ones in front.
  const [widest] = stretches.sort((a, b) => b.width - a.width);
  return widest ? { x: widest.middle, y } : meanPoint(ring);
}
