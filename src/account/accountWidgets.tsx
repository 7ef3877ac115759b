/*
 * Small building blocks for account screens: an edit field, a read-only row, an action button and
 * an icon. They keep no state; values come in as props, and changes and clicks go straight to the
 * caller's functions.
 */
import type { ReactNode } from 'react';
import { formatTextOrDash } from '../core/formatText';
import { TextField } from '../ui/Field';
import { IconFrame } from '../ui/icons';
import styles from './accountWidgets.module.css';
import { longestProfileText } from './userProfile';

interface ProfileEditFieldProps {
  label: string;
  value: string;
  onChange: (value: string) => void;
  width?: number;
}

/**
 * Without a width the field shares the row, and minWidth 0 lets it shrink below its content; with
 * one it keeps that size.
 */
export function ProfileEditField({ width, ...field }: ProfileEditFieldProps) {
  return (
    <div style={width === undefined ? { flex: 1, minWidth: 0 } : { flex: 'none', width }}>
      <TextField maxLength={longestProfileText} {...field} />
    </div>
  );
}

/**
 * The dt and dd need a dl around the rows, which the caller supplies.
 */
export function ProfileInfoRow({ label, value }: { label: string; value: string }) {
  return (
    <div className={styles.row}>
      <dt>{label}</dt>
      <dd>{formatTextOrDash(value)}</dd>
    </div>
  );
}

interface AccountActionTileProps {
  icon: ReactNode;
  label: string;
  sub?: string;
  onClick: () => void;
  /**
   * Each name is also looked up as a class in the style module, so a new variant needs a class
   * there.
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

/** A door frame with an arrow leaving it. */
export function SignOutIcon() {
  return (
    <IconFrame size={18} strokeWidth={1.8}>
      <path d="M10 3.5H5.5a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2H10M9.5 12h11m-4.5-4.5 4.5 4.5-4.5 4.5" />
    </IconFrame>
  );
}
