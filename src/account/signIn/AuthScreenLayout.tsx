/*
 * Gives the account screens their common frame: an optional back button, the brand, a card with
 * title and form, and an optional footer. The form itself sends nothing; it exists so that the
 * enter key presses the button among `children`, whose click handler does the work.
 */
import type { ReactNode } from 'react';
import { BackButton } from '../../ui/BackButton';
import { MobileFrame } from '../../ui/MobileFrame';
import styles from './AuthScreenLayout.module.css';

interface AuthScreenLayoutProps {
  title: string;
  subtitle?: string;
  /**
   * Without it the whole bar is left out, and the body gets a class of its own to make up for
   * that.
   */
  onBack?: () => void;
  /** The form's fields and its `AuthPrimaryButton`, which the keyboard's enter key presses too. */
  children: ReactNode;
  footer?: ReactNode;
}

export function AuthScreenLayout({ title, subtitle, onBack, children, footer }: AuthScreenLayoutProps) {
  // Preventing the submit keeps the browser from reloading the page, and `noValidate` keeps its
  // own validation bubbles away. `authBackground` may be declared further down because it is read
  // only when the component renders, after the module has been evaluated.
  return (
    <MobileFrame>
      <div className={styles.screen} style={{ background: authBackground }}>
        {onBack && (
          <div className={styles.bar}>
            <BackButton onClick={onBack} />
          </div>
        )}
        <main className={onBack ? styles.body : `${styles.body} ${styles.withoutBar}`}>
          <div className={styles.brand}>
            <img src="/logo.svg" alt="Velunor" width="56" height="56" />
            <span className={styles.product}>Velunor</span>
            <span className={styles.maker}>Lumbrava</span>
          </div>
          <section className={styles.card}>
            <div>
              <h1 className={styles.title}>{title}</h1>
              {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
            </div>
            <form className={styles.form} noValidate onSubmit={(event) => event.preventDefault()}>
              {children}
            </form>
          </section>
          {footer && <footer className={styles.footer}>{footer}</footer>}
        </main>
      </div>
    </MobileFrame>
  );
}

/** The ground of every account screen. */
export const authBackground = 'linear-gradient(165deg, #0a1628 0%, #0f1e3c 50%, #142a52 100%)';
