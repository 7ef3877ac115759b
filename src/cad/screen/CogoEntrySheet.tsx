/*
 * A form that turns two typed numbers into a vertex, either the next one of a figure being drawn
 * or the place of a vertex that a finished figure already has. The mode decides what the two
 * numbers mean, and a table gives their labels and keyboards. The entry is kept as typed text and
 * is read only on submit, by `readCogoEntry`. That returns either a position, which goes to
 * `onAdd`, or a message, which is shown in the form.
 */
import { useState } from 'react';
import type { CadVertex } from '../../core/drawing/drawing';
import type { LatLon } from '../../core/records';
import type { RingVertex } from '../../core/survey/ringVertex';
import { TextField } from '../../ui/fields/Field';
import { type CogoEntry, type CogoMode, readCogoEntry, suggestCogoZone } from './cogo';
import { EntryForm } from './EntryForm';
import styles from './EntryForm.module.css';

interface CogoField {
  label: string;
  /** The keyboard of a phone; that for decimals has no minus sign and no degrees. */
  inputMode: 'decimal' | 'text';
}

/**
 * The same two fields serve every mode: `first` is a distance, a latitude or an easting, and
 * `second` an azimuth, a longitude or a northing. The `Record` type makes the compiler ask for an
 * entry here when a mode is added.
 */
const cogoModes: Record<CogoMode, { name: string; first: CogoField; second: CogoField }> = {
  polar: {
    name: 'Dist+Azimute',
    first: { label: 'Distância (m)', inputMode: 'decimal' },
    second: { label: 'Azimute (graus, 0=N horário)', inputMode: 'text' },
  },
  geographic: {
    name: 'Lat/Lon',
    first: { label: 'Latitude', inputMode: 'text' },
    second: { label: 'Longitude', inputMode: 'text' },
  },
  utm: {
    name: 'UTM E/N',
    first: { label: 'E (Este, m)', inputMode: 'decimal' },
    second: { label: 'N (Norte, m)', inputMode: 'decimal' },
  },
};

/**
 * The order of the table is the order of the buttons. `Object.keys` is typed as plain strings,
 * hence the cast.
 */
const allModes = Object.keys(cogoModes) as CogoMode[];
/**
 * Distance and azimuth start from another vertex and can't tell where on the earth a figure lies,
 * so placing one offers only the modes with coordinates.
 */
const placeModes = allModes.filter((mode) => mode !== 'polar');

interface CogoEntrySheetProps {
  /** The vertex of a finished figure whose position is typed; otherwise it is the next one of what is being drawn. */
  placed?: string;
  /**
   * The start for distance and azimuth, and a hint for the suggested zone.
   */
  last: CadVertex | undefined;
  /**
   * Serves only to suggest a zone when the sheet opens.
   */
  lookedAt: LatLon;
  onClose: () => void;
  /** `isCoordinate`: the numbers tell by themselves where on the earth it lies. */
  onAdd: (position: RingVertex, isCoordinate: boolean) => void;
}

/** A vertex by typed numbers. */
export function CogoEntrySheet({ placed, last, lookedAt, onClose, onAdd }: CogoEntrySheetProps) {
  // The function runs on the first render only, so a map moved later doesn't overwrite the zone. A
  // next vertex starts with distance and azimuth, a placed one with UTM and a zone still to be
  // typed.
  const [entry, setEntry] = useState<CogoEntry>(() => ({
    mode: placed === undefined ? 'polar' : 'utm',
    first: '',
    second: '',
    // An empty grid lies in no zone that could be suggested.
    zone: placed === undefined ? suggestCogoZone(last, lookedAt) : '',
  }));
  const [error, setError] = useState<string>();
  const { mode, first, second, zone } = entry;
  const add = () => {
    const position = readCogoEntry(entry, last);
    // A string is the reason why the entry can't be read; the typed text stays so that it can be
    // corrected.
    if (typeof position === 'string') setError(position);
    else onAdd(position, mode !== 'polar');
  };
  const chooseMode = (chosen: CogoMode) => {
    // The numbers are dropped because they would change their meaning: a distance of 50 would
    // become a latitude of 50. The zone is kept for a return to UTM.
    setEntry({ mode: chosen, first: '', second: '', zone });
    setError(undefined);
  };
  return (
    <EntryForm
      title={placed === undefined ? 'Entrada por coordenada (COGO)' : `Onde fica o vértice ${placed}?`}
      verb={placed === undefined ? 'Adicionar vértice' : 'Colocar o desenho'}
      onClose={onClose}
      onSubmit={add}
    >
      <p className={styles.note}>
        {placed === undefined
          ? 'Adiciona o próximo vértice com precisão de engenharia.'
          : 'O que ainda não tem lugar vai junto; distâncias e azimutes ficam como estão.'}
      </p>
      <ModeButtons modes={placed === undefined ? allModes : placeModes} chosen={mode} onChoose={chooseMode} />
      {mode === 'polar' && (
        <p className={styles.note}>A partir do último vértice{last?.name ? ` (${last.name})` : ''}:</p>
      )}
      <div className={styles.pair}>
        <TextField
          {...cogoModes[mode].first}
          value={first}
          onChange={(text) => setEntry({ ...entry, first: text })}
          autoComplete="off"
        />
        <TextField
          {...cogoModes[mode].second}
          value={second}
          onChange={(text) => setEntry({ ...entry, second: text })}
          autoComplete="off"
        />
      </div>
      {mode === 'utm' && (
        <TextField
          label="Zona (ex.: 22S)"
          value={zone}
          onChange={(text) => setEntry({ ...entry, zone: text.toUpperCase() })}
          autoComplete="off"
        />
      )}
      {error && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
    </EntryForm>
  );
}

interface ModeButtonsProps {
  modes: readonly CogoMode[];
  chosen: CogoMode;
  onChoose: (mode: CogoMode) => void;
}

/**
 * Draws one button for each mode it is given and marks the chosen one. It keeps no state: the
 * sheet holds the mode and empties the fields on a choice.
 */
function ModeButtons({ modes, chosen, onChoose }: ModeButtonsProps) {
  return (
    <div className={styles.modes}>
      {modes.map((mode) => (
        <button key={mode} type="button" aria-pressed={mode === chosen} onClick={() => onChoose(mode)}>
          {cogoModes[mode].name}
        </button>
      ))}
    </div>
  );
}
