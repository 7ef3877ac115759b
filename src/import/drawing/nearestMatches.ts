import { findBox, type PlanePoint } from '../../core/geometry/ring';
import { lowerBound } from '../../core/lowerBound';

/** Each round doubles the reach, up to the radius. */
const rounds = 7;

/**
 * Gives vertices their places, nearest pair first, each place to one vertex at most. Of equally near pairs
 * the earlier vertex, then the earlier place comes first. The answer holds one place or none per vertex.
 */
export function matchNearest<P extends PlanePoint>(
  vertices: readonly PlanePoint[],
  places: readonly P[],
  radius: number,
): (P | undefined)[] {
  const matches: (P | undefined)[] = vertices.map(() => undefined);
  const box = findBox(vertices);
  let free = places
    .map((place, order) => ({ place, order, taken: false }))
    .filter(
      ({ place: { x, y } }) =>
        x >= box.minX - radius && x <= box.maxX + radius && y >= box.minY - radius && y <= box.maxY + radius,
    );
  free.sort((a, b) => a.place.x - b.place.x);

  // Near pairs are settled before far ones are listed, so a crowded drawing never lists millions of pairs.
  for (let round = rounds - 1; round >= 0 && free.length > 0; round--) {
    const reach = radius / 2 ** round;
    const eastings = free.map(({ place }) => place.x);
    const pairs: { vertex: number; candidate: (typeof free)[number]; distance: number }[] = [];
    for (const [vertex, { x, y }] of vertices.entries()) {
      if (matches[vertex]) continue;
      for (let i = lowerBound(eastings, x - reach); i < free.length; i++) {
        const candidate = free[i]!;
        if (candidate.place.x > x + reach) break;
        const distance = Math.hypot(candidate.place.x - x, candidate.place.y - y);
        if (distance <= reach) pairs.push({ vertex, candidate, distance });
      }
    }
    pairs.sort(
      (a, b) => a.distance - b.distance || a.vertex - b.vertex || a.candidate.order - b.candidate.order,
    );
    for (const { vertex, candidate } of pairs) {
      if (matches[vertex] || candidate.taken) continue;
      matches[vertex] = candidate.place;
      candidate.taken = true;
    }
    free = free.filter((candidate) => !candidate.taken);
  }
  return matches;
}
