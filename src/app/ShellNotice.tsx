import { useEffect } from 'react';
import styles from './ShellNotice.module.css';

const lifeMs = 8000;

interface ShellNoticeProps {
  children: string;
  /** It goes only at a tap. */
  isLasting?: boolean;
  onClose: () => void;
}

/** A sentence over whatever screen is shown; it goes by itself or at a tap. */
export function ShellNotice({ children, isLasting = false, onClose }: ShellNoticeProps) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each sentence has its own time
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
