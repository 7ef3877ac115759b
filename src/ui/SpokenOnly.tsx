import type { ReactNode } from 'react';
import styles from './SpokenOnly.module.css';

/**
 * Says more than the eye needs. Behind a button's visible words it completes their name; a label in their place would
 * hide them from whoever steers by voice.
 */
export function SpokenOnly({ children }: { children: ReactNode }) {
  return <span className={styles.spoken}> {children}</span>;
}
