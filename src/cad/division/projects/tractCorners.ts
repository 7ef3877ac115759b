import type { LatLon, ParsedData, SurveyPoint } from '../../../core/records';
import { zoneOfRing } from '../../../core/ringMeasures';
import type { RingVertex } from '../../../core/ringVertex';
import { buildParsedDataFromLatLon } from '../../../core/surveyFromRing';

/** A point that a project knows, beside where it lies on the plane. */
type KnownPoint = LatLon & Omit<SurveyPoint, 'id' | 'e' | 'n'>;

type Corner = RingVertex & Partial<KnownPoint>;

/** Two centimetres: so near to a corner a cut ends in it. */
const sameCornerDeg = 2e-7;

const isSameTractCorner = (a: LatLon, b: LatLon) =>
  Math.abs(a.lat - b.lat) < sameCornerDeg && Math.abs(a.lon - b.lon) < sameCornerDeg;

/** "P3" in a sketch's own project is a number and no name: each lot counts its corners from P1. */
export const hasOwnName = ({ name = '', source }: Pick<Corner, 'name' | 'source'>) =>
  name !== '' && !(source === 'traced' && /^P\d+$/.test(name));

/** A lot's ring, measured like the whole tract. Corners that were the tract's came about as they did there. */
export function describeLotRing(ring: readonly LatLon[], tract: readonly RingVertex[]): RingVertex[] {
  const zone = zoneOfRing(tract);
  return ring.map((place) => {
    const { source } = tract.find((corner) => isSameTractCorner(corner, place)) ?? { source: 'divided' };
    return { ...place, zone, ...(source && { source }) };
  });
}

export interface TractOutline {
  ring: readonly RingVertex[];
  /** Points of its project. */
  points?: readonly KnownPoint[];
  /** Documents print the vertices' own names. */
  preserveVertexNames?: boolean;
}

/**
 * Makes the surveys of a tract and its lots. The tract's corners keep what is known of them, in the lots too; all others
 * were computed by the division.
 */
export function createRingSurveyor(
  tract: TractOutline,
  lots: readonly (readonly LatLon[])[] = [],
): (ring: readonly LatLon[]) => ParsedData {
  const corners = listCorners(tract, lots);
  // Neighbours on both sides of a zone's edge print the same corner alike.
  const zone = zoneOfRing(tract.ring);
  return (ring) => {
    const survey = buildParsedDataFromLatLon(ring.map((place) => ({ ...place, zone })));
    const points = survey.points.map((point, index) => {
      const known = corners.find((corner) => isSameTractCorner(corner, ring[index]!));
      const { lat, lon, zone: _, measurement, ...facts } = known ?? dividedCorner(ring[index]!);
      return { ...point, ...measurement, ...facts };
    });
    return { ...survey, points, preserveVertexNames: tract.preserveVertexNames };
  };
}

const dividedCorner = (place: LatLon): Corner => ({ ...place, source: 'divided' });

/**
 * The corners of a tract, then those that only its lots have. Where the tract's have names, each of the others gets one
 * of its own, the same in all lots.
 */
function listCorners(
  { ring, points = [] }: TractOutline,
  lots: readonly (readonly LatLon[])[],
): readonly Corner[] {
  const corners = ring.map(
    (corner): Corner => points.find((point) => isSameTractCorner(point, corner)) ?? corner,
  );
  const isNamed = corners.some(hasOwnName);
  for (const place of lots.flat()) {
    if (!corners.some((corner) => isSameTractCorner(corner, place))) corners.push(dividedCorner(place));
  }
  return isNamed
    ? numberUnnamed(corners, new Set([...points, ...corners].map(({ name }) => name)))
    : corners.map(({ name: _, ...corner }) => corner);
}

function numberUnnamed(corners: readonly Corner[], taken: ReadonlySet<string | undefined>): Corner[] {
  let number = 0;
  return corners.map((corner) => {
    if (corner.name) return corner;
    do number += 1;
    while (taken.has(`D${number}`));
    return { ...corner, name: `D${number}` };
  });
}
