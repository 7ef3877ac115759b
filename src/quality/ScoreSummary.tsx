/*
 * Holds the colours by which a status is told and draws the card that heads an analysis. The
 * caller picks the status and the badge text; the summary hands the colours to the ring and the
 * tone to the chip, then puts its children below. The colour table is exported because the metric
 * cards pick from it too.
 */
import type { ReactNode } from 'react';
import { Card } from '../ui/Card';
import { Chip, type Tone } from '../ui/Notice';
import styles from './ScoreSummary.module.css';

/** How a status is shown. */
export interface StatusStyle extends StatusColors {
  label: string;
}

/**
 * `color` paints the arc and the number, `bgColor` fills the disc inside the ring, and `tone` is
 * for the chip.
 */
interface StatusColors {
  color: string;
  bgColor: string;
  tone: Tone;
}

/**
 * `satisfies` checks each entry without widening the type, so a misspelt key such as
 * `statusColors.god` doesn't compile.
 */
export const statusColors = {
  good: { color: '#16a34a', bgColor: '#dcfce7', tone: 'success' },
  attention: { color: '#d97706', bgColor: '#fef3c7', tone: 'warn' },
  bad: { color: '#dc2626', bgColor: '#fee2e2', tone: 'error' },
} as const satisfies Record<string, StatusColors>;

interface ScoreSummaryProps {
  score: number;
  status: StatusStyle;
  /** What the badge says. */
  badge: string;
  children?: ReactNode;
}

/** The head of an analysis: its score and what that means. */
export function ScoreSummary({ score, status, badge, children }: ScoreSummaryProps) {
  return (
    <Card>
      <div className={styles.score}>
        <ScoreRing score={score} color={status.color} bgColor={status.bgColor} />
        <Chip tone={status.tone}>
          <span className={styles.dot} />
          {badge}
        </Chip>
      </div>
      {children}
    </Card>
  );
}

const sidePx = 140;
const centre = sidePx / 2;
const radius = 52;
/**
 * Length of the arc at 100, about 326.7. At 62 the dash offset is 0.38 of that, about 124.2, which
 * stays open.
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
  // With half the stroke the ring reaches 58 from the centre, so it fits into the 70 there are. At
  // a score of 0 no arc is drawn, since its round caps could still leave a dot.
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
