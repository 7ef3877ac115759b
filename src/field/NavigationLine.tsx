/*
 * Draws an SVG line from the position in the field state to the given target, with an arrow head
 * and a distance label on it. Both ends are first turned into board places, from which the line,
 * head and label are laid out. The distance comes from the coordinates instead, so the board's
 * zoom does not affect it.
 */
import { computeHaversineDistance } from '../core/geometry/greatCircle';
import type { LatLon } from '../core/records';
import { type Board, placeOnBoard } from '../surface/board';
import styles from './fieldLayers.module.css';
import { useFieldState } from './fieldState';
import { formatLineDistance } from './navigationTexts';
import { PillLabel } from './PillLabel';

/** Shares of the way: the head stands clear of the distance, which is in the middle. */
const placesOnWay = { distance: 0.5, head: 0.62 };

/** Leads the eye from the position to the target. */
export function NavigationLine({ target, board }: { target: LatLon; board: Board }) {
  const position = useFieldState((field) => field.position);
  if (!position) return null;
  const from = placeOnBoard(board, position);
  const to = placeOnBoard(board, target);
  const way = { x1: from.x, y1: from.y, x2: to.x, y2: to.y };
  // The head is drawn pointing along +x and SVG's y grows downwards, so this angle turns it
  // without any offset: from (100, 100) to (200, 200) gives 45 degrees, with the head at (162.0,
  // 162.0).
  const angle = (Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI;
  const at = (share: number) =>
    `translate(${(from.x + (to.x - from.x) * share).toFixed(1)} ${(from.y + (to.y - from.y) * share).toFixed(1)})`;
  return (
    <>
      <line {...way} className={styles.wayGlow} />
      <line {...way} className={styles.way} />
      <path
        d="M11 0L-7 -8V8Z"
        transform={`${at(placesOnWay.head)} rotate(${angle.toFixed(1)})`}
        className={styles.wayHead}
      />
      <PillLabel
        place={at(placesOnWay.distance)}
        text={formatLineDistance(computeHaversineDistance(position, target))}
        className={styles.wayLabel}
      />
    </>
  );
}
