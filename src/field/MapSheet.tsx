import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { coverControls } from '../surface/coverControls';
import { useBackGesture } from '../ui/hooks/useBackGesture';
import styles from './MapSheet.module.css';

interface MapSheetProps {
  /** A word or two above the title. */
  kicker: string;
  title: string;
  closeLabel: string;
  onClose: () => void;
  children: ReactNode;
}

/** A sheet at the bottom of the map, which stays in view and in use above it. */
export function MapSheet({ kicker, title, closeLabel, onClose, children }: MapSheetProps) {
  const close = useRef<HTMLButtonElement>(null);
  useBackGesture(onClose);
  // After the hook above, which gives the focus back to the button that had it.
  useEffect(() => close.current?.focus({ preventScroll: true }), []);
  return (
    <section
      ref={coverControls}
      className={styles.sheet}
      aria-label={title}
      data-map-control
      onKeyDown={({ key }) => key === 'Escape' && onClose()}
    >
      <header className={styles.header}>
        <div>
          <p className={styles.kicker}>{kicker}</p>
          <h2 className={styles.title}>{title}</h2>
        </div>
        <button ref={close} type="button" className={styles.close} aria-label={closeLabel} onClick={onClose}>
          <X size={22} aria-hidden />
        </button>
      </header>
      {children}
    </section>
  );
}

/** Named values side by side. */
export function ValueCells({ cells }: { cells: readonly (readonly [label: string, value: ReactNode])[] }) {
  return (
    <dl className={styles.cells}>
      {cells.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}
