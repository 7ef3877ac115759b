import type { ButtonHTMLAttributes, ReactNode } from 'react';
import styles from './Button.module.css';

type ButtonVariant = 'primary' | 'secondary' | 'quiet' | 'danger' | 'success';

interface ButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** One `primary` a screen; everything else is quieter. */
  variant?: ButtonVariant;
  /** Full width. */
  block?: boolean;
  icon?: ReactNode;
  /** Does its work now: it takes no tap, but keeps the keyboard's focus, which a disabled button loses. */
  isBusy?: boolean;
}

export function Button({
  variant = 'secondary',
  block = false,
  icon,
  isBusy = false,
  onClick,
  className,
  children,
  ...rest
}: ButtonProps) {
  const names = [styles.button, styles[variant], block && styles.block, className].filter(Boolean).join(' ');
  return (
    <button
      type="button"
      className={names}
      aria-disabled={isBusy || undefined}
      onClick={isBusy ? undefined : onClick}
      {...rest}
    >
      {icon}
      {children}
    </button>
  );
}
