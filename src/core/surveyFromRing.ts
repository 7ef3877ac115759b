import { computeHaversineDistance } from './geometry/greatCircle';
import { sidesOf } from './geometry/ring';
import { refuseFewVertices } from './manualSurvey';
import type { LatLon, ParsedData, SurveyPoint } from './records';
import { computeRingAreaEn } from './ringGeometry';
import { roundToMillimetre } from './roundToMillimetre';
import { nameUtmSystem } from './systemText';
import { inferUtmZone, latLonToUtm } from './utmCoordinates';
import { isHeightKnown } from './vertexHeights';
import { isSurveyors, nameOutline, type VertexSource, vertexSourceOf } from './vertexSources';

/** Length of the closed ring in metres. */
export function computeRingPerimeter(ring: readonly LatLon[]): number {
  if (ring.length < 2) return 0;
  return sidesOf(ring).reduce((length, [from, to]) => length + computeHaversineDistance(from, to), 0);
}

/** Square metres, in the given UTM zone or that of the first point. */
export function computeRingArea(ring: readonly RingVertex[], zone?: string): number {
  return computeRingAreaEn(projectRing(ring, zone));
}

/** The UTM zone of the survey that a ring comes from; none when it was traced. */
export function surveyZoneOfRing(ring: readonly RingVertex[]): string | undefined {
  return ring.find(({ zone }) => zone)?.zone;
}

/** The UTM zone in which a ring's documents measure; land on the edge of two is often surveyed in the other one. */
export function zoneOfRing(ring: readonly RingVertex[]): string | undefined {
  return surveyZoneOfRing(ring) ?? (ring[0] && inferUtmZone(ring[0].lon, ring[0].lat));
}

/** Plane positions, all in one UTM zone, and to the millimetre: as in the documents made from them. */
export function projectRing(ring: readonly RingVertex[], zone = zoneOfRing(ring)) {
  return ring.map(({ lat, lon }) => roundToMillimetre(latLonToUtm(lat, lon, zone)));
}

const tracedPrefix = 'sat_';

/** A point of a traced ring whose height on the ground could not be read. */
export function lacksTerrainHeight({ id, h }: Pick<SurveyPoint, 'id' | 'h'>): boolean {
  return id.startsWith(tracedPrefix) && h === 0;
}

/** What a survey tells of a point beside its name, its place and how it came about. */
type PointMeasurement = Omit<SurveyPoint, 'id' | 'name' | 'e' | 'n' | 'h' | 'source'>;

/** A corner of a ring on a map. */
export interface RingVertex extends LatLon {
  name?: string;
  /** How it came about, if it was not traced on the map. */
  source?: VertexSource;
  /** The survey's; the ground's own is looked up for the others. */
  h?: number;
  /** UTM zone of the survey that it comes from. */
  zone?: string;
  measurement?: PointMeasurement;
}

/** What goes along when a survey's point becomes the corner of a ring. */
export function describeCorner(point: SurveyPoint): Omit<RingVertex, 'lat' | 'lon' | 'zone'> {
  const { id: _, name, e: _e, n: _n, h, source: _source, ...measurement } = point;
  return { name, source: vertexSourceOf(point), ...(isHeightKnown(point) && { h }), measurement };
}

const knownNames = new WeakMap<readonly RingVertex[], string[]>();

/**
 * A corner without a name is called by its place in the ring ("P2"), or gets the next free number where another
 * corner has that name already.
 */
export function nameCorners(ring: readonly RingVertex[]): readonly string[] {
  const known = knownNames.get(ring);
  if (known) return known;
  const taken = new Set(ring.map(({ name }) => name));
  let last = ring.length;
  const names = ring.map(({ name }, index) => {
    if (name) return name;
    const place = `P${index + 1}`;
    if (!taken.has(place)) return place;
    do last += 1;
    while (taken.has(`P${last}`));
    return `P${last}`;
  });
  knownNames.set(ring, names);
  return names;
}

/** What the ring is: surveyed, walked, copied or drawn. */
export function nameRing(ring: readonly RingVertex[]): string {
  return nameOutline(ring.map(({ source = 'traced' }) => source));
}

export const isTraced = (ring: readonly RingVertex[]) =>
  ring.every(({ source = 'traced' }) => source === 'traced');

/** The survey of a ring on a map. Throws a sentence for the user when there are fewer than 3 vertices. */
export function buildParsedDataFromLatLon(
  vertices: readonly RingVertex[],
  elevations?: readonly (number | null | undefined)[],
): ParsedData {
  refuseFewVertices(vertices);
  const positions = projectRing(vertices);
  const names = nameCorners(vertices);
  return {
    info: {
      name: isTraced(vertices) ? 'Desenho Satélite' : nameRing(vertices),
      coordinateSystem: nameUtmSystem('SIRGAS 2000', positions[0]!.zone),
      distanceUnit: 'm',
    },
    points: positions.map(({ e, n }, index) => {
      const { name = names[index]!, h, measurement, source = 'traced' } = vertices[index]!;
      // Surveyed vertices get no height from the terrain model: it would be taken for a measured one.
      const terrainHeight = isSurveyors(source) ? undefined : elevations?.[index];
      return {
        id: tracedPrefix + index,
        name,
        e,
        n,
        h: h ?? terrainHeight ?? 0,
        solution: 'Autônomo',
        pdop: 0,
        hrms: 0,
        vrms: 0,
        ...measurement,
        source,
      };
    }),
    format: 'LS7',
  };
}
