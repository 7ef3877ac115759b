import { extentDiagonal, sidesOf } from '../../core/geometry/ring';
import { groupBy } from '../../core/groupBy';
import type { BoundaryVertex, CadDrawing, CadInsert, CadPoint } from './cadRecords';
import { matchNearest } from './nearestMatches';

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
