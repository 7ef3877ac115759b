/*
 * Form controls that keep no value of their own: each shows the `value` or `checked` it is given
 * and reports a change through `onChange`, so the caller must store it and pass it back. Text,
 * area and select fields put their control into `FieldShell`, which adds label and messages and is
 * tied to the control by a shared id. Typed text passes through `cleanText` before it is reported,
 * except in a password field.
 */
import { type InputHTMLAttributes, type ReactNode, type TextareaHTMLAttributes, useId } from 'react';
import { cleanText } from '../core/cleanText';
import styles from './Field.module.css';

interface FieldShellProps {
  id: string;
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  children: ReactNode;
}

/**
 * The label finds its control through `id` alone, so the child must carry the same one. Hint and
 * error can show together, and the error's `alert` role has it announced when it appears.
 */
function FieldShell({ id, label, hint, error, children }: FieldShellProps) {
  return (
    <div className={styles.field}>
      <label htmlFor={id} className={styles.label}>
        {label}
      </label>
      {children}
      {hint && <p className={styles.hint}>{hint}</p>}
      {error && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
    </div>
  );
}

/**
 * The native `onChange` and `value` are left out because here they deal in plain strings, not in
 * events.
 */
interface TextFieldProps extends Omit<InputHTMLAttributes<HTMLInputElement>, 'onChange' | 'value'> {
  label: ReactNode;
  value: string;
  /** Receives the whole new text. */
  onChange: (value: string) => void;
  hint?: ReactNode;
  error?: ReactNode;
}

/**
 * `rest` is spread last, so a `className` or `aria-invalid` from the caller replaces the one set
 * here. `type` stays in `rest`, where the change handler reads it to hand on a password exactly as
 * typed.
 */
export function TextField({ label, value, onChange, hint, error, id, ...rest }: TextFieldProps) {
  // Called even when the caller gives an `id`, since hooks must run in each render.
  const ownId = useId();
  const fieldId = id ?? ownId;
  return (
    <FieldShell id={fieldId} label={label} hint={hint} error={error}>
      <input
        id={fieldId}
        className={styles.input}
        value={value}
        onChange={({ target }) => onChange(rest.type === 'password' ? target.value : cleanText(target.value))}
        aria-invalid={error ? true : undefined}
        {...rest}
      />
    </FieldShell>
  );
}

interface SearchFieldProps {
  /** What assistive technology calls it. */
  label: string;
  placeholder: string;
  value: string;
  onChange: (value: string) => void;
}

/**
 * Stands without a visible label. `onChange` is taken out of `rest`: spread after the handler, it
 * would replace it, and the caller would get an event instead of cleaned text.
 */
export function SearchField({ label, onChange, ...rest }: SearchFieldProps) {
  return (
    <input
      type="search"
      className={`${styles.input} ${styles.search}`}
      aria-label={label}
      autoComplete="off"
      onChange={(event) => onChange(cleanText(event.target.value))}
      {...rest}
    />
  );
}

interface TextAreaFieldProps extends Omit<TextareaHTMLAttributes<HTMLTextAreaElement>, 'onChange' | 'value'> {
  label: ReactNode;
  value: string;
  onChange: (value: string) => void;
  hint?: ReactNode;
  error?: ReactNode;
}

/**
 * A `className` in `rest` replaces both classes set here, since it is spread last.
 */
export function TextAreaField({ label, value, onChange, hint, error, id, ...rest }: TextAreaFieldProps) {
  const ownId = useId();
  const fieldId = id ?? ownId;
  return (
    <FieldShell id={fieldId} label={label} hint={hint} error={error}>
      <textarea
        id={fieldId}
        className={`${styles.input} ${styles.area}`}
        value={value}
        onChange={(event) => onChange(cleanText(event.target.value))}
        {...rest}
      />
    </FieldShell>
  );
}

/**
 * With a union of string literals as `Value`, the present value, the options and `onChange` are
 * checked against the same set.
 */
interface SelectFieldProps<Value extends string> {
  label: ReactNode;
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
  hint?: ReactNode;
  disabled?: boolean;
}

/**
 * The browser reports plain strings; the cast to `Value` holds because the user can choose only
 * among `options`. Their values are also the React keys, so no two may be equal.
 */
export function SelectField<Value extends string>({
  label,
  value,
  options,
  onChange,
  hint,
  disabled,
}: SelectFieldProps<Value>) {
  const id = useId();
  return (
    <FieldShell id={id} label={label} hint={hint}>
      <select
        id={id}
        className={styles.input}
        value={value}
        disabled={disabled}
        onChange={(event) => onChange(event.target.value as Value)}
      >
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </select>
    </FieldShell>
  );
}

interface CheckFieldProps {
  label: ReactNode;
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
}

/**
 * The label encloses its checkbox, so it needs no id to name it, and a tap on the text toggles it
 * too.
 */
export function CheckField({ label, checked, onChange, disabled }: CheckFieldProps) {
  return (
    <label className={styles.check}>
      <input
        type="checkbox"
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
      />
      <span>{label}</span>
    </label>
  );
}
