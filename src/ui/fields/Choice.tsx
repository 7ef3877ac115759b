interface ChoiceProps<Value extends string> {
  label: string;
  /** What each value is called, in the order of the buttons. */
  options: Record<Value, string>;
  value: Value;
  onChange: (value: Value) => void;
  className?: string;
}

/** A named row of buttons, one of which is pressed. */
export function Choice<Value extends string>(props: ChoiceProps<Value>) {
  const { label, options, value, onChange, className } = props;
  return (
    <fieldset className={className}>
      <legend>{label}</legend>
      {(Object.keys(options) as Value[]).map((option) => (
        <button key={option} type="button" aria-pressed={option === value} onClick={() => onChange(option)}>
          {options[option]}
        </button>
      ))}
    </fieldset>
  );
}
