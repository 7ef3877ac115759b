/*
 * Shows a button for each palette colour and reports a click through `onChoose`. It keeps no
 * selection: the pressed one is whichever equals `current` exactly, so a colour outside the
 * palette leaves none pressed.
 */
import { lotColorPalette } from '../lots';
import styles from './LotSwatches.module.css';

interface LotSwatchesProps {
  current: string;
  nameOf: (color: string) => string;
  onChoose: (color: string) => void;
}

/** The colours that a lot can have. */
export function LotSwatches({ current, nameOf, onChoose }: LotSwatchesProps) {
  return (
    <div className={styles.swatches}>
      {lotColorPalette.map((color) => (
        <button
          key={color}
          type="button"
          aria-label={nameOf(color)}
          aria-pressed={color === current}
          style={{ background: color }}
          onClick={() => onChoose(color)}
        />
      ))}
    </div>
  );
}
