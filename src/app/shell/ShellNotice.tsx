import { useEffect } from 'react';
import type { ToldNotice } from '../appState';
import styles from './ShellNotice.module.css';

const lifeMs = 8000;

interface ShellNoticeProps {
  children: string;
  /** The record that it was told by: the same sentence may be told again. */
  told?: ToldNotice;
  /** Stays until it is tapped. */
  isLasting?: boolean;
  onClose: () => void;
}

/** A sentence shown over every screen until it is tapped or its time is up. */
export function ShellNotice({ children, told, isLasting = false, onClose }: ShellNoticeProps) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the time begins anew with each notice
  useEffect(() => {
    if (isLasting) return;
    const timer = setTimeout(onClose, lifeMs);
    return () => clearTimeout(timer);
  }, [told]);
  return (
    <button type="button" className={styles.notice} onClick={onClose}>
      <span role="alert">{children}</span>
    </button>
  );
}
