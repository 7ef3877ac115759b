import type { LatLon, ParsedData, SurveyPoint } from '../../core/records';
import { buildParsedDataFromLatLon, type RingVertex, zoneOfRing } from '../../core/surveyFromRing';

/** A point that a project knows, beside where it lies on the plane. */
type KnownPoint = LatLon & Omit<SurveyPoint, 'id' | 'e' | 'n'>;

type Corner = RingVertex & Partial<KnownPoint>;

/** Two centimetres: so near to a corner a cut ends in it. */
const sameCornerDeg = 2e-7;

const isSameTractCorner = (a: LatLon, b: LatLon) =>
  Math.abs(a.lat - b.lat) < sameCornerDeg && Math.abs(a.lon - b.lon) < sameCornerDeg;

/** "P3" in a sketch's own project is a number and no name: each lot counts its corners from P1. */
const hasOwnName = ({ name = '', source }: Corner) =>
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
 * were computed by the division. Where corners have names, each of the others gets one of its own, the same in all lots.
 */
export function createRingSurveyor({
  ring: tractRing,
  points: known = [],
  preserveVertexNames,
}: TractOutline): (ring: readonly LatLon[]) => ParsedData {
  const found = tractRing.map(
    (corner): Corner => known.find((point) => isSameTractCorner(point, corner)) ?? corner,
  );
  const isNamed = found.some(hasOwnName);
  const corners = isNamed ? found : found.map(({ name: _, ...corner }): Corner => corner);
  const names = new Set([...known, ...corners].flatMap(({ name }) => name ?? []));
  let lastNumber = 0;
  const withName = (corner: Corner): Corner => {
    if (!isNamed || corner.name) return corner;
    do lastNumber += 1;
    while (names.has(`D${lastNumber}`));
    return { ...corner, name: `D${lastNumber}` };
  };
  const all = corners.map(withName);
  const cornerAt = (place: LatLon): Corner => {
    const known = all.find((other) => isSameTractCorner(other, place));
    if (known) return known;
    const corner = withName({ ...place, source: 'divided' });
    all.push(corner);
    return corner;
  };
  // Neighbours on both sides of a zone's edge print the same corner alike.
  const zone = zoneOfRing(tractRing);
  return (ring) => {
    const survey = buildParsedDataFromLatLon(ring.map((place) => ({ ...place, zone })));
    const facts = ring.map((place) => {
      const { lat, lon, zone: _, measurement, ...others } = cornerAt(place);
      return { ...measurement, ...others };
    });
    const points = survey.points.map((point, index) => ({ ...point, ...facts[index] }));
    return { ...survey, points, preserveVertexNames };
  };
}
