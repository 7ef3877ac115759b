import styles from './CompassDial.module.css';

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
