import { computeRingAreaEn, computeRingPerimeterEn, type PlaneVertex } from '../../core/ringGeometry';
import { projectRing } from '../../core/ringMeasures';
import { detectPolygonOrientation } from '../../core/ringOrientation';
import type { RingVertex } from '../../core/ringVertex';

export interface AreaSize {
  /** The vertices in UTM metres, rounded as in the documents: so sides, perimeter and area agree with those. */
  positions: readonly PlaneVertex[];
  areaM2: number;
  perimeterM: number;
  /** The outline crosses or touches itself: its area means nothing. */
  isCrossed: boolean;
}

export function measureArea(vertices: readonly RingVertex[]): AreaSize {
  const positions = projectRing(vertices);
  return {
    positions,
    areaM2: vertices.length < 3 ? 0 : computeRingAreaEn(positions),
    perimeterM: vertices.length < 2 ? 0 : computeRingPerimeterEn(positions),
    isCrossed: vertices.length > 3 && detectPolygonOrientation(positions) === 'indeterminate',
  };
}
