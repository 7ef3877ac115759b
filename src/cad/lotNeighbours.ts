import { inferUtmZone, latLonToUtm } from '../core/coordinates';
import { findBox, type PlanePoint } from '../core/geometry/ring';
import type { LatLon } from '../core/records';

/** The corners of a cut stand on whole millimetres, a little beside the sides that they end on. */
const besideM = 0.1;
/** Lots that touch for less only meet in a corner. */
const leastSharedM = 0.2;

/** Tells which lots lie beyond a side of a lot: of one that was divided again there can be several. */
export function createNeighbourFinder(
  rings: readonly (readonly LatLon[])[],
): (lot: number, side: number) => number[] {
  const { lat, lon } = rings.flat()[0] ?? { lat: 0, lon: 0 };
  const zone = inferUtmZone(lon, lat);
  const lots = rings.map((ring) => {
    const points = ring.map((place): PlanePoint => {
      const { e, n } = latLonToUtm(place.lat, place.lon, zone);
      return { x: e, y: n };
    });
    return { points, box: findBox(points) };
  });
  return (lot, side) => {
    const { points } = lots[lot]!;
    const [from, to] = [points[side]!, points[(side + 1) % points.length]!];
    const box = findBox([from, to]);
    return lots.flatMap((other, index) => {
      const isApart =
        other.box.minX > box.maxX + besideM ||
        other.box.maxX < box.minX - besideM ||
        other.box.minY > box.maxY + besideM ||
        other.box.maxY < box.minY - besideM;
      return index !== lot && !isApart && sharesSide(other.points, from, to) ? [index] : [];
    });
  };
}

function sharesSide(ring: readonly PlanePoint[], from: PlanePoint, to: PlanePoint): boolean {
  const lengthM = Math.hypot(to.x - from.x, to.y - from.y);
  if (!(lengthM > 0)) return false;
  const [ux, uy] = [(to.x - from.x) / lengthM, (to.y - from.y) / lengthM];
  const place = ({ x, y }: PlanePoint) => ({
    along: (x - from.x) * ux + (y - from.y) * uy,
    beside: (x - from.x) * uy - (y - from.y) * ux,
  });
  let last = place(ring.at(-1)!);
  return ring.some((point) => {
    const [start, end] = [last, place(point)];
    last = end;
    if (Math.abs(start.beside) > besideM || Math.abs(end.beside) > besideM) return false;
    const sharedM =
      Math.min(lengthM, Math.max(start.along, end.along)) - Math.max(0, Math.min(start.along, end.along));
    return sharedM > Math.min(leastSharedM, lengthM / 2);
  });
}
