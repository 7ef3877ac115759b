import type { ReactNode } from 'react';
import { BackButton } from './BackButton';
import { MobileFrame } from './MobileFrame';
import styles from './WizardScreen.module.css';

interface WizardScreenProps {
  title: string;
  subtitle?: ReactNode;
  onBack?: () => void;
  backLabel?: string;
  /** Something small at the right of the header, such as a home button. */
  aside?: ReactNode;
  children: ReactNode;
  /** The screen's one main button, with a hint above it while input is missing. */
  footer?: ReactNode;
}

/** The layout the working screens share: back and title on top, a scrolling body, the way on below. */
export function WizardScreen({
  title,
  subtitle,
  onBack,
  backLabel,
  aside,
  children,
  footer,
}: WizardScreenProps) {
  return (
    <MobileFrame outerBg="var(--ground-wizard)">
      <div className={styles.screen}>
        <header className={styles.header}>
          <div className={styles.bar}>
            {onBack && <BackButton onClick={onBack}>{backLabel}</BackButton>}
            {aside && <div className={styles.aside}>{aside}</div>}
          </div>
          <h1 className={styles.title}>{title}</h1>
          {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
        </header>
        <main className={styles.body}>{children}</main>
        {footer && <footer className={styles.footer}>{footer}</footer>}
      </div>
    </MobileFrame>
  );
}
