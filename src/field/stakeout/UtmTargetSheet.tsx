/*
 * A form that turns a typed or pasted UTM coordinate into a navigation target. The entry is kept
 * as one object, and the place is worked out from it at each render, so the preview, the submit
 * button and the confirmed target can't disagree. UtmFields holds no state: it reports a whole new
 * entry for each change, which lets one paste fill several fields at once. Confirming passes the
 * place on with a name; closing is left to the caller.
 */
import { useState } from 'react';
import type { LatLon } from '../../core/records';
import { hemisphereNames } from '../../core/survey/manualSurvey';
import { Button } from '../../ui/Button';
import { Choice } from '../../ui/fields/Choice';
import { TextField } from '../../ui/fields/Field';
import { MapSheet } from '../MapSheet';
import { formatLatLonText } from './navigationTexts';
import styles from './UtmTargetSheet.module.css';
import {
  beginUtmEntry,
  computeUtmReadout,
  formatUtmReadout,
  locateUtmEntry,
  parseUtmPair,
  type UtmEntry,
} from './utmEntry';

interface UtmTargetSheetProps {
  /** The map's centre, in whose zone coordinates are expected. */
  lookedAt: LatLon;
  /** The position that a pasted text gives in degrees. */
  readPlace: (text: string) => LatLon | undefined;
  /**
   * The name is never empty: a blank one is replaced by one made of the zone and hemisphere.
   */
  onConfirm: (target: LatLon & { name: string }) => void;
  onClose: () => void;
}

/** Two names of the same coordinates: the place doesn't depend on which is chosen. */
const systems = { sirgas: 'SIRGAS 2000', utm: 'UTM' };

/** A place typed in UTM, to be walked to. */
export function UtmTargetSheet({ lookedAt, readPlace, onConfirm, onClose }: UtmTargetSheetProps) {
  // Kept for the switch alone; the fallback name says UTM under either choice.
  const [system, setSystem] = useState<keyof typeof systems>('sirgas');
  // The function runs only when the sheet mounts, so moving the map later doesn't overwrite what
  // has been typed.
  const [entry, setEntry] = useState<UtmEntry>(() => beginUtmEntry(lookedAt));
  // Nothing reads it: distance and direction don't depend on the height.
  const [altitude, setAltitude] = useState('');
  const [name, setName] = useState('');
  // Missing as long as the entry gives no place, which disables the button and makes the preview
  // ask for the values.
  const place = locateUtmEntry(entry);
  return (
    <MapSheet
      kicker="Ponto auxiliar"
      title="Inserir coordenada UTM"
      closeLabel="Fechar entrada de coordenada"
      onClose={onClose}
    >
      <form
        className={styles.form}
        onSubmit={(event) => {
          // Keeps the browser from submitting the form itself and reloading the page.
          event.preventDefault();
          if (place) onConfirm({ ...place, name: name.trim() || `UTM ${entry.zone}${entry.hemisphere}` });
        }}
      >
        <Choice
          className={styles.switch}
          label="Sistema"
          options={systems}
          value={system}
          onChange={setSystem}
        />
        <UtmFields entry={entry} readPlace={readPlace} onChange={setEntry} />
        <div className={styles.pair}>
          <TextField
            label="Altitude (opcional)"
            inputMode="decimal"
            placeholder="m"
            value={altitude}
            onChange={setAltitude}
          />
          <TextField label="Nome (opcional)" placeholder="Ponto" value={name} onChange={setName} />
        </div>
        <p className={styles.preview} role="status">
          <span>Latitude / Longitude</span>
          <strong>{place ? formatLatLonText(place) : 'Preencha E, N e a zona válida'}</strong>
        </p>
        <Button
          type="submit"
          variant="primary"
          block
          disabled={!place}
          aria-label="Adicionar ponto e navegar"
        >
          Adicionar ponto e navegar →
        </Button>
      </form>
    </MapSheet>
  );
}

interface UtmFieldsProps extends Pick<UtmTargetSheetProps, 'readPlace'> {
  entry: UtmEntry;
  /**
   * Takes the complete entry, not the changed part, so a handler must carry over the fields it
   * leaves alone.
   */
  onChange: (entry: UtmEntry) => void;
}

/** A copied place fills all of them, whichever it is pasted into. */
function UtmFields({ entry, readPlace, onChange }: UtmFieldsProps) {
  // Makes the handler for one field. The field matters only in the last resort, when the text is
  // neither a place nor a UTM pair and is stored there as typed.
  const change = (part: 'zone' | 'e' | 'n') => (text: string) => {
    // Degrees are tried first and rewritten as UTM text, so both kinds of paste go through
    // parseUtmPair. The current entry goes along with the text. If the rewritten text couldn't be
    // parsed, the raw paste would land in this field, so formatUtmReadout and parseUtmPair must
    // keep to the same format.
    const copied = readPlace(text);
    const utm = copied ? formatUtmReadout(computeUtmReadout(copied.lat, copied.lon)) : text;
    onChange(parseUtmPair(utm, entry) ?? { ...entry, [part]: text });
  };
  return (
    <>
      <div className={styles.pair}>
        <TextField
          label="Zona UTM"
          inputMode="numeric"
          placeholder="22"
          value={entry.zone}
          onChange={change('zone')}
        />
        <Choice
          className={styles.switch}
          label="Hemisfério"
          options={hemisphereNames}
          value={entry.hemisphere}
          onChange={(hemisphere) => onChange({ ...entry, hemisphere })}
        />
      </div>
      <div className={styles.pair}>
        <TextField
          label="E (m)"
          inputMode="decimal"
          placeholder="ex.: 234567.89"
          autoComplete="off"
          value={entry.e}
          onChange={change('e')}
        />
        <TextField
          label="N (m)"
          inputMode="decimal"
          placeholder="ex.: 8245678.12"
          autoComplete="off"
          value={entry.n}
          onChange={change('n')}
        />
      </div>
    </>
  );
}
