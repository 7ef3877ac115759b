import type { CSSProperties } from 'react';
import { formatDecimal, type MinAvgMax } from '../core/format';
import styles from './GnssMetricCard.module.css';
import { statusColors } from './ScoreSummary';

interface GnssMetricCardProps {
  label: string;
  /** With "cm" the values are metres, shown as centimetres. */
  unit?: 'cm';
  stats: MinAvgMax;
  /** Up to here the mean is good, up to `bad` it deserves attention. */
  good: number;
  bad: number;
}

/** One indicator of the measurement: its mean on a bar, between its least and its greatest value. */
export function GnssMetricCard({ label, unit, stats, good, bad }: GnssMetricCardProps) {
  const color = pickMetricColor(stats.avg, good, bad);
  const format = (value: number) => (unit ? formatDecimal(value * 100, 1) : formatDecimal(value, 2));
  return (
    <div className={styles.metric} style={{ '--state': color } as CSSProperties}>
      <div className={styles.metricHead}>
        <span>{label}</span>
        <strong>
          {format(stats.avg)} {unit}
        </strong>
      </div>
      <div className={styles.track}>
        <div style={{ width: `${Math.min(100, (stats.avg / bad) * 100)}%` }} />
      </div>
      <dl>
        <div>
          <dd>{format(stats.min)}</dd>
          <dt>mín</dt>
        </div>
        <div className={styles.mean}>
          <dd>{format(stats.avg)}</dd>
          <dt>média</dt>
        </div>
        <div>
          <dd>{format(stats.max)}</dd>
          <dt>máx</dt>
        </div>
      </dl>
    </div>
  );
}

function pickMetricColor(value: number, good: number, bad: number): string {
  if (value <= good) return statusColors.good.color;
  return value <= bad ? statusColors.attention.color : statusColors.bad.color;
}
