/*
 * Draws a native select with one option per entry of temporalClassOrder, in that order, and keeps
 * no state: the parent holds the class and passes it back in.
 */
import { temporalClassLabels, temporalClassOrder } from '../record/surveyLabels';
import type { TemporalClass } from '../record/surveyModel';

interface ClassSelectProps {
  className?: string;
  /** What assistive technology calls it. */
  name: string;
  value: TemporalClass;
  /**
   * The cast to TemporalClass holds because the options are built from temporalClassOrder.
   */
  onChange: (classe: TemporalClass) => void;
}

/** A bare choice among the classes of a polygon. */
export function ClassSelect({ className, name, value, onChange }: ClassSelectProps) {
  return (
    <select
      className={className}
      aria-label={name}
      value={value}
      onChange={({ target }) => onChange(target.value as TemporalClass)}
    >
      {temporalClassOrder.map((classe) => (
        <option key={classe} value={classe}>
          {temporalClassLabels[classe]}
        </option>
      ))}
    </select>
  );
}
