import { computeSideDistance } from '../core/geometry/ringGeometry';
import type { SurveyPoint } from '../core/records';
import type { ImportResult } from './results';

/**
 * The first point again at the end of a survey, which would make a side without length. Who measured a point twice is asked;
 * where a table only repeats its first row it is dropped.
 */

/** Metres. Who ends a survey on its first corner measures it again this near to the first time. */
const measuredAgainM = 0.2;

export function findClosingRepeat(points: readonly SurveyPoint[]): SurveyPoint | undefined {
  const [first, last] = [points[0], points.at(-1)];
  const isRepeated = points.length > 3 && first && last && computeSideDistance(first, last) <= measuredAgainM;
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

/** Metres, along each axis. */
const writtenAgainM = 1e-4;

export function findWrittenClosing(points: readonly SurveyPoint[]): SurveyPoint | undefined {
  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last || points.length < 2) return undefined;
  const isRepeated =
    Math.abs(last.e - first.e) <= writtenAgainM && Math.abs(last.n - first.n) <= writtenAgainM;
  return isRepeated ? last : undefined;
}
