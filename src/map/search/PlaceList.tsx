import { Clock, Crosshair, MapPin } from 'lucide-react';
import type { PlaceSearchResult } from './geocodePlace';
import styles from './PlaceList.module.css';
import type { PlaceAnswer } from './usePlaceSearch';

/** What is said instead of a list of places. */
const messages: Record<
  Exclude<PlaceAnswer['kind'], 'places' | 'unasked'>,
  { title?: string; text: string }
> = {
  searching: { text: 'Buscando…' },
  empty: {
    title: 'Nenhum resultado encontrado',
    text: 'Tente outro termo. Uma coordenada UTM precisa do fuso: 193000 8250000 23S',
  },
  'field-mode': {
    title: 'Modo campo ativo',
    text: 'Nomes de lugares precisam de internet: desative o modo campo ou digite uma coordenada',
  },
  unavailable: {
    title: 'Busca de lugares indisponível agora',
    text: 'Tente de novo com internet ou digite uma coordenada',
  },
};

interface PlaceListProps {
  answer: PlaceAnswer;
  /** Offered while nothing is typed. */
  recents: readonly PlaceSearchResult[];
  onChoose: (place: PlaceSearchResult) => void;
  /** Forgets the recent places. */
  onForget: () => void;
}

/** What was found, or why there is nothing; before anything is typed, the recent places. */
export function PlaceList({ answer, recents, onChoose, onForget }: PlaceListProps) {
  const isUnasked = answer.kind === 'unasked';
  if (isUnasked && recents.length === 0) return null;
  return (
    // Pressing on the list leaves the cursor in the field, so that the list stays open for the tap.
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps the focus where it is
    <div className={styles.list} onMouseDown={(event) => event.preventDefault()}>
      {answer.kind === 'places' &&
        answer.places.map((place) => (
          <PlaceRow key={`${place.lat} ${place.lon} ${place.label}`} place={place} onChoose={onChoose} />
        ))}
      <div role="status">
        {answer.kind !== 'places' && answer.kind !== 'unasked' && <Message {...messages[answer.kind]} />}
      </div>
      {isUnasked && (
        <>
          <h2 className={styles.heading}>Recentes</h2>
          {recents.map((place) => (
            <PlaceRow key={`${place.label} ${place.sublabel}`} place={place} onChoose={onChoose} />
          ))}
          <button type="button" className={styles.forget} onClick={onForget}>
            Limpar histórico
          </button>
        </>
      )}
    </div>
  );
}

function Message({ title, text }: { title?: string; text: string }) {
  return (
    <p className={styles.message}>
      {title && <strong>{title}</strong>}
      {text}
    </p>
  );
}

const icons = { coordinate: Crosshair, geocode: MapPin, recent: Clock };

function PlaceRow({ place, onChoose }: Pick<PlaceListProps, 'onChoose'> & { place: PlaceSearchResult }) {
  const Icon = icons[place.source] ?? MapPin;
  return (
    <button
      type="button"
      className={`${styles.place} ${place.source === 'coordinate' ? styles.coordinate : ''}`}
      onClick={() => onChoose(place)}
    >
      <Icon size={18} aria-hidden="true" />
      <span>
        <strong>{place.label}</strong>
        {place.sublabel && <small>{place.sublabel}</small>}
      </span>
    </button>
  );
}
