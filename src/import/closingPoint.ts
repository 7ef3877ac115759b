import type { SurveyPoint } from '../core/records';
import { computeSideDistance } from '../core/ringGeometry';
import type { ImportResult } from './results';

/** Metres. Who ends a survey on its first corner measures it again this near to the first time. */
const sameCornerM = 0.2;

/** The last point where it is the first one again; as a vertex it would make a side without length. */
export function findClosingRepeat(points: readonly SurveyPoint[]): SurveyPoint | undefined {
  const [first, last] = [points[0], points.at(-1)];
  const isRepeated = points.length > 3 && first && last && computeSideDistance(first, last) <= sameCornerM;
  return isRepeated ? last : undefined;
}

/** The result without its last point; a side that ended there ends at the first point. */
export function dropLastPoint(result: ImportResult): ImportResult {
  const [first, last] = [result.points[0], result.points.at(-1)];
  if (!first || !last) return result;
  return {
    ...result,
    points: result.points.slice(0, -1),
    boundaries: result.boundaries
      ?.filter(({ fromPointId }) => fromPointId !== last.id)
      .map((side) => (side.toPointId === last.id ? { ...side, toPointId: first.id } : side)),
  };
}
