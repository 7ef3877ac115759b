/*
 * Draws the position marker on the board: an accuracy circle, a heading cone and the dot itself,
 * all around one translated origin. Everything comes from the field state except the heading,
 * which the cone reads for itself. A position kept after locating has stopped is still drawn, but
 * in the old style and without a cone.
 */
import { computeMetresPerPixel } from '../core/earth/webMercator';
import type { LatLon } from '../core/records';
import { placeOnBoard } from '../surface/board';
import type { Stage } from '../surface/surface';
import { useTrueHeading } from './compass/useTrueHeading';
import styles from './fieldLayers.module.css';
import { useFieldState } from './fieldState';

const leastRadiusPx = 14;
const largestRadiusPx = 220;

/** Where the surveyor stands, how surely, and where the phone points. */
export function PositionLayer({ stage: { board } }: { stage: Stage }) {
  const position = useFieldState((field) => field.position);
  const accuracy = useFieldState((field) => field.accuracy);
  const level = useFieldState((field) => field.quality?.level);
  const isLocating = useFieldState((field) => field.isLocating);
  if (!position) return null;
  const { x, y } = placeOnBoard(board, position);
  const isVague = level === 'approximate' || level === 'bad';
  // Metres become pixels at this latitude and zoom, then are clamped when drawn: at 0.5 m per
  // pixel, 30 m gives 60 px, 3 m gives 6 and is drawn as 14, 200 m gives 400 and is drawn as 220.
  const radius = (accuracy ?? 0) / computeMetresPerPixel(position.lat, board.zoom);
  return (
    <g
      transform={`translate(${x.toFixed(1)} ${y.toFixed(1)})`}
      className={!isLocating ? styles.old : isVague ? styles.vague : undefined}
    >
      {accuracy != null && accuracy > 0 && (
        <circle r={Math.min(largestRadiusPx, Math.max(leastRadiusPx, radius))} className={styles.accuracy} />
      )}
      {isLocating && !isVague && <HeadingCone place={position} />}
      <circle r="22" className={styles.halo} />
      <circle r="11" fill="#ffffff" />
      <circle r="8" className={styles.position} />
      <circle r="3.5" fill="#ffffff" />
    </g>
  );
}

/**
 * A component of its own, so that the heading hook runs only while a cone is wanted; a hook may
 * not be called conditionally inside PositionLayer.
 */
function HeadingCone({ place }: { place: LatLon }) {
  const headingDeg = useTrueHeading(place);
  // Compared with null because 0 is a valid heading, due north.
  if (headingDeg === null) return null;
  return (
    <path d="M0 0L-20 -52A56 56 0 0 1 20 -52Z" transform={`rotate(${headingDeg})`} className={styles.cone} />
  );
}
