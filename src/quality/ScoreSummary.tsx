import type { ReactNode } from 'react';
import { Card } from '../ui/Card';
import { Chip, type Tone } from '../ui/Notice';
import { ScoreRing } from './ScoreRing';
import styles from './ScoreSummary.module.css';

/** How a status is shown. */
export interface StatusStyle {
  label: string;
  color: string;
  bgColor: string;
  tone: Tone;
}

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
