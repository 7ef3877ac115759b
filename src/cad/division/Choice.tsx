/*
 * Draws a labelled group of buttons from a map of keys to captions, marks the one that equals
 * value, and reports the key of a clicked one.
 */
import styles from './DivisionPanel.module.css';

/**
 * The keys of options are the possible values, so a caption can't be missing for one of them.
 */
interface ChoiceProps<Value extends string> {
  label: string;
  options: Record<Value, string>;
  value: Value;
  onChange: (value: Value) => void;
}

/** A named row of buttons, one of which is pressed. */
export function Choice<Value extends string>({ label, options, value, onChange }: ChoiceProps<Value>) {
  // Keeps no state, so the mark moves only when the caller passes a new value. Buttons follow the
  // order in which the keys were written.
  return (
    <fieldset className={styles.choice}>
      <legend>{label}</legend>
      {(Object.keys(options) as Value[]).map((option) => (
        <button key={option} type="button" aria-pressed={option === value} onClick={() => onChange(option)}>
          {options[option]}
        </button>
      ))}
    </fieldset>
  );
}
