import { computeRingAreaEn, computeRingPerimeterEn, type PlaneVertex } from '../../core/ringGeometry';
import { projectRing } from '../../core/ringMeasures';
import { isCrossedRing } from '../../core/ringOrientation';
import type { RingVertex } from '../../core/ringVertex';

export interface AreaSize {
  /** The vertices in UTM metres, rounded as in the documents: so sides, perimeter and area agree with those. */
  positions: readonly PlaneVertex[];
  /** Undefined for a crossed outline, whose parts would cancel each other. */
  areaM2?: number;
  perimeterM: number;
  /** The outline crosses or touches itself. */
  isCrossed: boolean;
}

export function measureArea(vertices: readonly RingVertex[]): AreaSize {
  const positions = projectRing(vertices);
  const isCrossed = isCrossedRing(positions);
  return {
    positions,
    areaM2: isCrossed ? undefined : computeRingAreaEn(positions),
    perimeterM: computeRingPerimeterEn(positions),
    isCrossed,
  };
}
