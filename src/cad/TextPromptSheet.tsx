import { useState } from 'react';
import { TextField } from '../ui/Field';
import { EntryForm } from './EntryForm';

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
