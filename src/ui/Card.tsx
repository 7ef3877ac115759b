import type { ReactNode } from 'react';
import styles from './Card.module.css';

/** A raised box; with `title` it is a section with a heading. */
export function Card({ title, children }: { title?: ReactNode; children: ReactNode }) {
  return (
    <section className={styles.card}>
      {title && <h2 className={styles.title}>{title}</h2>}
      {children}
    </section>
  );
}

/** Numbers side by side; one that finds no room for its longest word goes below. */
export function StatRow({ children }: { children: ReactNode }) {
  return <div className={styles.stats}>{children}</div>;
}

/** One number with its name. */
export function StatCard({ label, value, color }: { label: ReactNode; value: ReactNode; color?: string }) {
  return (
    <div className={styles.stat}>
      <strong style={{ color }}>{value}</strong>
      <span>{label}</span>
    </div>
  );
}
