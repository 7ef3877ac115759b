import { computeBearing, computeHaversineDistance } from '../../core/geometry/greatCircle';
import type { LatLon } from '../../core/records';
import { formatLineDistance, formatWholeBearing } from '../../field/navigationTexts';

/** How far and in which direction one place lies from another. */
export const describeWay = (from: LatLon, to: LatLon) =>
  `${formatLineDistance(computeHaversineDistance(from, to))} · ${formatWholeBearing(computeBearing(from, to))}`;
