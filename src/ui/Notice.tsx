import type { ReactNode } from 'react';
import { clampValue } from '../core/numbers';
import styles from './Notice.module.css';

export type Tone = 'info' | 'success' | 'warn' | 'error' | 'neutral';

interface NoticeProps {
  tone?: Tone;
  role?: 'alert' | 'status';
  children: ReactNode;
}

/** A boxed message. Errors and warnings are announced at once. */
export function Notice({
  tone = 'info',
  role = tone === 'error' || tone === 'warn' ? 'alert' : 'status',
  children,
}: NoticeProps) {
  return (
    <div className={`${styles.notice} ${styles[tone]}`} role={role}>
      {children}
    </div>
  );
}

/** A small state pill. */
export function Chip({
  tone = 'neutral',
  title,
  children,
}: {
  tone?: Tone;
  title?: string;
  children: ReactNode;
}) {
  return (
    <span className={`${styles.chip} ${styles[tone]}`} title={title}>
      {children}
    </span>
  );
}

/** Long work under way: a labelled bar; without `value` (0 to 1) it runs on its own. */
export function Progress({ label, value }: { label: string; value?: number }) {
  const percent = value === undefined ? undefined : Math.round(clampValue(value, 0, 1) * 100);
  return (
    <div className={styles.progress} role="status">
      <span>{label}</span>
      <div className={styles.track} role="progressbar" aria-label={label} aria-valuenow={percent}>
        <div
          className={percent === undefined ? styles.running : styles.fill}
          style={percent === undefined ? undefined : { width: `${percent}%` }}
        />
      </div>
    </div>
  );
}
