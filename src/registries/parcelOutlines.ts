import simplify from 'simplify-js';
import type { LonLatRing } from '../core/earth/publicFeature';
import { haveCommonGround } from '../core/geometry/commonGround';
import { type PlanePoint, sidesOf } from '../core/geometry/ring';
import { squaredDistanceToSegment } from '../core/geometry/segment';

/** How outlines in degrees lie to each other, as exactly as a sheet shows it. */

const toPoints = (ring: LonLatRing): PlanePoint[] => ring.map(([x, y]) => ({ x, y }));

/** Among hundreds of small lots the sheet has room for some: those that border the property. */
export function keepNearest<Parcel extends { ringsLatLon: LonLatRing[] }>(
  parcels: Parcel[],
  property: LonLatRing,
  limit: number,
): Parcel[] {
  if (parcels.length <= limit) return parcels;
  // A farm all around the property borders it with a hole.
  const distances = new Map(
    parcels.map((parcel) => [
      parcel,
      Math.min(...parcel.ringsLatLon.map((ring) => squaredGapBetween(property, ring))),
    ]),
  );
  const nearest = parcels.toSorted((a, b) => distances.get(a)! - distances.get(b)!).slice(0, limit);
  return parcels.filter((parcel) => nearest.includes(parcel));
}

/** In degrees: for comparing. */
function squaredGapBetween(a: LonLatRing, b: LonLatRing): number {
  const [first, second] = [toPoints(a), toPoints(b)];
  return Math.min(distanceFromCorners(first, second), distanceFromCorners(second, first));
}

function distanceFromCorners(corners: PlanePoint[], outline: PlanePoint[]): number {
  let least = Number.POSITIVE_INFINITY;
  const sides = sidesOf(outline);
  for (const { x, y } of corners) {
    for (const [from, to] of sides) least = Math.min(least, squaredDistanceToSegment(x, y, from, to));
  }
  return least;
}

/** The property's own registration is no neighbour; a farm that has the property in a hole is one. */
export function isSameGround(property: LonLatRing, [outer = [], ...holes]: readonly LonLatRing[]): boolean {
  return haveCommonGround(toPoints(property), toPoints(outer), holes.map(toPoints));
}

/** Without what differs from the straight line by less than the detail, in degrees. */
export function simplifyRing(ring: LonLatRing, detail: number): LonLatRing {
  const kept = simplify(toPoints(ring), detail, true);
  return kept.length < 4 ? ring : kept.map(({ x, y }) => [x, y]);
}
