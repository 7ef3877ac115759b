import { dropLastPoint } from '../closingPoint';
import { exchangeAxes } from '../exchangeAxes';
import type { ImportResult } from '../results';

/** What the user said of the points in the preview. */
interface PreviewAnswers {
  /** Whether the first of a point's two numbers is the northing; nothing before the user chose. */
  isExchanged?: boolean;
  /** Whether the last point is the first one again, and left out. */
  isLastDropped?: boolean;
}

/** The survey as the user completed it. */
export function applyAnswers(
  read: ImportResult,
  { isExchanged, isLastDropped }: PreviewAnswers,
): ImportResult {
  const points = isExchanged ? exchangeAxes(read.points) : read.points;
  const ordered = isExchanged === undefined ? read : { ...read, points, needsAxisOrder: undefined };
  return isLastDropped ? dropLastPoint(ordered) : ordered;
}
