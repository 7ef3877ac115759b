import { clampValue } from '../../../core/clampValue';
import styles from './TimeAxisView.module.css';
import { findTimeWindow, type TimeAxis } from './useTimeAxis';

const yearOf = (time: number) => new Date(time).getUTCFullYear();

/** The selected year's label keeps this distance from both ends, in percent of the axis. */
const labelMarginPercent = 6;
/** Ticks this little beyond an end still touch the axis. */
const overhangPercent = 1;

/** A time axis with one tick for each picture. */
export function TimeAxisView(axis: TimeAxis) {
  const { times, selectedIndex } = axis;
  const { start, end } = findTimeWindow(axis);
  const placeOf = (time: number) => ((time - start) / (end - start)) * 100;
  const selected = times[selectedIndex];
  if (times.length === 0) return <div className={styles.ticks} />;
  return (
    <div className={styles.ticks} aria-hidden="true">
      {selected !== undefined && (
        <output
          style={{
            left: `${clampValue(placeOf(selected), labelMarginPercent, 100 - labelMarginPercent)}%`,
          }}
        >
          {yearOf(selected)}
        </output>
      )}
      {times.map((time, index) => {
        const place = placeOf(time);
        if (place < -overhangPercent || place > 100 + overhangPercent) return null;
        return (
          <i
            key={index}
            className={index === selectedIndex ? styles.current : undefined}
            style={{ left: `${place}%` }}
          />
        );
      })}
      <span>{yearOf(start)}</span>
      <span>{yearOf(end)}</span>
    </div>
  );
}
