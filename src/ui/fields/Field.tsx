/*
 * Provides the form controls, each of them controlled: the value comes in as a prop and changes
 * leave through onChange as a plain value instead of an event. FieldShell places label, hint and
 * error around a control and passes it, through a render function, the attributes that link it to
 * them. Text, text area and select fields use that shell; the search field and the checkbox carry
 * their own label. Typed text goes through cleanText before the caller sees it, except in a
 * password field.
 */
import { type InputHTMLAttributes, type ReactNode, type TextareaHTMLAttributes, useId } from 'react';
import { cleanText } from '../../core/texts';
import styles from './Field.module.css';

/** What stands around a field. */
interface FieldTexts {
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
}

/** What ties a control to the texts around it. */
interface ControlAttributes {
  id: string;
  'aria-invalid'?: true;
  'aria-describedby'?: string;
}

interface FieldShellProps extends FieldTexts {
  /** The control's, when something else refers to it. */
  id?: string;
  /**
   * A function, because the ids are known only inside the shell; the control must spread what it
   * receives, or label and messages lose their link to it.
   */
  children: (attributes: ControlAttributes) => ReactNode;
}

function FieldShell({ id: givenId, label, hint, error, children }: FieldShellProps) {
  const ownId = useId();
  const id = givenId ?? ownId;
  // With id zone and both texts present, the control is described by zone-error and then
  // zone-hint, so the error is read first. A missing text gets no id, so nothing refers to a
  // paragraph that is not rendered.
  const hintId = hint ? `${id}-hint` : undefined;
  const errorId = error ? `${id}-error` : undefined;
  return (
    <div className={styles.field}>
      <label htmlFor={id} className={styles.label}>
        {label}
      </label>
      {children({
        id,
        'aria-invalid': error ? true : undefined,
        'aria-describedby': [errorId, hintId].filter(Boolean).join(' ') || undefined,
      })}
      {hint && (
        <p id={hintId} className={styles.hint}>
          {hint}
        </p>
      )}
      {error && (
        <p id={errorId} className={styles.error} role="alert">
          {error}
        </p>
      )}
    </div>
  );
}

interface TypedText extends FieldTexts {
  value: string;
  /** Receives the whole new text. */
  onChange: (value: string) => void;
}

/** The attributes of an element, but for those that the field sets itself. */
type OwnAttributes<All> = Omit<All, keyof TypedText | Exclude<keyof ControlAttributes, 'id'> | 'className'>;

type TextFieldProps = TypedText & OwnAttributes<InputHTMLAttributes<HTMLInputElement>>;

export function TextField({ label, value, onChange, hint, error, id, ...rest }: TextFieldProps) {
  // The shell's attributes are spread after the caller's, so its id and aria values win. A
  // password is passed on exactly as typed, since cleaning could alter characters that belong to
  // it.
  return (
    <FieldShell id={id} label={label} hint={hint} error={error}>
      {(attributes) => (
        <input
          {...rest}
          {...attributes}
          className={styles.input}
          value={value}
          onChange={({ target }) =>
            onChange(rest.type === 'password' ? target.value : cleanText(target.value))
          }
        />
      )}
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

export function SearchField({ label, onChange, ...rest }: SearchFieldProps) {
  // There is no visible label, so aria-label names the input.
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

type TextAreaFieldProps = TypedText & OwnAttributes<TextareaHTMLAttributes<HTMLTextAreaElement>>;

export function TextAreaField({ label, value, onChange, hint, error, id, ...rest }: TextAreaFieldProps) {
  return (
    <FieldShell id={id} label={label} hint={hint} error={error}>
      {(attributes) => (
        <textarea
          {...rest}
          {...attributes}
          className={`${styles.input} ${styles.area}`}
          value={value}
          onChange={(event) => onChange(cleanText(event.target.value))}
        />
      )}
    </FieldShell>
  );
}

interface SelectFieldProps<Value extends string> extends Omit<FieldTexts, 'error'> {
  id?: string;
  value: Value;
  /**
   * Values double as React keys, so each may occur only once.
   */
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
  disabled?: boolean;
}

export function SelectField<Value extends string>({
  id,
  label,
  value,
  options,
  onChange,
  hint,
  disabled,
}: SelectFieldProps<Value>) {
  // The DOM hands back a plain string; the cast holds because the rendered options carry only
  // values of this type.
  return (
    <FieldShell id={id} label={label} hint={hint}>
      {(attributes) => (
        <select
          {...attributes}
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
      )}
    </FieldShell>
  );
}

interface CheckFieldProps {
  label: ReactNode;
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
}

export function CheckField({ label, checked, onChange, disabled }: CheckFieldProps) {
  // The label encloses the input, so a click on the text toggles it without any id.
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
