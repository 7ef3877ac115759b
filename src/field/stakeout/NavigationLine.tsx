/*
 * Draws the stakeout's marks on the map as SVG: the line from the position to the target with its
 * arrowhead and distance, a pin for each typed place and rings around the chosen target. Places
 * pass through placeOnBoard first, so lines, marks and labels share the board's coordinates. The
 * distance itself is measured from the latitudes and longitudes, not from the drawing, so the
 * board's scale doesn't affect it.
 */
import { computeHaversineDistance } from '../../core/geometry/greatCircle';
import type { LatLon } from '../../core/records';
import { type Board, placeOnBoard } from '../../surface/board';
import styles from '../fieldLayers.module.css';
import { useFieldState } from '../fieldState';
import { formatLineDistance } from './navigationTexts';

/** Shares of the way: the head stands clear of the distance, which is in the middle. */
const placesOnWay = { distance: 0.5, head: 0.62 };

/** Leads the eye from the position to the target. */
export function NavigationLine({ target, board }: { target: LatLon; board: Board }) {
  const position = useFieldState((field) => field.position);
  if (!position) return null;
  const from = placeOnBoard(board, position);
  const to = placeOnBoard(board, target);
  const way = { x1: from.x, y1: from.y, x2: to.x, y2: to.y };
  // The arrowhead's path points along +x, so 0 means no turn. SVG's y grows downwards and its
  // rotation runs clockwise, which is why no sign is changed: a target 10 right and 10 below gives
  // 45.
  const angle = (Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI;
  // A share of 0 is the position and 1 the target: from x 100 to x 200, the head's 0.62 lands on
  // 162.0.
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

/** The chosen target, and the places typed as coordinates. */
export function TargetMarks({
  target,
  manualTargets,
  board,
}: {
  target: LatLon | undefined;
  manualTargets: readonly LatLon[];
  board: Board;
}) {
  // Undefined without a target: the rings are then left out, but the pins are still drawn.
  const center = target && placeOnBoard(board, target);
  return (
    <>
      {manualTargets.map((place, index) => {
        // The pin's path has its tip at 0 0, so moving the group here puts the tip, not the
        // middle, on the place.
        const { x, y } = placeOnBoard(board, place);
        return (
          <g key={index} transform={`translate(${x.toFixed(1)} ${y.toFixed(1)})`}>
            <path
              d="M0 0C-4 -8 -10 -11 -10 -19A10 10 0 0 1 10 -19C10 -11 4 -8 0 0Z"
              className={styles.manual}
            />
            <circle cy="-19" r="3.5" fill="#ffffff" />
          </g>
        );
      })}
      {center && (
        <g transform={`translate(${center.x.toFixed(1)} ${center.y.toFixed(1)})`} className={styles.target}>
          <circle r="20" className={styles.targetPulse} />
          <circle r="15" />
          <circle r="5" className={styles.targetDot} />
        </g>
      )}
    </>
  );
}

interface PillLabelProps {
  /** SVG transform to its middle. */
  place: string;
  text: string;
  className?: string;
}

/** Roughly what a letter of the label takes. */
const letterPx = 8;
const sidesPx = 14;
const leastWidthPx = 40;

export function PillLabel({ place, text, className }: PillLabelProps) {
  // Estimated from the letter count, since the text isn't measured: 6 letters give 6 × 8 + 14 =
  // 62, while 3 give 38 and are raised to 40.
  const width = Math.max(leastWidthPx, letterPx * text.length + sidesPx);
  return (
    <g transform={place} className={className}>
      <rect x={-width / 2} y="-11" width={width} height="22" rx="11" className={styles.pill} />
      <text y="5" className={styles.pillText}>
        {text}
      </text>
    </g>
  );
}
