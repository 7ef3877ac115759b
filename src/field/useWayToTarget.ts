/*
 * Joins the field state, the heading and the measured way to the target into one answer for the
 * screen. Position, accuracy and metrics are passed on even when the position is old, but arrival
 * is claimed only from a current one. When the metrics alone would say "arrived", or are too
 * vague, a doubt is worded instead.
 */
import type { LatLon } from '../core/records';
import { formatAccuracy, measureNavigation, type NavigationMetrics } from '../platform/positionFix';
import { useFieldState } from './fieldState';
import { compassPointLabel, formatWholeBearing } from './navigationTexts';
import type { StakeoutTarget } from './stakeout';
import { useTrueHeading } from './useTrueHeading';

/** What the position tells of the way to the target. */
export interface WayToTarget {
  position?: LatLon;
  isLocating: boolean;
  headingDeg: number | null;
  metrics?: NavigationMetrics;
  hasArrived: boolean;
  /** Why nobody can say whether the surveyor has arrived. */
  doubt?: string;
  bearingText?: string;
  accuracyText?: string;
}

export function useWayToTarget(target: StakeoutTarget): WayToTarget {
  const position = useFieldState((field) => field.position);
  const accuracy = useFieldState((field) => field.accuracy);
  const isLocating = useFieldState((field) => field.isLocating);
  // An old position doesn't tell where the surveyor stands now.
  const isCurrent = useFieldState((field) => field.isLocating && field.quality?.usable !== false);
  const isOld = useFieldState((field) => field.quality?.stale === true);
  const headingDeg = useTrueHeading(position ?? target.coord);
  const metrics = position && measureNavigation(position, target.coord, accuracy);
  // The metrics may say "arrived" for a position that is no longer usable; this then stays false
  // and the doubt explains why. Without metrics it is false too.
  const hasArrived = isCurrent && metrics?.hasArrived === true;
  // Covers null and undefined; an accuracy of 0 is still formatted.
  const accuracyText = accuracy == null ? undefined : formatAccuracy(accuracy);
  return {
    position,
    isLocating,
    headingDeg,
    metrics,
    hasArrived,
    doubt: isLocating && !hasArrived ? describeDoubt(metrics, isOld, accuracyText) : undefined,
    bearingText:
      metrics && `${compassPointLabel(metrics.bearingDeg)} · ${formatWholeBearing(metrics.bearingDeg)}`,
    accuracyText,
  };
}

/** Nothing when the surveyor clearly hasn't arrived. */
function describeDoubt(
  metrics: NavigationMetrics | undefined,
  isOld: boolean,
  accuracyText = 'sem precisão informada',
): string | undefined {
  if (!metrics?.hasArrived && !metrics?.isTooVague) return undefined;
  // The caller asks only while `hasArrived` is false, so metrics that say "arrived" here mean that
  // the position isn't current. What is left is a recent position that is too vague.
  return isOld || metrics.hasArrived
    ? 'Sem posição atual: não dá para dizer se você chegou.'
    : `GPS ${accuracyText}: vago demais para dizer se você chegou.`;
}
