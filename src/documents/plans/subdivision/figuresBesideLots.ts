import type { PlaneVertex } from '../../../core/records';
import { measureExtent } from '../planGeometry';
import type { CadSheetEntity } from './cadSheetEntities';

/** Of the larger side of what the lots span, on each side of it. */
const roomShare = 0.25;

/**
 * Tells which figures the plan shows whole. Others, such as a road that runs on or a neighbour's house, end at its
 * frame: with room for them the lots would be too small to read.
 */
export function besideLotsTestOf(
  corners: readonly PlaneVertex[],
): (figure: Pick<CadSheetEntity, 'ptsUtm'>) => boolean {
  const { middleE, middleN, spanE, spanN } = measureExtent(corners);
  const room = roomShare * Math.max(spanE, spanN);
  const isNear = ({ e, n }: PlaneVertex) =>
    Math.abs(e - middleE) <= spanE / 2 + room && Math.abs(n - middleN) <= spanN / 2 + room;
  return ({ ptsUtm }) => ptsUtm.every(isNear);
}
