import { formatArea, formatDistance } from '../../core/format';
import { isTraced, nameRing, type RingVertex } from '../../core/ringVertex';
import { mayBeSurveyed } from '../../core/vertexSources';
import type { AreaSize } from './measureArea';

/** What the map says of the drawn area. */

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
