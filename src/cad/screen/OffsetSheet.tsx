/*
 * A controlled form that keeps no state of its own: the distance text and the side come in with
 * `offset`, and typing, flipping, confirming and cancelling go out through the callbacks. The text
 * is handed on as it stands in the field, so nothing here checks that it is a number.
 */
import { Button } from '../../ui/Button';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import type { OffsetRequest } from '../state/editorState';
import styles from './OffsetSheet.module.css';

interface OffsetSheetProps {
  offset: OffsetRequest;
  onDistanceChange: (text: string) => void;
  onFlip: () => void;
  onConfirm: () => void;
  onCancel: () => void;
}

/** A bar without a backdrop: the parallel is seen, and the map moved, while it is open. */
export function OffsetSheet({ offset, onDistanceChange, onFlip, onConfirm, onCancel }: OffsetSheetProps) {
  // The back gesture gets the same handler as the Cancelar button.
  useBackGesture(onCancel);
  return (
    <form
      className={styles.sheet}
      aria-label="Offset (paralela)"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew. Enter in the
        // field also arrives here, not only a press on Confirmar.
        event.preventDefault();
        onConfirm();
      }}
    >
      <h2>
        Offset (paralela) · <small>prévia em ciano · lado {offset.side === 1 ? 'A' : 'B'}</small>
      </h2>
      <div className={styles.fields}>
        <input
          inputMode="decimal"
          placeholder="Distância (m)"
          aria-label="Distância (m)"
          autoComplete="off"
          value={offset.distanceText}
          onChange={(event) => onDistanceChange(event.target.value)}
        />
        <Button onClick={onFlip}>Inverter lado</Button>
      </div>
      <div className={styles.buttons}>
        <Button onClick={onCancel}>Cancelar</Button>
        <Button variant="primary" type="submit">
          Confirmar
        </Button>
      </div>
    </form>
  );
}
