import { extentDiagonal, findBox, type PlanePoint, sidesOf } from '../../core/geometry/ring';
import { groupBy } from '../../core/lists';
import { lowerBound } from '../../core/numbers';
import type { BoundaryVertex, CadDrawing, CadInsert, CadPoint } from './cadRecords';

/** Surveyors put a block on each vertex, with the vertex's name and height in its attributes. */

/** How near a marker stands to its corner, as a share of the extent's diagonal. */
export const markerShare = 0.0005;

export const isAtLeastHalf = (part: number, whole: number) => part >= Math.ceil(whole / 2);

export const countNamed = (vertices: readonly BoundaryVertex[]) => vertices.filter(({ name }) => name).length;

export const areNamedMarkers = (markers: readonly BoundaryVertex[]) =>
  markers.length >= 3 && isAtLeastHalf(countNamed(markers), markers.length);

/**
 * The drawing with one block and one point at each place, the named one if there is any: a marker may have a block for
 * its symbol and one for its texts, and copies often lie on what they were copied from.
 */
export const joinMarkers = (drawing: CadDrawing): CadDrawing => ({
  ...drawing,
  points: joinPlaces(drawing.points),
  inserts: joinPlaces(drawing.inserts),
});

function joinPlaces<Place extends BoundaryVertex>(places: readonly Place[]): Place[] {
  const groups = groupBy(places, ({ x, y }) => `${x} ${y}`);
  return [...groups.values()].map((group) => {
    const place = group.find(({ name }) => name) ?? group[0]!;
    // The other one may have the height.
    return place.z ? place : { ...place, z: group.find(({ z }) => z)?.z ?? place.z };
  });
}

/** For each corner the marker that stands there. */
export const findMarkers = <Marker extends CadPoint>(
  corners: readonly CadPoint[],
  markers: readonly Marker[],
): (Marker | undefined)[] => matchNearest(corners, markers, extentDiagonal(corners) * markerShare);

/**
 * Drawings list markers in the order in which they were inserted. Where most corners of the outline have a marker, the
 * outline gives their order, and markers elsewhere, as at a base station or a post, are left out.
 */
export function orderAlongRing(
  markers: readonly CadInsert[],
  ring: readonly CadPoint[],
): { corners: readonly BoundaryVertex[]; others: readonly BoundaryVertex[] } {
  const nearest = findMarkers(ring, markers);
  const corners = new Set(nearest.filter((marker) => marker !== undefined));
  const others = markers.filter((marker) => !corners.has(marker));
  if (corners.size < ring.length) {
    return isAtLeastHalf(corners.size, ring.length)
      ? { corners: ring.map((corner, i) => nearest[i] ?? corner), others }
      : { corners: markers, others: [] };
  }
  const drawn = markers.filter((marker) => corners.has(marker));
  return { corners: runAlong(drawn, [...corners]) ? drawn : [...corners], others };
}

/** Whether markers were drawn one after the other: then they begin where the surveyor does, which the outline need not. */
function runAlong(drawn: readonly CadInsert[], aroundRing: readonly CadInsert[]): boolean {
  const places = new Map(aroundRing.map((marker, place) => [marker, place]));
  const steps = sidesOf(drawn).map(
    ([marker, next]) => (places.get(next)! - places.get(marker)! + drawn.length) % drawn.length,
  );
  return [1, drawn.length - 1].some((step) => steps.every((each) => each === step));
}

// --- Places that match ---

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

/** Finds the corners of a boundary at a place, by their index. Plans have contour lines of many thousand places. */
export function createCornerFinder(
  vertices: readonly PlanePoint[],
  reach: number,
): (place: PlanePoint) => number[] {
  const fromWest = vertices.map(({ x, y }, index) => ({ x, y, index })).sort((a, b) => a.x - b.x);
  const eastings = fromWest.map(({ x }) => x);
  return ({ x, y }) => {
    const found: number[] = [];
    for (let i = lowerBound(eastings, x - reach); i < fromWest.length; i++) {
      const corner = fromWest[i]!;
      if (corner.x > x + reach) break;
      if (Math.abs(corner.y - y) <= reach) found.push(corner.index);
    }
    return found;
  };
}
