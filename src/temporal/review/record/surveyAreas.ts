import { getMainPolygonRings } from '../../../core/earth/featureGeometry';
import type { FeatureGeometry } from '../../../core/earth/publicFeature';
import { buildClipIndex, type ClipIndex, clipToIndex } from '../../../core/geometry/pieces';
import { geometryAreaM2, squareMetresToHectares } from '../../../core/geometry/trapezoids';
import type { TemporalVector } from './surveyModel';

/** A polygon with less area is a slip of the finger, and one with less within the property only touches it. */
export const leastPolygonM2 = 1;

/** The area of a polygon as it was drawn, and the part within the property, which the report counts. */
export interface VectorArea {
  drawnHa: number;
  insideHa: number;
}

/** What was measured last for each property and polygon, since the lists ask for it at each render. */
const indexes = new WeakMap<FeatureGeometry, ClipIndex | null>();
const areas = new WeakMap<TemporalVector['rings'], VectorArea & { property: FeatureGeometry }>();

export function measureVector(
  property: FeatureGeometry,
  { rings }: Pick<TemporalVector, 'rings'>,
): VectorArea {
  const known = areas.get(rings);
  if (known?.property === property) return known;
  const index = indexes.get(property) ?? buildClipIndex(property);
  indexes.set(property, index);
  const geometry: FeatureGeometry = { type: 'Polygon', coordinates: rings };
  const area = {
    property,
    drawnHa: squareMetresToHectares(geometryAreaM2(geometry)),
    insideHa: index ? squareMetresToHectares(clipToIndex(geometry, index).areaM2) : 0,
  };
  areas.set(rings, area);
  return area;
}

/** A polygon may lie outside with this share of its area: that much is drawing precision. */
const outsideShare = 0.02;

export const reachesOutside = ({ drawnHa, insideHa }: VectorArea) => insideHa < drawnHa * (1 - outsideShare);

/** The report ignores such a polygon. */
export const isWhollyOutside = ({ insideHa }: VectorArea) =>
  insideHa < squareMetresToHectares(leastPolygonM2);

/** Two outlines are the same property when they have this share of their area in common. */
const sameGroundShare = 0.95;

/** Whether two outlines are the same property, measured by two sources. */
export function isSameGround(one: FeatureGeometry, other: FeatureGeometry): boolean {
  const index = buildClipIndex(one);
  if (!index) return false;
  const common = clipToIndex(other, index).areaM2;
  return common >= sameGroundShare * Math.max(index.areaM2, geometryAreaM2(other));
}

/** Whether the outline is the property's. Of one with several parts or a hole it is that of the largest part. */
export function isOutlineOf(property: FeatureGeometry, outline: FeatureGeometry): boolean {
  const main: FeatureGeometry = {
    type: 'Polygon',
    coordinates: getMainPolygonRings(property)?.slice(0, 1) ?? [],
  };
  return isSameGround(property, outline) || isSameGround(main, outline);
}
