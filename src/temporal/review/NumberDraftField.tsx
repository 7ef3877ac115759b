import { type KeyboardEvent, useState } from 'react';
import { TextField } from '../../ui/Field';
import { maxSurveyYear, minSurveyYear } from './surveyModel';

const leaveOnEnter = ({ key, currentTarget }: KeyboardEvent<HTMLInputElement>) =>
  key === 'Enter' && currentTarget.blur();

interface NumberDraftFieldProps {
  label: string;
  placeholder?: string;
  hint?: string;
  value: number | undefined;
  least: number;
  greatest?: number;
  /** The least value itself is refused. */
  isAboveLeast?: boolean;
  isWhole?: boolean;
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
  value,
  least,
  greatest = Infinity,
  isAboveLeast = false,
  isWhole = false,
  error,
  onChange,
}: NumberDraftFieldProps) {
  const [draft, setDraft] = useState<string>();
  const text = (draft ?? '').trim().replace(',', '.');
  const typed = Number(text);
  const isAllowed =
    text === ''
      ? !isWhole
      : Number.isFinite(typed) &&
        typed <= greatest &&
        (isAboveLeast ? typed > least : typed >= least) &&
        (!isWhole || Number.isInteger(typed));
  const [isTold, setTold] = useState(false);
  return (
    <TextField
      label={label}
      placeholder={placeholder}
      hint={hint}
      inputMode={isWhole ? 'numeric' : 'decimal'}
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
        onChange(text === '' ? undefined : typed);
      }}
    />
  );
}

/** A bare input for a year, which is taken over when it is left. */
export function YearInput({
  name,
  year,
  isDisabled,
  onChange,
}: {
  name: string;
  year: number;
  isDisabled?: boolean;
  onChange: (year: number) => void;
}) {
  const [draft, setDraft] = useState<string>();
  return (
    <input
      type="number"
      inputMode="numeric"
      aria-label={name}
      min={minSurveyYear}
      max={maxSurveyYear}
      disabled={isDisabled}
      value={draft ?? year}
      onChange={({ target }) => setDraft(target.value)}
      onKeyDown={leaveOnEnter}
      onBlur={() => {
        const typed = Number.parseInt(draft ?? '', 10);
        setDraft(undefined);
        if (Number.isFinite(typed)) onChange(typed);
      }}
    />
  );
}
