/*
 * Draws a score as an SVG ring: a full grey circle lies below, and a coloured arc over it covers
 * the score's share of the circumference, with the number in the middle.
 */
import styles from './ScoreRing.module.css';

const sidePx = 140;
const centre = sidePx / 2;
const radius = 52;
/**
 * The dash is as long as the whole circle, about 326.7, and its offset hides the rest: a score of
 * 75 hides a quarter, about 81.7.
 */
const circumference = 2 * Math.PI * radius;

interface ScoreRingProps {
  /** 0 to 100. */
  score: number;
  color: string;
  bgColor: string;
}

/** The score in a ring that is closed as far as the score goes. */
export function ScoreRing({ score, color, bgColor }: ScoreRingProps) {
  // Shared by both circles so that the arc lies exactly on the grey track.
  const circle = { cx: centre, cy: centre, r: radius, strokeWidth: 12 };
  return (
    <svg
      className={styles.ring}
      width={sidePx}
      height={sidePx}
      viewBox={`0 0 ${sidePx} ${sidePx}`}
      role="img"
      aria-label={`Score: ${score}`}
    >
      <circle {...circle} fill={bgColor} stroke="#e5e7eb" />
      {score > 0 && (
        <circle
          {...circle}
          className={styles.arc}
          fill="none"
          stroke={color}
          strokeLinecap="round"
          strokeDasharray={circumference}
          strokeDashoffset={circumference * (1 - score / 100)}
          transform={`rotate(-90 ${centre} ${centre})`}
        />
      )}
      <text x={centre} y={centre + 5} fill={color} fontSize="28" fontWeight="700">
        {score}
      </text>
      <text x={centre} y={centre + 22} fill="#6b7280" fontSize="11">
        / 100
      </text>
    </svg>
  );
}
