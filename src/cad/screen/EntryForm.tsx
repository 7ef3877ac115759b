import { type ReactNode, useState } from 'react';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';
import { TextField } from '../../ui/fields/Field';
import styles from './EntryForm.module.css';

interface EntryFormProps {
  title: string;
  /** On the button that takes over what was typed. */
  verb: string;
  onClose: () => void;
  onSubmit: () => void;
  children: ReactNode;
}

/** A sheet for what is typed into the drawing. */
export function EntryForm({ title, verb, onClose, onSubmit, children }: EntryFormProps) {
  return (
    <Dialog title={title} place="sheet" onClose={onClose}>
      <form
        className={styles.form}
        onSubmit={(event) => {
          event.preventDefault();
          onSubmit();
        }}
      >
        {children}
        <div className={styles.buttons}>
          <Button onClick={onClose}>Cancelar</Button>
          <Button variant="primary" type="submit">
            {verb}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}

interface TextPromptSheetProps {
  title: string;
  hint: string;
  value: string;
  onClose: () => void;
  /** Receives the text as it was typed; the sheet closes whatever becomes of it. */
  onAnswer: (text: string) => void;
}

/** The one text that a command asks for. */
export function TextPromptSheet({ title, hint, value, onClose, onAnswer }: TextPromptSheetProps) {
  const [text, setText] = useState(value);
  const answer = () => {
    onClose();
    onAnswer(text);
  };
  return (
    <EntryForm title={title} verb="OK" onClose={onClose} onSubmit={answer}>
      <TextField
        label={hint}
        value={text}
        onChange={setText}
        autoFocus
        // The proposal is selected, so that typing replaces it: 6 lots, not 46.
        onFocus={({ target }) => target.select()}
        autoComplete="off"
      />
    </EntryForm>
  );
}
