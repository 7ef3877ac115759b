import { useEffect } from 'react';
import styles from './ShellNotice.module.css';

const lifeMs = 8000;

interface ShellNoticeProps {
  children: string;
  /** Stays until it is tapped. */
  isLasting?: boolean;
  onClose: () => void;
}

/** A sentence shown over every screen until it is tapped or its time is up. */
export function ShellNotice({ children, isLasting = false, onClose }: ShellNoticeProps) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the time begins anew with each sentence
  useEffect(() => {
    if (isLasting) return;
    const timer = setTimeout(onClose, lifeMs);
    return () => clearTimeout(timer);
  }, [children]);
  return (
    <button type="button" className={styles.notice} onClick={onClose}>
      <span role="alert">{children}</span>
    </button>
  );
}
