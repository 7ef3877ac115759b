/*
 * Wraps a screen in two boxes: the outer one takes the background as an inline style, the inner
 * one holds the content.
 */
import type { ReactNode } from 'react';
import styles from './MobileFrame.module.css';

/** The portrait frame of every full screen. */
export function MobileFrame({
  children,
  outerBg = 'var(--ground)',
}: {
  children: ReactNode;
  outerBg?: string;
}) {
  return (
    <div className={styles.outer} style={{ background: outerBg }}>
      <div className={styles.column}>{children}</div>
    </div>
  );
}
