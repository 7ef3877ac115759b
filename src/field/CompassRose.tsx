import styles from './CompassRose.module.css';
import { useShortestTurn } from './useShortestTurn';

const letters = ['N', 'L', 'S', 'O'];

interface DialProps {
  center: number;
  radius: number;
  /** Degrees by which the dial is turned against the phone. */
  rotation: number;
  letterRadius: number;
  tickLengths: readonly [long: number, short: number];
}

/** Ring, ticks and the four letters, which stay upright however the dial is turned. */
export function CompassDial({ center, radius, rotation, letterRadius, tickLengths }: DialProps) {
  return (
    <g transform={`rotate(${rotation} ${center} ${center})`}>
      <circle cx={center} cy={center} r={radius} className={styles.ring} />
      {Array.from({ length: 24 }, (_, index) => {
        const isLong = index % 6 === 0;
        return (
          <line
            key={index}
            x1={center}
            x2={center}
            y1={center - radius}
            y2={center - radius + tickLengths[isLong ? 0 : 1]}
            transform={`rotate(${index * 15} ${center} ${center})`}
            className={isLong ? styles.longTick : styles.tick}
          />
        );
      })}
      {letters.map((letter, index) => {
        const angle = ((index * 90 - 90) * Math.PI) / 180;
        const x = center + letterRadius * Math.cos(angle);
        const y = center + letterRadius * Math.sin(angle);
        return (
          <text
            key={letter}
            x={x}
            y={y}
            transform={`rotate(${-rotation} ${x} ${y})`}
            className={`${styles.letter} ${letter === 'N' ? styles.north : ''}`}
          >
            {letter}
          </text>
        );
      })}
    </g>
  );
}

interface CompassRoseProps {
  /** Where to walk, from the phone's top; null while no bearing is known. */
  arrowAngle: number | null;
  headingDeg: number | null;
  hasArrived: boolean;
  /** Pixels of its side. */
  size: number;
}

/** Of the drawing, which is scaled to any size. */
const side = 156;
const center = side / 2;

export function CompassRose({ arrowAngle, headingDeg, hasArrived, size }: CompassRoseProps) {
  return (
    <figure className={`${styles.rose} ${hasArrived ? styles.arrived : ''}`}>
      <svg width={size} height={size} viewBox={`0 0 ${side} ${side}`} aria-hidden="true">
        <circle cx={center} cy={center} r="72" className={styles.glow} />
        <CompassDial
          center={center}
          radius={66}
          rotation={-(headingDeg ?? 0)}
          letterRadius={47}
          tickLengths={[9, 5]}
        />
        {arrowAngle === null ? (
          <g opacity="0.5">
            <circle cx={center} cy={center} r="6" className={styles.hub} />
            <text x={center} y={center} className={styles.unknown}>
              ?
            </text>
          </g>
        ) : (
          <TurnedArrow angle={arrowAngle} />
        )}
        <path d="M78 2l6 10H72z" className={styles.accent} />
      </svg>
      {arrowAngle !== null && headingDeg === null && <figcaption>norte ↑</figcaption>}
    </figure>
  );
}

function TurnedArrow({ angle }: { angle: number }) {
  const turned = useShortestTurn(angle);
  return (
    <g className={styles.arrow} style={{ transform: `rotate(${turned}deg)` }}>
      <path d="M78 32L93 72L78 62L63 72Z" className={styles.accent} />
      <path d="M78 108L85 86H71Z" className={styles.tail} />
      <circle cx={center} cy={center} r="6" className={styles.hub} />
      <circle cx={center} cy={center} r="2.4" className={styles.accent} />
    </g>
  );
}
