import { formatDecimal } from '../../core/format';
import { valueAround } from '../../core/geometry/ring';
import { distanceBetween, measureTextSlantDeg } from '../../core/geometry/segment';
import type { MemorialSegment } from '../../core/records';
import { computePointsCentroid, type PagePoint } from '../planGeometry';
import { lineBetween, type PageLine } from './labelBoxes';
import type { PlanLabelInput } from './planLabelInput';

/** The sides of a perimeter as they lie on a landscape plan, and how much can be written along them. */

export type SegmentLabelTier = 'skip' | 'compact' | 'medium' | 'full';

/** Of a side on the page; for the larger letters of the others it has to be long on the ground, too. */
const shortest = { compact: 18, medium: 46, full: 82 };
const shortestMediumM = 6;

export function classifySegmentLabel(pageLength: number, distanceM: number): SegmentLabelTier {
  if (pageLength < shortest.compact) return 'skip';
  if (pageLength < shortest.medium || distanceM < shortestMediumM) return 'compact';
  return pageLength < shortest.full ? 'medium' : 'full';
}

/** A side that is long enough on the page for a text. */
export interface PageSide {
  /** Of the side in the perimeter. */
  index: number;
  /** Its distance and azimuth, as written. */
  dist: string;
  az: string;
  tier: Exclude<SegmentLabelTier, 'skip'>;
  line: PageLine;
  length: number;
  middle: PagePoint;
  /** Unit vectors along the side and outward from it. */
  along: PagePoint;
  outward: PagePoint;
  /** Rotation at which its texts read from left to right. */
  rotationDeg: number;
}

/** The two texts along a side. */
export const writeSide = ({ distance, azimuthDMS }: MemorialSegment) => ({
  dist: formatDecimal(distance, 2),
  az: azimuthDMS,
});

/** The longest first. */
export function listPageSides({ pts, segments }: PlanLabelInput): PageSide[] {
  const centroid = computePointsCentroid(pts);
  const sides = segments.slice(0, pts.length).flatMap((segment, index): PageSide[] => {
    const [start, end] = [valueAround(pts, index), valueAround(pts, index + 1)];
    const length = distanceBetween(end, start);
    const tier = classifySegmentLabel(length, segment.distance);
    if (tier === 'skip') return [];
    const middle = { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 };
    const along = { x: (end.x - start.x) / length, y: (end.y - start.y) / length };
    const facesCentroid = -along.y * (centroid.x - middle.x) + along.x * (centroid.y - middle.y) >= 0;
    return [
      {
        index,
        ...writeSide(segment),
        tier,
        line: lineBetween(start, end),
        length,
        middle,
        along,
        outward: facesCentroid ? { x: along.y, y: -along.x } : { x: -along.y, y: along.x },
        rotationDeg: measureTextSlantDeg(start, end),
      },
    ];
  });
  return sides.sort((a, b) => b.length - a.length);
}
