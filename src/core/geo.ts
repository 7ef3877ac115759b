import { inferUtmZone, latLonToUtm } from './coordinates';
import type { LatLon, ParsedData } from './records';
import { computeRingAreaEn } from './ringGeometry';

const earthRadiusM = 6_371_000;

/** Great-circle distance in metres. */
export function computeHaversineDistance(from: LatLon, to: LatLon): number {
  const radians = Math.PI / 180;
  const h =
    Math.sin(((to.lat - from.lat) * radians) / 2) ** 2 +
    Math.cos(from.lat * radians) *
      Math.cos(to.lat * radians) *
      Math.sin(((to.lon - from.lon) * radians) / 2) ** 2;
  return 2 * earthRadiusM * Math.asin(Math.min(1, Math.sqrt(h)));
}

/** Length of the closed ring in metres. */
export function computeRingPerimeter(ring: readonly LatLon[]): number {
  if (ring.length < 2) return 0;
  return ring.reduce(
    (length, point, index) => length + computeHaversineDistance(point, ring[(index + 1) % ring.length]!),
    0,
  );
}

/** Square metres, in the UTM zone of the first point. */
export function computeRingArea(ring: readonly LatLon[]): number {
  return computeRingAreaEn(projectToFirstZone(ring));
}

function projectToFirstZone(ring: readonly LatLon[]) {
  const zone = ring[0] && inferUtmZone(ring[0].lon, ring[0].lat);
  return ring.map(({ lat, lon }) => latLonToUtm(lat, lon, zone));
}

/** Distance in the plane from (x, y) to the segment from a to b. */
export function computePointSegmentDistance(
  x: number,
  y: number,
  ax: number,
  ay: number,
  bx: number,
  by: number,
): number {
  const dx = bx - ax;
  const dy = by - ay;
  const squaredLength = dx * dx + dy * dy;
  const t = squaredLength && Math.min(1, Math.max(0, ((x - ax) * dx + (y - ay) * dy) / squaredLength));
  return Math.hypot(x - ax - t * dx, y - ay - t * dy);
}

/** The survey of a ring traced on a map. Throws a sentence for the user when there are fewer than 3 vertices. */
export function buildParsedDataFromLatLon(
  vertices: readonly (LatLon & { name?: string })[],
  elevations?: readonly (number | null | undefined)[],
): ParsedData {
  if (vertices.length < 3) {
    throw new Error('São necessários pelo menos 3 vértices para criar um projeto.');
  }
  const positions = projectToFirstZone(vertices);
  return {
    info: {
      name: 'Desenho Satélite',
      coordinateSystem: `SIRGAS 2000 / UTM zone ${positions[0]!.zone}`,
      distanceUnit: 'm',
    },
    points: positions.map(({ e, n }, index) => ({
      id: `sat_${index}`,
      name: vertices[index]!.name ?? `P${index + 1}`,
      e,
      n,
      h: elevations?.[index] ?? 0,
      solution: 'Autônomo',
      pdop: 0,
      hrms: 0,
      vrms: 0,
    })),
    format: 'LS7',
  };
}
