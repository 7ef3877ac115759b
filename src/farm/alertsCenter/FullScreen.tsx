import { type ReactNode, type SyntheticEvent, useId } from 'react';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { useModal } from '../../ui/hooks/useModal';
import styles from './FullScreen.module.css';

interface FullScreenProps {
  overline: string;
  title: string;
  note: ReactNode;
  /** Names the close button. */
  closeLabel: string;
  onClose: () => void;
  /** Beside the close button. */
  aside?: ReactNode;
  children: ReactNode;
  /** Stays in sight below what scrolls. */
  footer?: ReactNode;
}

/** No gesture on it reaches the map beneath. */
const stopPropagation = (event: SyntheticEvent) => event.stopPropagation();

/** A screen over the whole calling one, which goes on where it was when this one closes. */
export function FullScreen({
  overline,
  title,
  note,
  closeLabel,
  onClose,
  aside,
  children,
  footer,
}: FullScreenProps) {
  const ref = useModal();
  const titleId = useId();
  useBackGesture(onClose);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: nothing is done here, events only end
    <dialog
      ref={ref}
      className={styles.screen}
      aria-labelledby={titleId}
      data-map-control
      onCancel={(event) => {
        event.preventDefault();
        // React also hands on the Escape that closes a dialog opened from here.
        if (event.target === event.currentTarget) onClose();
      }}
      onClick={stopPropagation}
      onPointerDown={stopPropagation}
      onTouchStart={stopPropagation}
    >
      <div className={styles.column}>
        <header className={`${styles.header} ${aside ? styles.withAside : ''}`}>
          <p className={styles.overline}>{overline}</p>
          <h1 id={titleId} className={styles.title}>
            {title}
          </h1>
          <p className={styles.note}>{note}</p>
          {aside && <div className={styles.aside}>{aside}</div>}
          <button type="button" className={styles.close} aria-label={closeLabel} onClick={onClose}>
            ✕
          </button>
        </header>
        <div className={styles.body}>{children}</div>
        {footer && <footer className={styles.footer}>{footer}</footer>}
      </div>
    </dialog>
  );
}
