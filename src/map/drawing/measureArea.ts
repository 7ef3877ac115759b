import { formatArea, formatDistance } from '../../core/format/format';
import { computeRingAreaEn, computeRingPerimeterEn } from '../../core/geometry/ringGeometry';
import { projectRing } from '../../core/geometry/ringMeasures';
import { isCrossedRing } from '../../core/geometry/ringOrientation';
import type { PlaneVertex } from '../../core/records';
import { isTraced, nameRing, type RingVertex } from '../../core/survey/ringVertex';
import { mayBeSurveyed } from '../../core/survey/vertexSources';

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

/** On the button that makes a project of it. */
export function describeSize({ areaM2, perimeterM, positions }: AreaSize): string {
  const area = areaM2 === undefined ? 'Área inválida' : formatArea(areaM2);
  return `${area} · ${formatDistance(perimeterM)} · ${positions.length} vért`;
}

/** Where its outline comes from and what that can't be used for; of a crossed one only that. */
export function describeOutline(
  vertices: readonly RingVertex[],
  { isCrossed }: Pick<AreaSize, 'isCrossed'>,
): string {
  if (isCrossed) {
    return '⚠ Os lados se cruzam: a área calculada não é válida. Confira a ordem dos vértices.';
  }
  if (vertices.every(({ source = 'traced' }) => mayBeSurveyed(source))) return nameRing(vertices);
  const origin = isTraced(vertices) ? 'Estimativa por satélite' : nameRing(vertices);
  return `${origin} — use como croqui · GNSS/RTK p/ documento oficial`;
}
