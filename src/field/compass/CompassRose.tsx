import { useRef } from 'react';
import { normalizeDegrees } from '../../core/numbers';
import styles from './CompassRose.module.css';

interface CompassRoseProps {
  /** Where to walk, from the phone's top; null while no bearing is known. */
  arrowAngle: number | null;
  headingDeg: number | null;
  hasArrived: boolean;
  /** Pixels of its side. */
  size: number;
}

/** From the drawing's middle, its origin, to its edges; it is scaled to any size. */
const reach = 78;

export function CompassRose({ arrowAngle, headingDeg, hasArrived, size }: CompassRoseProps) {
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

/** The same direction, counted on from the last one: an arrow that passes north must not swing all the way back. */
export function useShortestTurn(angle: number): number {
  const shown = useRef(angle);
  const turn = normalizeDegrees(angle - shown.current + 180) - 180;
  shown.current += turn;
  return shown.current;
}

const letters = ['N', 'L', 'S', 'O'];

interface DialProps {
  radius: number;
  /** Degrees by which the dial is turned against the phone. */
  rotation: number;
  letterRadius: number;
  tickLengths: readonly [long: number, short: number];
}

/** Ring, ticks and the four letters, which stay upright however the dial is turned. Its middle is the drawing's origin. */
export function CompassDial({ radius, rotation, letterRadius, tickLengths }: DialProps) {
  return (
    <g transform={`rotate(${rotation})`}>
      <circle r={radius} className={styles.ring} />
      {Array.from({ length: 24 }, (_, index) => {
        const isLong = index % 6 === 0;
        return (
          <line
            key={index}
            y1={-radius}
            y2={tickLengths[isLong ? 0 : 1] - radius}
            transform={`rotate(${index * 15})`}
            className={isLong ? styles.longTick : styles.tick}
          />
        );
      })}
      {letters.map((letter, index) => {
        const angle = index * 90;
        return (
          <text
            key={letter}
            transform={`rotate(${angle}) translate(0 ${-letterRadius}) rotate(${-angle - rotation})`}
            className={`${styles.letter} ${letter === 'N' ? styles.north : ''}`}
          >
            {letter}
          </text>
        );
      })}
    </g>
  );
}
