import type { ReactNode } from 'react';
import { Card } from '../ui/Card';
import { Chip, type Tone } from '../ui/Notice';
import { ScoreRing } from './ScoreRing';
import styles from './ScoreSummary.module.css';

/** How a status is shown. */
export interface StatusStyle extends StatusColors {
  label: string;
}

interface StatusColors {
  color: string;
  bgColor: string;
  tone: Tone;
}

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
