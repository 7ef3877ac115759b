import { isRecord } from '../checks';
import { computeRingArea } from '../geometry/ringMeasures';
import type { LonLat, LonLatBox } from '../records';
import { boxOfRings } from './lonLatBox';
import type { FeatureGeometry, LonLatRing, PublicFeature } from './publicFeature';

/** Asked for many times per drawn frame; an entry lives as long as its geometry. */
const mainPolygons = new WeakMap<FeatureGeometry, LonLatRing[]>();
const boxes = new WeakMap<FeatureGeometry, LonLatBox>();

/** Whether an outside geometry is a polygon or several. Its positions are not looked at. */
export function isPolygonGeometry(geometry: unknown): geometry is FeatureGeometry {
  if (!isRecord(geometry) || !Array.isArray(geometry.coordinates)) return false;
  return geometry.type === 'Polygon' || geometry.type === 'MultiPolygon';
}

/** The rings of the largest polygon, the outer one first. */
export function getMainPolygonRings(geometry: FeatureGeometry): LonLatRing[] | undefined {
  const known = mainPolygons.get(geometry);
  if (known) return known;
  const rings = findMainPolygon(geometry);
  if (rings) mainPolygons.set(geometry, rings);
  return rings;
}

function findMainPolygon(geometry: FeatureGeometry): LonLatRing[] | undefined {
  if (geometry.type === 'Polygon') return geometry.coordinates.length > 0 ? geometry.coordinates : undefined;
  if (geometry.type !== 'MultiPolygon') return undefined;
  let largest: LonLatRing[] | undefined;
  let largestArea = 0;
  for (const polygon of geometry.coordinates) {
    const area = polygon[0] ? lonLatRingArea(polygon[0]) : 0;
    if (area > largestArea) [largest, largestArea] = [polygon, area];
  }
  return largest;
}

/** Square metres, in the UTM zone of the first position; 0 for fewer than 3. */
export function lonLatRingArea(ring: LonLatRing): number {
  return ring.length < 3 ? 0 : computeRingArea(ring.map(([lon, lat]) => ({ lat, lon })));
}

/** The rings of every polygon, the outer one first. */
export const listPolygons = ({ type, coordinates }: FeatureGeometry): LonLatRing[][] =>
  type === 'Polygon' ? [coordinates] : coordinates;

/** The outer ring of every polygon. */
export const listOuterRings = (geometry: FeatureGeometry): LonLatRing[] =>
  listPolygons(geometry).flatMap(([outer]) => (outer ? [outer] : []));

/** The extent of the outer rings; turned inside out (infinite) for none. */
export function featureBox(geometry: FeatureGeometry): LonLatBox {
  const known = boxes.get(geometry);
  if (known) return known;
  const box = boxOfRings(listOuterRings(geometry));
  boxes.set(geometry, box);
  return box;
}

/** Whether the place lies inside an outer ring; holes count as inside. */
export function featureContainsPoint(
  lon: number,
  lat: number,
  { geometry }: Pick<PublicFeature, 'geometry'>,
): boolean {
  const [west, south, east, north] = featureBox(geometry);
  if (lon < west || lon > east || lat < south || lat > north) return false;
  return listOuterRings(geometry).some((ring) => isInLonLatRing(lon, lat, ring));
}

/** The even-odd rule of `isPointInRing`, for the thousands of rings that a tap looks through. */
export function isInLonLatRing(lon: number, lat: number, ring: readonly LonLat[]): boolean {
  let inside = false;
  let from = ring.at(-1)!;
  for (const to of ring) {
    const crosses = from[1] > lat !== to[1] > lat;
    if (crosses && lon < from[0] + ((lat - from[1]) / (to[1] - from[1])) * (to[0] - from[0]))
      inside = !inside;
    from = to;
  }
  return inside;
}
