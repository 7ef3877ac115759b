/*
 * Gives each polygon one fate and derives the list of kept ones, the counts and the area outside
 * from that single result. The kept polygons and the three counts therefore add up to the number
 * of polygons given. The checks run from the key to repetition, then to the polygon's own area and
 * at last to its part within the property.
 */
import { type ClipIndex, clipToIndex } from '../../../core/geometry/pieces';
import { geometryAreaM2, type Piece, squareMetresToHectares } from '../../../core/geometry/trapezoids';
import type { FeatureGeometry } from '../../../core/publicFeature';
import { leastPolygonM2 } from '../record/surveyAreas';
import { vectorDedupKey } from '../record/surveyKey';
import type { TemporalVector } from '../record/surveyModel';

/** A polygon that counts, with its part within the property. */
export interface KeptVector extends Pick<TemporalVector, 'year' | 'classe'> {
  fate: 'kept';
  pieces: Piece[];
  /** What it has beside the property. */
  outsideM2: number;
}

type SortedVector = KeptVector | { fate: 'outside'; outsideM2: number } | { fate: 'invalid' | 'duplicate' };

/** Separates the polygons that count from the invalid, repeated and outside ones, which are only counted. */
export function sortVectors(vectors: readonly TemporalVector[], index: ClipIndex) {
  const seen = new Set<string>();
  const sorted = vectors.map((vector): SortedVector => {
    const identity = vectorDedupKey(vector);
    if (identity === null) return { fate: 'invalid' };
    if (seen.has(identity)) return { fate: 'duplicate' };
    // Noted before the polygon is cut, so a second copy of one that is too small or outside counts
    // as a duplicate, whatever became of the first.
    seen.add(identity);
    return cutVector(vector, index);
  });
  const countOf = (fate: SortedVector['fate']) => sorted.filter((vector) => vector.fate === fate).length;
  return {
    kept: sorted.filter((vector) => vector.fate === 'kept'),
    invalidVectors: countOf('invalid'),
    duplicateVectors: countOf('duplicate'),
    discardedOutside: countOf('outside'),
    outsideAreaHa: squareMetresToHectares(sorted.reduce((sum, vector) => sum + measureOutside(vector), 0)),
  };
}

const measureOutside = (vector: SortedVector) =>
  vector.fate === 'kept' || vector.fate === 'outside' ? vector.outsideM2 : 0;

function cutVector({ year, classe, rings }: TemporalVector, index: ClipIndex): SortedVector {
  const geometry: FeatureGeometry = { type: 'Polygon', coordinates: rings };
  const ownM2 = geometryAreaM2(geometry);
  // Negated so that an area of NaN is invalid too; a plain "less than" would let it pass.
  if (!(ownM2 >= leastPolygonM2)) return { fate: 'invalid' };
  const { areaM2, pieces } = clipToIndex(geometry, index);
  // A remnant within the property below the least area is dropped, and the polygon's whole area
  // counts as outside.
  if (areaM2 < leastPolygonM2) return { fate: 'outside', outsideM2: ownM2 };
  // Of 10,000 m² with 7,000 within, 3,000 are outside. Should the cut area come out slightly
  // larger than the polygon's own, the result is 0 and not negative.
  return { fate: 'kept', year, classe, pieces, outsideM2: Math.max(0, ownM2 - areaM2) };
}
