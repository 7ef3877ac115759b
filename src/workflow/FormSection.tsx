import type { ComponentProps, ReactNode } from 'react';
import { Card } from '../ui/Card';
import { TextField } from '../ui/fields/Field';
import styles from './FormSection.module.css';

/** A card of the form with its title above a divider. */
export function FormSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Card>
      <h2 className={styles.title}>{title}</h2>
      {children}
    </Card>
  );
}

/** A text field that can carry the mark of required input. */
export function LabeledInput({ label, required, ...field }: ComponentProps<typeof TextField>) {
  const mark = required && (
    <span className={styles.mark} aria-hidden="true">
      {' *'}
    </span>
  );
  return (
    <TextField
      label={
        <>
          {label}
          {mark}
        </>
      }
      autoComplete="off"
      {...field}
    />
  );
}
