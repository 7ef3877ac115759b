import { isFinitePosition } from '../checks';
import { boxOfRings } from '../earth/lonLatBox';
import type { FeatureGeometry, LonLatRing } from '../earth/publicFeature';
import type { LonLatBox } from '../records';

/** What stored and received geometries consist of, which may be damaged or none at all. */

/** Every ring of every part, outer ones and holes alike. */
export function polygonRings(geometry: FeatureGeometry | null | undefined): LonLatRing[] {
  return geometryPolygons(geometry)
    .flat()
    .filter((ring) => Array.isArray(ring) && ring.length >= 3);
}

/** The same as `listPolygons` for what was stored or received, and may be no polygon: then none. */
export function geometryPolygons(geometry: FeatureGeometry | null | undefined): LonLatRing[][] {
  if (!Array.isArray(geometry?.coordinates)) return [];
  if (geometry.type === 'Polygon') return [geometry.coordinates];
  return geometry.type === 'MultiPolygon' ? geometry.coordinates : [];
}

/** The box of all positions that are numbers. */
export function polygonBbox(geometry: FeatureGeometry | null | undefined): LonLatBox | null {
  const box = boxOfRings(polygonRings(geometry).map((ring) => ring.filter(isFinitePosition)));
  return box[0] <= box[2] ? box : null;
}
