/*
 * Draws a compass whose dial turns against the phone's heading while an arrow shows the way to
 * walk. The two turn independently: the arrow's angle already counts from the phone's top, so it
 * is drawn beside the dial's rotated group and not inside it.
 */
import { CompassDial } from './CompassDial';
import styles from './CompassRose.module.css';
import { useShortestTurn } from './useShortestTurn';

interface CompassRoseProps {
  /** Where to walk, from the phone's top; null while no bearing is known. */
  arrowAngle: number | null;
  /**
   * Null while no heading is known: the dial then rests at 0 with north up, and a caption says so
   * if there is an arrow.
   */
  headingDeg: number | null;
  hasArrived: boolean;
  /** Pixels of its side. */
  size: number;
}

/** From the drawing's middle, its origin, to its edges; it is scaled to any size. */
const reach = 78;

export function CompassRose({ arrowAngle, headingDeg, hasArrived, size }: CompassRoseProps) {
  // With a heading of 90 the dial turns by -90, which brings the letter at its right, L, to the
  // top.
  return (
    <figure className={`${styles.rose} ${hasArrived ? styles.arrived : ''}`}>
      <svg
        width={size}
        height={size}
        viewBox={`${-reach} ${-reach} ${2 * reach} ${2 * reach}`}
        aria-hidden="true"
      >
        <circle r="72" className={styles.glow} />
        <CompassDial radius={66} rotation={-(headingDeg ?? 0)} letterRadius={47} tickLengths={[9, 5]} />
        {arrowAngle === null ? (
          <g opacity="0.5">
            <circle r="6" className={styles.hub} />
            <text className={styles.unknown}>?</text>
          </g>
        ) : (
          <TurnedArrow angle={arrowAngle} />
        )}
        <path d="M0 -76l6 10H-6z" className={styles.accent} />
      </svg>
      {arrowAngle !== null && headingDeg === null && <figcaption>norte ↑</figcaption>}
    </figure>
  );
}

/**
 * A component of its own because hooks can't be called conditionally: it is mounted only while
 * there is an angle.
 */
function TurnedArrow({ angle }: { angle: number }) {
  const turned = useShortestTurn(angle);
  return (
    <g className={styles.arrow} style={{ transform: `rotate(${turned}deg)` }}>
      <path d="M0 -46L15 -6L0 -16L-15 -6Z" className={styles.accent} />
      <path d="M0 30L7 8H-7Z" className={styles.tail} />
      <circle r="6" className={styles.hub} />
      <circle r="2.4" className={styles.accent} />
    </g>
  );
}
