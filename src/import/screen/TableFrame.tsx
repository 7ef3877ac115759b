import type { ReactNode } from 'react';
import styles from './import.module.css';

/** A table that may be wider than the screen. */
export function TableFrame({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div
      className={styles.tableFrame}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll what has the focus
      tabIndex={0}
      role="region"
      aria-label={label}
    >
      <table className={styles.table}>{children}</table>
    </div>
  );
}
