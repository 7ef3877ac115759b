/*
 * Draws a pin for each manually typed place and a ringed mark for the chosen target, all in board
 * places. The target comes last and so lies over a pin at the same spot.
 */
import type { LatLon } from '../core/records';
import { type Board, placeOnBoard } from '../surface/board';
import styles from './fieldLayers.module.css';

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
  const center = target && placeOnBoard(board, target);
  return (
    <>
      {manualTargets.map((place, index) => {
        // The pin's tip is at the origin of its path, so this translation puts the tip, not the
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
