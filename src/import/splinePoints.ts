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

/** De Boor's rule, with weighted points in one dimension more. */
function placeAt(
  knot: number,
  { degree, knots, controlPoints, weights }: Pick<Spline, 'degree' | 'knots' | 'controlPoints' | 'weights'>,
): CadPoint {
  let span = controlPoints.length - 1;
  while (span > degree && knots[span]! > knot) span--;
  while (span > degree && knots[span] === knots[span + 1]) span--;
  const pulls = Array.from({ length: degree + 1 }, (_, j) => {
    const index = span - degree + j;
    const { x, y, z = 0 } = controlPoints[index]!;
    const weight = weights?.[index] || 1;
    return [x * weight, y * weight, z * weight, weight];
  });
  for (let round = 1; round <= degree; round++) {
    for (let j = degree; j >= round; j--) {
      const from = knots[span - degree + j]!;
      const width = knots[span + 1 + j - round]! - from;
      const share = width === 0 ? 0 : (knot - from) / width;
      pulls[j] = pulls[j]!.map((value, axis) => (1 - share) * pulls[j - 1]![axis]! + share * value);
    }
  }
  const [x, y, z, weight] = pulls[degree] as [number, number, number, number];
  return { x: x / weight, y: y / weight, z: z / weight };
}
