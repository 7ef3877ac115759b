import { CompassDial } from './CompassDial';
import styles from './CompassRose.module.css';
import { useShortestTurn } from './useShortestTurn';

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
