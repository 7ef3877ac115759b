import { computeHaversineDistance } from '../core/geometry/greatCircle';
import type { FeatureGeometry, LonLatRing } from '../core/publicFeature';
import type { LatLon } from '../core/records';

/** Degrees. */
export interface LatLonBounds {
  minLon: number;
  minLat: number;
  maxLon: number;
  maxLat: number;
}

/** The box around all positions of any GeoJSON geometry; none when it has no finite one. */
export function geometryBbox(geometry: unknown): LatLonBounds | null {
  const box = {
    minLon: Number.POSITIVE_INFINITY,
    minLat: Number.POSITIVE_INFINITY,
    maxLon: Number.NEGATIVE_INFINITY,
    maxLat: Number.NEGATIVE_INFINITY,
  };
  const visit = (part: unknown) => {
    if (!Array.isArray(part)) return;
    const [lon, lat] = part;
    if (typeof lon !== 'number' || typeof lat !== 'number') {
      for (const inner of part) visit(inner);
    } else if (Number.isFinite(lon) && Number.isFinite(lat)) {
      box.minLon = Math.min(box.minLon, lon);
      box.minLat = Math.min(box.minLat, lat);
      box.maxLon = Math.max(box.maxLon, lon);
      box.maxLat = Math.max(box.maxLat, lat);
    }
  };
  visit((geometry as { coordinates?: unknown } | null)?.coordinates);
  return Number.isFinite(box.minLon) ? box : null;
}

export function bboxCenter({ minLon, minLat, maxLon, maxLat }: LatLonBounds): LatLon {
  return { lat: (minLat + maxLat) / 2, lon: (minLon + maxLon) / 2 };
}

export function haversineKm(lat1: number, lon1: number, lat2: number, lon2: number): number {
  return computeHaversineDistance({ lat: lat1, lon: lon1 }, { lat: lat2, lon: lon2 }) / 1000;
}

/** That of the part whose outline has the most positions. */
export function largestOuterRing(geometry: FeatureGeometry): LonLatRing | null {
  if (geometry.type === 'Polygon') return geometry.coordinates[0] ?? null;
  if (geometry.type !== 'MultiPolygon') return null;
  return geometry.coordinates.reduce<LonLatRing | null>(
    (largest, [ring]) => (ring && ring.length > (largest?.length ?? 0) ? ring : largest),
    null,
  );
}

const maxPositions = 80;

/** Every k-th position from the first on, and the first again at the end. */
export function thinRing(ring: LonLatRing): LonLatRing {
  const step = Math.max(1, Math.ceil(ring.length / maxPositions));
  const kept = ring.filter((_, index) => index % step === 0);
  const [first, last] = [kept[0]!, kept.at(-1)!];
  return first[0] === last[0] && first[1] === last[1] ? kept : [...kept, first];
}

/** What the vegetation service is sent: a ring that is short enough goes as it stands. */
export function decimateRing(ring: LonLatRing): LonLatRing {
  return ring.length <= maxPositions ? ring : thinRing(ring);
}
