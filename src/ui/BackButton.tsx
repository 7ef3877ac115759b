/*
 * Draws the button that leads out of a screen and gives its handler to useBackGesture as well, so
 * that button and gesture take the same way out.
 */
import type { ReactNode } from 'react';
import styles from './BackButton.module.css';
import { Icon } from './drawing/icons';
import { useBackGesture } from './hooks/useBackGesture';

/** The way out at the top of a screen. */
export function BackButton({ onClick, children = 'Voltar' }: { onClick: () => void; children?: ReactNode }) {
  useBackGesture(onClick);
  return (
    <button type="button" className={styles.back} onClick={onClick}>
      <Icon name="chevron-left" size={20} strokeWidth={2.4} />
      {children}
    </button>
  );
}
