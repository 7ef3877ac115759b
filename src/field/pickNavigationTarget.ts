/*
 * Finds the stakeout target nearest to a place on the ground, in metres, or to a tap on the map,
 * in pixels. Both searches share `findNearest` and differ only in the measure they hand it. A tap
 * may also land on a side, which makes a new target at that spot.
 */
import { computeHaversineDistance } from '../core/geometry/greatCircle';
import { distanceBetween, nearestOnSegment } from '../core/geometry/segment';
import type { LatLon } from '../core/records';
import type { Pixel } from '../surface/view';
import { makeStakeoutTarget, type NavigationTargets, type StakeoutTarget } from './stakeout';

interface NearestVertexHit {
  /**
   * The place in the list that was searched, so it holds only for that list and order.
   */
  index: number;
  vertex: StakeoutTarget;
  distanceMeters: number;
}

export function findNearestVertex(
  position: LatLon,
  vertices: readonly StakeoutTarget[],
): NearestVertexHit | null {
  const nearest = findNearest(vertices, ({ coord }) => computeHaversineDistance(position, coord));
  return nearest && { index: nearest.index, vertex: nearest.item, distanceMeters: nearest.distance };
}

/**
 * A vertex 28 px away wins even over a side at 5 px. At 40 px it loses to a side within 26 px, and
 * is taken if there is none. Beyond 150 px nothing is picked.
 */
const vertexTolerancePx = 30;
const edgeTolerancePx = 26;
const fallbackTolerancePx = 150;

interface NavigationView {
  pixelOf: (place: LatLon) => Pixel;
  groundAt: (point: Pixel) => LatLon;
}

/** What a tap aims at: a vertex, else the nearest place on a side, else a vertex further away. */
export function pickNavigationTarget(
  tap: Pixel,
  { vertices, edges }: NavigationTargets,
  { pixelOf, groundAt }: NavigationView,
): StakeoutTarget | undefined {
  // Measured on the screen, so the tolerances stay the same for the finger at any zoom.
  const vertex = findNearest(vertices, ({ coord }) => distanceBetween(tap, pixelOf(coord)));
  if (vertex && vertex.distance <= vertexTolerancePx) return vertex.item;
  const feet = edges.map((edge) => ({ edge, foot: nearestOnSegment(tap, pixelOf(edge.a), pixelOf(edge.b)) }));
  const side = findNearest(feet, ({ foot }) => distanceBetween(tap, foot));
  if (side && side.distance <= edgeTolerancePx) {
    const { edge, foot } = side.item;
    // The foot was found in pixels, but a target needs coordinates.
    const place = groundAt(foot);
    return makeStakeoutTarget({
      ...place,
      origin: edge.origin,
      name: `Divisa ${edge.fromName}–${edge.toName}`,
      id: `${edge.id}-foot-${place.lat.toFixed(6)}`,
    });
  }
  // The vertex found at first is judged again, now by the wider tolerance, after the sides have
  // had their turn.
  return vertex && vertex.distance <= fallbackTolerancePx ? vertex.item : undefined;
}

interface Nearest<Item> {
  index: number;
  item: Item;
  distance: number;
}

/**
 * Null for an empty list. Of items equally far the first wins, so the order of the list decides
 * between corners at the same place.
 */
function findNearest<Item>(items: readonly Item[], measure: (item: Item) => number): Nearest<Item> | null {
  let nearest: Nearest<Item> | null = null;
  for (const [index, item] of items.entries()) {
    const distance = measure(item);
    if (!nearest || distance < nearest.distance) nearest = { index, item, distance };
  }
  return nearest;
}
