/*
 * Holds the forms in which the user types values for the drawing: one line of text, the
 * coordinates of the next vertex, and the distance of a parallel. The first two are dialogs that
 * keep the typed text themselves and hand it on only when submitted. The offset bar keeps nothing:
 * its text and side come from the caller, and every keystroke goes back there. No form changes the
 * drawing itself; each reports through its callbacks.
 */
import { useState } from 'react';
import type { CadVertex } from '../core/drawing';
import type { LatLon } from '../core/records';
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import { TextField } from '../ui/Field';
import styles from './CadEntrySheets.module.css';
import { type CogoEntry, type CogoMode, readCogoEntry, suggestCogoZone } from './cogo';
import type { OffsetRequest } from './editorState';

interface TextPromptSheetProps {
  title: string;
  hint: string;
  value: string;
  onClose: () => void;
  /** Receives the text as it was typed; the sheet closes whatever becomes of it. */
  onAnswer: (text: string) => void;
}

export function TextPromptSheet({ title, hint, value, onClose, onAnswer }: TextPromptSheetProps) {
  // The value only fills the field at the start; a later change of it doesn't reach a sheet that
  // is already open.
  const [text, setText] = useState(value);
  return (
    <Dialog title={title} place="sheet" onClose={onClose}>
      <form
        className={styles.form}
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew. Closing
          // comes before answering, so whatever onAnswer opens is not met by this sheet's closing.
          event.preventDefault();
          onClose();
          onAnswer(text);
        }}
      >
        <TextField
          label={hint}
          value={text}
          onChange={setText}
          autoFocus
          // The proposal is selected, so that typing replaces it: 6 lots, not 46.
          onFocus={({ target }) => target.select()}
          autoComplete="off"
        />
        <div className={styles.buttons}>
          <Button onClick={onClose}>Cancelar</Button>
          <Button variant="primary" type="submit">
            OK
          </Button>
        </div>
      </form>
    </Dialog>
  );
}

/**
 * The order of the keys is also the order of the mode buttons. For every mode the same two fields
 * are used, and only their labels change.
 */
const cogoModes: Record<CogoMode, { label: string; first: string; second: string }> = {
  polar: { label: 'Dist+Azimute', first: 'Distância (m)', second: 'Azimute (graus, 0=N horário)' },
  geographic: { label: 'Lat/Lon', first: 'Latitude', second: 'Longitude' },
  utm: { label: 'UTM E/N', first: 'E (Este, m)', second: 'N (Norte, m)' },
};

interface CogoEntrySheetProps {
  /**
   * Undefined while there is no vertex to start from; it is still passed on to the reading of the
   * entry, which has to answer for that case.
   */
  last: CadVertex | undefined;
  lookedAt: LatLon;
  onClose: () => void;
  onAdd: (position: LatLon) => void;
}

/** The next vertex by typed numbers. */
export function CogoEntrySheet({ last, lookedAt, onClose, onAdd }: CogoEntrySheetProps) {
  // The zone is suggested once, when the sheet opens. It stays in the entry through changes of
  // mode, though its field is shown only for UTM.
  const [entry, setEntry] = useState<CogoEntry>(() => ({
    mode: 'polar',
    first: '',
    second: '',
    zone: suggestCogoZone(last, lookedAt),
  }));
  const [error, setError] = useState<string>();
  // Merges into the current entry, so a change of one field leaves the others as they are.
  const change = (part: Partial<CogoEntry>) => setEntry((current) => ({ ...current, ...part }));
  const { first, second } = cogoModes[entry.mode];
  return (
    <Dialog title="Entrada por coordenada (COGO)" place="sheet" onClose={onClose}>
      <form
        className={styles.form}
        onSubmit={(event) => {
          event.preventDefault();
          const position = readCogoEntry(entry, last);
          // A text in place of a position is the message that tells why the entry can't be used.
          // It is shown in the sheet, and what was typed stays for correction.
          if (typeof position === 'string') setError(position);
          else onAdd(position);
        }}
      >
        <p className={styles.note}>Adiciona o próximo vértice com precisão de engenharia.</p>
        <div className={styles.modes}>
          {(Object.keys(cogoModes) as CogoMode[]).map((mode) => (
            <button
              key={mode}
              type="button"
              aria-pressed={mode === entry.mode}
              onClick={() => {
                // The numbers are emptied because their meaning changes with the mode: a distance
                // of 12 would otherwise stand there as latitude 12. An error about the old numbers
                // goes with them.
                change({ mode, first: '', second: '' });
                setError(undefined);
              }}
            >
              {cogoModes[mode].label}
            </button>
          ))}
        </div>
        {entry.mode === 'polar' && (
          <p className={styles.note}>A partir do último vértice{last?.name ? ` (${last.name})` : ''}:</p>
        )}
        <div className={styles.pair}>
          <TextField
            label={first}
            value={entry.first}
            onChange={(text) => change({ first: text })}
            inputMode={entry.mode === 'geographic' ? 'text' : 'decimal'}
            autoComplete="off"
          />
          <TextField
            label={second}
            value={entry.second}
            onChange={(text) => change({ second: text })}
            inputMode={entry.mode === 'utm' ? 'decimal' : 'text'}
            autoComplete="off"
          />
        </div>
        {entry.mode === 'utm' && (
          <TextField
            label="Zona (ex.: 22S)"
            value={entry.zone}
            onChange={(zone) => change({ zone: zone.toUpperCase() })}
            autoComplete="off"
          />
        )}
        {error && (
          <p className={styles.error} role="alert">
            {error}
          </p>
        )}
        <div className={styles.buttons}>
          <Button onClick={onClose}>Cancelar</Button>
          <Button variant="primary" type="submit">
            Adicionar vértice
          </Button>
        </div>
      </form>
    </Dialog>
  );
}

interface OffsetSheetProps {
  /**
   * Holds the distance as typed text, so that a half-written number such as "2," can stay in the
   * field.
   */
  offset: OffsetRequest;
  onDistanceChange: (text: string) => void;
  onFlip: () => void;
  /**
   * Takes no value, since the caller already has the distance and the side.
   */
  onConfirm: () => void;
  onCancel: () => void;
}

/** A bar without a backdrop: the parallel is seen, and the map moved, while it is open. */
export function OffsetSheet({ offset, onDistanceChange, onFlip, onConfirm, onCancel }: OffsetSheetProps) {
  return (
    <form
      className={styles.offset}
      aria-label="Offset (paralela)"
      onSubmit={(event) => {
        // Enter in the distance field arrives here just as the button does. "Inverter lado" must
        // not submit, so it goes through its own onClick.
        event.preventDefault();
        onConfirm();
      }}
    >
      <h2>
        Offset (paralela) · <small>prévia em ciano · lado {offset.side === 1 ? 'A' : 'B'}</small>
      </h2>
      <div className={styles.offsetFields}>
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
