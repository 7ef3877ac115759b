import { type KeyboardEvent, useState } from 'react';
import { TextField } from '../../../ui/Field';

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
