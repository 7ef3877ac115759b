import { computeBearing, computeHaversineDistance } from '../../core/geometry/greatCircle';
import type { LatLon } from '../../core/records';
import { useFieldState } from '../../field/fieldState';
import { NavigationLine, PillLabel, TargetMarks } from '../../field/stakeout/NavigationLine';
import { formatLineDistance, formatWholeBearing } from '../../field/stakeout/navigationTexts';
import { placeOnBoard } from '../../surface/board';
import { useRestingView } from '../../surface/useSurfaceView';
import type { LayerProps } from '../groups';
import styles from './drawings.module.css';

/** The line to the target, and the marks of the typed targets. */
export function NavigationLayer({ map: { stakeout, mode }, stage: { board } }: LayerProps) {
  const { target, manualTargets } = stakeout;
  return (
    <>
      {target && mode.current === 'navigate' && <NavigationLine target={target.coord} board={board} />}
      <TargetMarks
        target={target?.coord}
        manualTargets={manualTargets.map(({ coord }) => coord)}
        board={board}
      />
    </>
  );
}

/** A line from the surveyor's position to the middle of the view, with its length and azimuth. */
export function LineToCentre({ map: { surface }, stage: { board } }: LayerProps) {
  const position = useFieldState((field) => field.position);
  const center = useRestingView(surface);
  if (!position) return null;
  const from = placeOnBoard(board, position);
  const to = placeOnBoard(board, center);
  const way = { x1: from.x, y1: from.y, x2: to.x, y2: to.y };
  return (
    <>
      <line {...way} className={styles.centreGlow} />
      <line {...way} className={styles.centreWay} />
      <PillLabel
        place={`translate(${(from.x + to.x) / 2} ${(from.y + to.y) / 2})`}
        text={describeWay(position, center)}
      />
    </>
  );
}

/** How far and in which direction one place lies from another. */
export const describeWay = (from: LatLon, to: LatLon) =>
  `${formatLineDistance(computeHaversineDistance(from, to))} · ${formatWholeBearing(computeBearing(from, to))}`;
