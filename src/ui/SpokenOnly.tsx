import type { ReactNode } from 'react';
import styles from './SpokenOnly.module.css';

/**
 * A text for screen readers only. After a button's visible words it completes their name; a label in their place
 * would hide those words from users who steer by voice.
 */
export function SpokenOnly({ children }: { children: ReactNode }) {
  return <span className={styles.spoken}> {children}</span>;
}
