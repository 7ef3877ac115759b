import type { ReactNode } from 'react';
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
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
