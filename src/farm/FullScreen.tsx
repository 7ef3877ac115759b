import { type ReactNode, type SyntheticEvent, useId, useLayoutEffect, useRef } from 'react';
import { useBackGesture } from '../ui/hooks/useBackGesture';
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
  const ref = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  useBackGesture(onClose);
  useLayoutEffect(() => {
    const dialog = ref.current;
    if (dialog && !dialog.open) dialog.showModal();
    return () => dialog?.close();
  }, []);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: nothing is done here, events only end
    <dialog
      ref={ref}
      className={styles.screen}
      aria-labelledby={titleId}
      data-map-control
      onCancel={(event) => {
        event.preventDefault();
        onClose();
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
