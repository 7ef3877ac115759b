import styles from './OutdatedNote.module.css';

/** The tract was corrected since: plan, files and memorials of these lots would still have its former corners. */
export const OutdatedNote = () => (
  <p className={styles.outdated} role="status">
    Os lotes têm o contorno anterior da área: toque em "Editar".
  </p>
);
