/*
 * Renders an account action as a button with icon, label and an optional second line, which is
 * left out when empty.
 */
import type { ReactNode } from 'react';
import styles from './AccountActionTile.module.css';

interface AccountActionTileProps {
  icon: ReactNode;
  label: string;
  sub?: string;
  onClick: () => void;
  /**
   * Doubles as the class name looked up in the style module.
   */
  variant?: 'default' | 'accent' | 'danger';
}

export function AccountActionTile({
  icon,
  label,
  sub,
  onClick,
  variant = 'default',
}: AccountActionTileProps) {
  return (
    <button type="button" className={`${styles.tile} ${styles[variant]}`} onClick={onClick}>
      <span className={styles.icon}>{icon}</span>
      <strong>{label}</strong>
      {sub && <span className={styles.sub}>{sub}</span>}
    </button>
  );
}
