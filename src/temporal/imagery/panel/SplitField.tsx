import { splitRange } from '../timelineActions';
import type { ImageryTimeline } from '../useImageryTimeline';
import styles from './SplitField.module.css';

interface SplitFieldProps {
  timeline: ImageryTimeline;
  isHeld: boolean;
  /** Only the slider, without the text above it. */
  isBare?: boolean;
}

/** The slider that sets how much of the map shows the earlier picture. */
export function SplitField({ timeline, isHeld, isBare }: SplitFieldProps) {
  const { splitPercent } = timeline;
  return (
    <label className={styles.split}>
      {!isBare && (
        <>
          <span>Divisão da comparação</span>
          <strong>{splitPercent}%</strong>
        </>
      )}
      <input
        type="range"
        aria-label="Divisão da comparação"
        min={splitRange.least}
        max={splitRange.greatest}
        step={1}
        value={splitPercent}
        disabled={isHeld}
        onChange={({ target }) => timeline.setSplit(Number(target.value))}
      />
    </label>
  );
}
