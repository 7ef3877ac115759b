import type { Pixel } from '../../surface/view';
import { type LotLabel, labelHeight, widthOfLabel } from './lotLabels';

/** Shares of the cut's length, the best first. */
const handlePlaces = [0.5, 0.2, 0.8, 0.35, 0.65, 0.05, 0.95];
const handleSpacePx = 30;
export const knobRadiusPx = 14;

/**
 * Places the handle of each cut clear of the other handles and of the labels, in the cut's middle if possible. Among
 * many cuts some have none.
 */
export function placeHandles(
  cuts: readonly (readonly [from: Pixel, to: Pixel])[],
  labels: readonly LotLabel[],
): (Pixel | undefined)[] {
  const taken: Pixel[] = [];
  const isBesideLabels = ({ x, y }: Pixel) =>
    labels.every(
      ({ lot, at }) =>
        Math.abs(x - at.x) > widthOfLabel(lot) / 2 + knobRadiusPx ||
        Math.abs(y - at.y) > labelHeight / 2 + knobRadiusPx,
    );
  return cuts.map(([from, to]) => {
    const places = handlePlaces
      .map((share) => ({ x: from.x + share * (to.x - from.x), y: from.y + share * (to.y - from.y) }))
      .filter(({ x, y }) => taken.every((other) => Math.hypot(x - other.x, y - other.y) >= handleSpacePx));
    const free = places.find(isBesideLabels) ?? places[0];
    if (free) taken.push(free);
    return free;
  });
}
