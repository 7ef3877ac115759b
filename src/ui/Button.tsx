import type { ButtonHTMLAttributes, ReactNode } from 'react';
import styles from './Button.module.css';

type ButtonVariant = 'primary' | 'secondary' | 'quiet' | 'danger' | 'success';

interface ButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** One `primary` a screen; everything else is quieter. */
  variant?: ButtonVariant;
  /** Full width. */
  block?: boolean;
  icon?: ReactNode;
}

export function Button({
  variant = 'secondary',
  block = false,
  icon,
  className,
  children,
  ...rest
}: ButtonProps) {
  const names = [styles.button, styles[variant], block && styles.block, className].filter(Boolean).join(' ');
  return (
    <button type="button" className={names} {...rest}>
      {icon}
      {children}
    </button>
  );
}
