import styles from './CompassDial.module.css';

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
