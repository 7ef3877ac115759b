import type { ReactNode } from 'react';
import { Button } from '../ui/Button';
import styles from './ImagePickerRow.module.css';

interface ImagePickerRowProps {
  label: string;
  hint?: string;
  /** Data URL; empty when there is no image. */
  image: string | undefined;
  /** The button's text without and with an image. */
  pickLabels?: readonly [pick: string, change: string];
  onPick: () => void;
  onRemove: () => void;
  /** Another way to an image, beside the button. */
  extra?: ReactNode;
}

/** One image of the company: what it looks like, and the ways to set and remove it. */
export function ImagePickerRow({
  label,
  hint,
  image,
  pickLabels = ['Enviar imagem', 'Trocar'],
  onPick,
  onRemove,
  extra,
}: ImagePickerRowProps) {
  return (
    <div className={styles.row} role="group" aria-label={label}>
      <p className={styles.label}>{label}</p>
      {hint && <p className={styles.hint}>{hint}</p>}
      <div className={styles.controls}>
        {image ? (
          <img className={styles.preview} src={image} alt={label} />
        ) : (
          <span className={styles.missing}>PNG</span>
        )}
        <div className={styles.buttons}>
          <Button onClick={onPick}>{pickLabels[image ? 1 : 0]}</Button>
          {extra}
          {image && (
            <Button variant="quiet" className={styles.remove} onClick={onRemove}>
              Remover
            </Button>
          )}
        </div>
      </div>
    </div>
  );
}
