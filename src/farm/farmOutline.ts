import { listOuterRings } from '../core/earth/featureGeometry';
import type { FeatureGeometry, LonLatRing } from '../core/earth/publicFeature';
import { closeRing } from '../core/geometry/ring';
import { simplifyRing } from '../registries/parcelOutlines';
import { geometryBbox, type LatLonBounds } from './farmRecords';

/** The outline with the most positions among those of the parts. */
export function largestOuterRing(geometry: FeatureGeometry): LonLatRing | null {
  return listOuterRings(geometry).reduce<LonLatRing | null>(
    (largest, ring) => (ring.length > (largest?.length ?? 0) ? ring : largest),
    null,
  );
}

const maxPositions = 80;

/** Every k-th position from the first on, and the first again at the end. */
export function thinRing(ring: LonLatRing): LonLatRing {
  const step = Math.max(1, Math.ceil(ring.length / maxPositions));
  return closeRing(ring.filter((_, index) => index % step === 0));
}

/** What the vegetation service is sent: a ring that is short enough goes as it stands. */
export function decimateRing(ring: LonLatRing): LonLatRing {
  return ring.length <= maxPositions ? ring : thinRing(ring);
}

/** Degrees, about a metre. */
const outlineTolerance = 0.00001;
const outlineDecimals = 6;

/**
 * What is kept of a registry's outline, which may have thousands of positions along a river. A short one stays as it is:
 * a report on the watched farm states the same areas as one on the registry's parcel.
 */
export function simplifyOutline(geometry: FeatureGeometry): FeatureGeometry {
  const round = (degrees: number) => Number(degrees.toFixed(outlineDecimals));
  const shorten = (ring: LonLatRing): LonLatRing =>
    ring.length <= maxPositions
      ? ring
      : simplifyRing(ring, outlineTolerance).map(([lon, lat]) => [round(lon), round(lat)]);
  return geometry.type === 'Polygon'
    ? { type: 'Polygon', coordinates: geometry.coordinates.map(shorten) }
    : { type: 'MultiPolygon', coordinates: geometry.coordinates.map((rings) => rings.map(shorten)) };
}

interface KeptPlace {
  bbox: LatLonBounds;
  ring?: LonLatRing;
  outline?: FeatureGeometry;
}

/** The outline of the whole watched farm, if it is known: older records have one thinned ring. */
export function knownOutline({ bbox, ring, outline }: KeptPlace): FeatureGeometry | undefined {
  if (outline) return outline;
  const isWhole = ring && ring.length <= maxPositions / 2 && hasBox(ring, bbox);
  return isWhole ? { type: 'Polygon', coordinates: [ring] } : undefined;
}

/** The farm's outline, or the box around it where none is known: nothing on the farm may be missed. */
export function outlineOrBox(place: KeptPlace): FeatureGeometry {
  return knownOutline(place) ?? { type: 'Polygon', coordinates: [boxRing(place.bbox)] };
}

function boxRing({ minLon, minLat, maxLon, maxLat }: LatLonBounds): LonLatRing {
  return [
    [minLon, minLat],
    [minLon, maxLat],
    [maxLon, maxLat],
    [maxLon, minLat],
    [minLon, minLat],
  ];
}

/** The ring was neither thinned nor one of several far from each other. */
function hasBox(ring: LonLatRing, bbox: LatLonBounds): boolean {
  const box = geometryBbox({ coordinates: ring });
  return JSON.stringify(box) === JSON.stringify(bbox);
}

/** Whether two boxes are of one property; they may differ by about a metre. */
export const isSameBox = (a: LatLonBounds, b: LatLonBounds): boolean =>
  (Object.keys(a) as (keyof LatLonBounds)[]).every((side) => Math.abs(a[side] - b[side]) < outlineTolerance);
