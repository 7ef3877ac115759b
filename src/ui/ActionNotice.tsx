import type { ReactNode } from 'react';
import styles from './ActionNotice.module.css';
import { Button } from './Button';
import { Notice, type Tone } from './Notice';

interface ActionNoticeProps {
  tone?: Tone;
  /** On the button. */
  action: string;
  onAction: () => void;
  children: ReactNode;
}

/** A notice with the one thing to do about it beside its text. */
export function ActionNotice({ tone, action, onAction, children }: ActionNoticeProps) {
  return (
    <Notice tone={tone}>
      <div className={styles.row}>
        <span>{children}</span>
        <Button onClick={onAction}>{action}</Button>
      </div>
    </Notice>
  );
}
