import { sidesOf } from '../../core/geometry/ring';
import type { CadPoint } from './cadRecords';

interface Spline {
  degree: number;
  knots: readonly number[];
  controlPoints: readonly CadPoint[];
  /** As many as there are control points, or none where all pull alike. */
  weights?: readonly number[];
  /** The places that it was drawn through. */
  fitPoints: readonly CadPoint[];
}

/**
 * Places on a spline from its start to its end: those that it was drawn through, which are what was surveyed, or where
 * the file doesn't keep them, those at its knots.
 */
export function listSplinePoints({
  degree,
  knots,
  controlPoints,
  weights,
  fitPoints,
}: Spline): readonly CadPoint[] {
  if (fitPoints.length >= 2) return fitPoints;
  const isWhole = degree >= 1 && controlPoints.length > degree;
  if (!isWhole || knots.length !== controlPoints.length + degree + 1) return controlPoints;
  const inner = knots.slice(degree, controlPoints.length + 1);
  const distinct = inner.filter((knot, i) => i === 0 || knot > inner[i - 1]!);
  return distinct.map((knot) => placeAt(knot, { degree, knots, controlPoints, weights }));
}

/** De Boor's rule: neighbouring control points are mixed until one place is left. */
function placeAt(
  knot: number,
  { degree, knots, controlPoints, weights }: Pick<Spline, 'degree' | 'knots' | 'controlPoints' | 'weights'>,
): CadPoint {
  // A whole spline has a knot for each index up to `span` + `degree`.
  let span = controlPoints.length - 1;
  while (span > degree && knots[span]! > knot) span--;
  while (span > degree && knots[span] === knots[span + 1]) span--;
  const first = span - degree;
  let pulls = controlPoints.slice(first, span + 1).map(({ x, y, z = 0 }, i) => {
    const weight = weights?.[first + i] || 1;
    return { x: x * weight, y: y * weight, z: z * weight, weight };
  });
  for (let round = 1; round <= degree; round++) {
    const neighbours = sidesOf(pulls).slice(0, -1);
    pulls = neighbours.map(([a, b], i) => {
      const [from, to] = [knots[first + round + i]!, knots[span + 1 + i]!];
      const share = to === from ? 0 : (knot - from) / (to - from);
      const mix = (one: number, other: number) => (1 - share) * one + share * other;
      return { x: mix(a.x, b.x), y: mix(a.y, b.y), z: mix(a.z, b.z), weight: mix(a.weight, b.weight) };
    });
  }
  const { x, y, z, weight } = pulls[0]!;
  return { x: x / weight, y: y / weight, z: z / weight };
}
