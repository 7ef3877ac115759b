import { type ReactNode, useId, useLayoutEffect, useRef } from 'react';
import styles from './Dialog.module.css';
import { useBackGesture } from './hooks/useBackGesture';
import { useModal } from './hooks/useModal';

interface DialogProps {
  title: string;
  children?: ReactNode;
  /** Buttons, the safe one first. */
  actions?: ReactNode;
  onClose: () => void;
  /** Names a button that closes it, beside the title. */
  closeLabel?: string;
  /** Work that must end on the screen: nothing closes it. */
  isHeld?: boolean;
  /** Takes the width of a phone that is turned on its side. */
  isWide?: boolean;
  /** `sheet` slides from the bottom edge, `center` stands in the middle. */
  place?: 'center' | 'sheet';
}

/** A modal over the whole program: it takes the focus, Escape and a tap beside it close it. */
export function Dialog({
  title,
  children,
  actions,
  onClose,
  closeLabel,
  isHeld = false,
  isWide = false,
  place = 'center',
}: DialogProps) {
  const ref = useModal();
  const titleId = useId();
  useBackGesture(() => {
    if (!isHeld) onClose();
  });
  /** A press that began inside and ends beside the box, as when selecting text, closes nothing. */
  const pressedBeside = useRef(false);
  // A high one begins at its title, wherever the focus went.
  useLayoutEffect(() => {
    ref.current?.scrollTo(0, 0);
  }, [ref]);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes it through onCancel
    <dialog
      ref={ref}
      className={`${styles.dialog} ${styles[place]} ${isWide ? styles.wide : ''}`}
      aria-labelledby={titleId}
      // React also hands on what happens to a dialog that was opened from this one.
      onCancel={(event) => {
        event.preventDefault();
        if (event.target === event.currentTarget && !isHeld) onClose();
      }}
      // At a second Escape in a row a browser closes it without asking.
      onClose={({ target, currentTarget }) => {
        if (target === currentTarget && isHeld && currentTarget.isConnected) currentTarget.showModal();
      }}
      onPointerDown={(event) => {
        pressedBeside.current = event.target === ref.current;
      }}
      onClick={(event) => {
        if (event.target === ref.current && pressedBeside.current && !isHeld) onClose();
      }}
    >
      <div className={styles.box}>
        <header className={styles.header}>
          <h2 id={titleId} className={styles.title}>
            {title}
          </h2>
          {closeLabel && (
            <button
              type="button"
              className={styles.close}
              aria-label={closeLabel}
              disabled={isHeld}
              onClick={onClose}
            >
              ✕
            </button>
          )}
        </header>
        {children}
        {actions && <div className={styles.actions}>{actions}</div>}
      </div>
    </dialog>
  );
}
