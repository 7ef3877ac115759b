import { beginRingAt, findBox, type PlanePoint, signedRingArea } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';
import { matchNearest } from './cadMarkers';
import type { BoundaryVertex, CadDrawing, CadPoint, CadPolyline } from './cadRecords';
import { isHeight } from './cornerHeights';

interface CornerReach {
  /** How near a marker stands to the corner that it names. */
  marker: number;
  /** How near a line passes that tells a corner's height. */
  height: number;
}

/** The corners of a lot, clockwise from the northernmost, with the names of markers and the heights of lines there. */
export function describeCorners(
  ring: readonly PlanePoint[],
  { inserts, polylines }: CadDrawing,
  reach: CornerReach,
): BoundaryVertex[] {
  const corners = orientFromTop(ring);
  const markers = matchNearest(corners, inserts, reach.marker);
  return corners.map(({ x, y }, i) => ({
    x,
    y,
    z: findLineHeight({ x, y }, polylines, reach.height),
    name: markers[i]?.name,
  }));
}

function orientFromTop(ring: readonly PlanePoint[]): PlanePoint[] {
  const clockwise = signedRingArea(ring) > 0 ? ring.toReversed() : ring;
  const top = clockwise.reduce((best, place) =>
    place.y > best.y || (place.y === best.y && place.x > best.x) ? place : best,
  );
  return beginRingAt(clockwise, clockwise.indexOf(top));
}

/** Of the nearest vertex that has one. */
function findLineHeight(place: PlanePoint, lines: readonly CadPolyline[], reach: number): number | undefined {
  let nearest = reach;
  let height: number | undefined;
  for (const { vertices } of lines) {
    for (const { x, y, z } of vertices) {
      const distance = Math.hypot(x - place.x, y - place.y);
      if (!isHeight(z) || distance > nearest) continue;
      nearest = distance;
      height = z;
    }
  }
  return height;
}

/**
 * Gives a lot the corners of its own closed polyline, if it has one. Neighbours that were surveyed apart differ by
 * centimetres at shared corners, and joining the lines moved one's corners onto the other's. Corners of neighbours on
 * its sides stay; where a line only crosses one, nobody surveyed a corner.
 */
export function restoreOwnCorners(
  lot: readonly PlanePoint[],
  polylines: readonly CadPolyline[],
  reach: number,
): readonly PlanePoint[] {
  const box = findBox(lot);
  for (const outline of polylines.map(openOutline)) {
    if (!outline || outline.length > lot.length) continue;
    const own = findBox(outline);
    const sides = [own.minX - box.minX, own.minY - box.minY, own.maxX - box.maxX, own.maxY - box.maxY];
    if (sides.some((distance) => Math.abs(distance) > reach)) continue;
    const corners = matchNearest(lot, outline, reach);
    if (corners.filter(Boolean).length !== outline.length) continue;
    const isAt = (place: PlanePoint) => (other: PlanePoint) => distanceBetween(place, other) <= reach;
    const isOfNeighbour = (place: PlanePoint) =>
      !outline.some(isAt(place)) && polylines.some(({ vertices }) => vertices.some(isAt(place)));
    return lot.flatMap((place, i) => corners[i] ?? (isOfNeighbour(place) ? place : []));
  }
  return lot;
}

/** The corners of a closed polyline, without its first one again; nothing for an open one. */
function openOutline({ vertices, closed }: CadPolyline): readonly CadPoint[] | undefined {
  const [first, last] = [vertices[0], vertices.at(-1)];
  const endsAtFirst = first?.x === last?.x && first?.y === last?.y;
  const outline = endsAtFirst ? vertices.slice(0, -1) : vertices;
  return (closed || endsAtFirst) && outline.length >= 3 ? outline : undefined;
}
