import { geometryAreaM2, squareMetresToHectares } from '../../../core/geometry/trapezoids';
import type { LonLatRing } from '../../../core/publicFeature';
import type { LonLat } from '../../../core/webMercator';
import { leastPolygonM2 } from '../record/surveyAreas';
import type { TemporalVector } from '../record/surveyModel';
import type { FeatureDescription } from './importedAttributes';

/** What is found in a file of polygons that were drawn in another program: polygons, and reasons why others are none. */

export type ImportFailure =
  | 'projected-coordinates'
  | 'invalid-coordinates'
  | 'unsupported-geometry'
  | 'kmz-not-supported'
  | 'invalid-format';

/** A polygon that was read, with what its file says of it. */
interface FoundVector {
  kind: 'vector';
  vector: TemporalVector;
  hasOwn: FeatureDescription['hasOwn'];
}

interface FoundFailure {
  kind: 'failure';
  code: ImportFailure;
  /** A feature or a polygon was left out; else the whole file couldn't be read. */
  isSkipped: boolean;
}

export type Finding = FoundVector | FoundFailure;

export const skip = (code: ImportFailure): Finding => ({ kind: 'failure', code, isSkipped: true });

let importedCount = 0;

/** The polygon as a part of the survey. Its rings are checked, since they come from outside. */
export function buildVector(
  polygon: readonly unknown[],
  { year, classe, label, hasOwn }: FeatureDescription,
): Finding {
  const rings = parseRings(polygon);
  if (typeof rings === 'string') return skip(rings);
  const areaM2 = geometryAreaM2({ type: 'Polygon', coordinates: rings });
  if (!(areaM2 >= leastPolygonM2)) return skip('invalid-coordinates');
  importedCount += 1;
  const vector: TemporalVector = {
    id: `imp-${Date.now().toString(36)}-${importedCount}`,
    year,
    classe,
    rings,
    source: 'importado',
    ...(label && { label }),
    areaHa: squareMetresToHectares(areaM2),
    createdAt: new Date().toISOString(),
  };
  return { kind: 'vector', vector, hasOwn };
}

type RingFailure = Extract<ImportFailure, 'projected-coordinates' | 'invalid-coordinates'>;

function parseRings(polygon: readonly unknown[]): LonLatRing[] | RingFailure {
  const rings: LonLatRing[] = [];
  for (const given of polygon) {
    const ring = parseGeoJsonRing(given);
    if (typeof ring === 'string') return ring;
    rings.push(ring);
  }
  return rings;
}

function parseGeoJsonRing(given: unknown): LonLatRing | RingFailure {
  if (!Array.isArray(given)) return 'invalid-coordinates';
  const ring: LonLatRing = [];
  for (const position of given) {
    const [lon, lat] = Array.isArray(position) ? position : [];
    if (!Number.isFinite(lon) || !Number.isFinite(lat)) return 'invalid-coordinates';
    if (Math.abs(lon) > 180 || Math.abs(lat) > 90) return 'projected-coordinates';
    const last = ring.at(-1);
    if (lon !== last?.[0] || lat !== last?.[1]) ring.push([lon, lat]);
  }
  const [first] = ring;
  if (!first || new Set(ring.map(String)).size < 3) return 'invalid-coordinates';
  const isClosed = String(first) === String(ring.at(-1));
  return isClosed ? ring : [...ring, [...first] as LonLat];
}
