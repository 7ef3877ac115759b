import { isTraced, nameRing, type RingVertex } from '../../core/ringVertex';
import { mayBeSurveyed } from '../../core/vertexSources';
import type { AreaSize } from './measureArea';

/** Where the outline of a drawn area comes from, and what it can't be used for. */
export function describeArea(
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
