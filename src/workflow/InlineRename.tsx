import { type KeyboardEvent, useRef, useState } from 'react';
import { cleanText } from '../core/texts';
import { Icon } from '../ui/drawing/icons';
import styles from './InlineRename.module.css';

interface InlineRenameProps {
  value: string;
  /** Receives the new name, trimmed and never empty. */
  onChange: (name: string) => void;
  /** The text style of the shown name. */
  className?: string;
}

/** A name that turns into a text field when it is tapped. */
export function InlineRename({ value, onChange, className = '' }: InlineRenameProps) {
  /** The typed text while the name is being edited. */
  const [draft, setDraft] = useState<string>();
  const endedByKey = useRef(false);

  const commit = () => {
    const name = draft?.trim();
    if (name && name !== value) onChange(name);
    setDraft(undefined);
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    // Else the same key press would reach the name, which takes the focus back, and open the field again.
    event.preventDefault();
    endedByKey.current = true;
    if (event.key === 'Enter') commit();
    else setDraft(undefined);
  };

  if (draft === undefined) {
    return (
      <button
        type="button"
        ref={(button) => {
          if (endedByKey.current) button?.focus({ preventScroll: true });
          endedByKey.current = false;
        }}
        className={`${styles.name} ${className}`}
        aria-label={`Renomear ${value}`}
        onClick={(event) => {
          event.stopPropagation();
          setDraft(value);
        }}
      >
        <span>{value}</span>
        <Icon name="edit" size={16} />
      </button>
    );
  }
  return (
    <input
      className={styles.field}
      aria-label="Editar nome do ponto"
      // biome-ignore lint/a11y/noAutofocus: the tap on the name asked for the field
      autoFocus
      autoComplete="off"
      enterKeyHint="done"
      onFocus={(event) => event.currentTarget.select()}
      value={draft}
      onChange={(event) => setDraft(cleanText(event.target.value))}
      onKeyDown={handleKey}
      onBlur={commit}
      onClick={(event) => event.stopPropagation()}
    />
  );
}
