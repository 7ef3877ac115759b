/*
 * Sets the given rows under a heading, with a paragraph between them where a text is given.
 */
import type { ReactNode } from 'react';
import styles from './MapLayersPanel.module.css';

/** Layers of one kind, under their heading. */
export function LayerSection({
  title,
  text,
  children,
}: {
  title: string;
  text?: string;
  children: ReactNode;
}) {
  return (
    <div className={styles.section}>
      <h3>{title}</h3>
      {text && <p>{text}</p>}
      {children}
    </div>
  );
}
