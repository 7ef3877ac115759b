import styles from './ExportHeading.module.css';

/** Parts the export screen's documents by their kind. */
export function ExportHeading({ children }: { children: string }) {
  return <h2 className={styles.heading}>{children}</h2>;
}
