/*
 * Asks before the recorded track is thrown away and names the marks and photos that go with it.
 */
import { countOf } from '../core/format';
import { ConfirmDialog } from '../ui/ConfirmDialog';
import styles from './FieldDialogs.module.css';
import { closeFieldSheet, useFieldState } from './fieldState';
import { discardTrack } from './trackArea';

export function DiscardTrackDialog() {
  const marks = useFieldState((field) => field.marks.length);
  const photos = useFieldState((field) => field.photos.length);
  // A count of 0 stays the number 0 and is filtered out. With neither marks nor photos the text is
  // empty, and the sentence below loses its whole clause.
  const extras = [marks && countOf(marks, 'marco'), photos && countOf(photos, 'foto')]
    .filter(Boolean)
    .join(' e ');
  return (
    <ConfirmDialog
      title="Descartar a trilha?"
      verb="Descartar"
      onClose={closeFieldSheet}
      onConfirm={discardTrack}
    >
      <p className={styles.text}>
        O percurso gravado{extras && `, com ${extras},`} será apagado deste aparelho.
      </p>
    </ConfirmDialog>
  );
}
