import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { TextField } from '../../../ui/fields/Field';
import { HiddenFileField } from '../../../ui/fields/HiddenFileField';
import { type TemporalClass, temporalClassLabels, temporalClassOrder } from '../record/surveyModel';

/** Lets a field take over what was typed, which it does when it is left. */
export const leaveOnEnter = ({ key, currentTarget }: KeyboardEvent<HTMLInputElement>) =>
  key === 'Enter' && currentTarget.blur();

interface NumberDraftFieldProps {
  label: string;
  placeholder?: string;
  hint?: string;
  inputMode?: 'decimal' | 'numeric';
  value: number | undefined;
  /** Whether a value may be taken over; undefined stands for an empty field. */
  accepts: (value: number | undefined) => boolean;
  /** Shown when a value is refused: tells which ones are allowed. */
  error: string;
  onChange: (value: number | undefined) => void;
}

/**
 * A field for a number within limits. The number is taken over when the field is left. One outside the limits stays in
 * the field with an error beside it, and the survey keeps its former value.
 */
export function NumberDraftField({
  label,
  placeholder,
  hint,
  inputMode = 'decimal',
  value,
  accepts,
  error,
  onChange,
}: NumberDraftFieldProps) {
  const [draft, setDraft] = useState<string>();
  const [isTold, setTold] = useState(false);
  const text = (draft ?? '').trim().replace(',', '.');
  const typed = text === '' ? undefined : Number(text);
  const isAllowed = (typed === undefined || Number.isFinite(typed)) && accepts(typed);
  return (
    <TextField
      label={label}
      placeholder={placeholder}
      hint={hint}
      inputMode={inputMode}
      value={draft ?? value?.toLocaleString('pt-BR', { useGrouping: false, maximumFractionDigits: 6 }) ?? ''}
      error={isTold && draft !== undefined && !isAllowed ? error : undefined}
      onChange={(next) => {
        setDraft(next);
        setTold(false);
      }}
      onKeyDown={leaveOnEnter}
      onBlur={() => {
        if (draft === undefined) return;
        setTold(!isAllowed);
        if (!isAllowed) return;
        setDraft(undefined);
        onChange(typed);
      }}
    />
  );
}

interface ClassSelectProps {
  className?: string;
  /** What assistive technology calls it. */
  name: string;
  value: TemporalClass;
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

interface FilePickProps {
  accept: string;
  className?: string;
  /** The button's name for assistive technology. */
  name?: string;
  /** The name of the hidden file input. */
  inputName?: string;
  disabled?: boolean;
  onPick: (file: File) => void;
  children: ReactNode;
}

/** A button that asks for a file. */
export function FilePick({ accept, className, name, inputName, disabled, onPick, children }: FilePickProps) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <button
        type="button"
        className={className}
        aria-label={name}
        disabled={disabled}
        onClick={() => input.current?.click()}
      >
        {children}
      </button>
      <HiddenFileField ref={input} label={inputName} accept={accept} onPick={onPick} />
    </>
  );
}
