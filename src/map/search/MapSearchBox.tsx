import { Clock, Crosshair, LoaderCircle, MapPin, Search, X } from 'lucide-react';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { isFieldMode } from '../../platform/fieldMode';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { useTimer } from '../../ui/hooks/useTimer';
import { parseCoordinateQuery } from './coordinateQuery';
import styles from './MapSearchBox.module.css';
import { geocodePlace, type PlaceSearchResult } from './placeSearch';
import { clearRecentPlaces, loadRecentPlaces, saveRecentPlace } from './recentPlaces';

const typingPauseMs = 480;
const closeDelayMs = 200;
const shortestName = 3;

type SearchState = 'idle' | 'searching' | 'empty' | 'unavailable' | 'field-mode';

/** What is said under the field instead of a list of places. */
const messages: Partial<Record<SearchState, { title?: string; text: string }>> = {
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

/** The text in the field, and the places that it leads to. */
function usePlaceSearch() {
  const [text, setText] = useState('');
  const [results, setResults] = useState<PlaceSearchResult[]>([]);
  const [state, setState] = useState<SearchState>('idle');
  const request = useRef<AbortController>(null);
  const typing = useTimer(typingPauseMs);
  useEffect(() => () => request.current?.abort(), []);

  function drop() {
    typing.cancel();
    request.current?.abort();
    setState('idle');
    setResults([]);
  }

  async function search(name: string) {
    if (isFieldMode()) return setState('field-mode');
    const { signal } = (request.current = new AbortController());
    setState('searching');
    const places = await geocodePlace(name, signal);
    // The text was changed meanwhile.
    if (signal.aborted) return;
    setResults(places ?? []);
    setState(!places ? 'unavailable' : places.length === 0 ? 'empty' : 'idle');
  }

  return {
    text,
    results,
    state,
    /** Writes a text into the field without looking for it. */
    write(next: string) {
      drop();
      setText(next);
    },
    /** Looks for what is typed, a moment after the last letter. */
    change(next: string) {
      setText(next);
      drop();
      const position = parseCoordinateQuery(next);
      if (position) {
        const sublabel = `${position.lat.toFixed(6)}, ${position.lon.toFixed(6)}`;
        setResults([{ ...position, label: 'Ir para coordenada', sublabel, source: 'coordinate' }]);
      } else if (next.trim().length >= shortestName) {
        typing.start(() => void search(next));
      }
    },
    searchNow: typing.flush,
  };
}

type PlaceSearch = ReturnType<typeof usePlaceSearch>;

/** The field that finds a place by its name or its coordinates. */
export function MapSearchBox({
  onNavigate,
}: {
  onNavigate: (lat: number, lon: number, zoom: number) => void;
}) {
  const search = usePlaceSearch();
  const { text, results, state } = search;
  const [recents, setRecents] = useState<PlaceSearchResult[]>([]);
  const [isOpen, setIsOpen] = useState(false);
  const box = useRef<HTMLElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const closing = useTimer(closeDelayMs);
  /** The focus may be in the field or on a place that was found. */
  const leave = () => box.current?.querySelector<HTMLElement>(':focus')?.blur();
  useBackGesture(isOpen ? leave : undefined);

  function choose(place: PlaceSearchResult) {
    const isCoordinate = place.source === 'coordinate';
    if (!isCoordinate) saveRecentPlace(place);
    // A coordinate stays as it was written, to be compared or corrected.
    search.write(isCoordinate ? text : place.label);
    setIsOpen(false);
    onNavigate(place.lat, place.lon, place.zoom);
    input.current?.blur();
  }

  /** The keyboard's search key searches at once, and chooses the result if there is only one. */
  function submit(event: FormEvent) {
    event.preventDefault();
    search.searchNow();
    const [only, ...others] = results;
    if (only && others.length === 0) choose(only);
  }

  return (
    <search
      ref={box}
      className={styles.box}
      data-map-control
      data-open={isOpen || undefined}
      onFocus={closing.cancel}
      onBlur={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget)) closing.start(() => setIsOpen(false));
      }}
      onKeyDown={({ key }) => {
        if (key !== 'Escape') return;
        input.current?.focus();
        setIsOpen(false);
      }}
    >
      <form className={styles.field} onSubmit={submit}>
        {state === 'searching' ? (
          <LoaderCircle size={18} className={styles.spinner} aria-hidden="true" />
        ) : (
          <Search size={18} aria-hidden="true" />
        )}
        <input
          ref={input}
          value={text}
          placeholder="Buscar cidade, rua, coordenadas…"
          aria-label="Buscar cidade, rua ou coordenadas"
          autoComplete="off"
          autoCorrect="off"
          spellCheck={false}
          enterKeyHint="search"
          onChange={(event) => {
            setIsOpen(true);
            search.change(event.target.value);
          }}
          onFocus={() => {
            // The results of the last search are offered again, since the map may have been moved away from them.
            if (text.trim() && results.length === 0) search.change(text);
            setRecents(loadRecentPlaces());
            setIsOpen(true);
          }}
        />
        {isOpen && (
          <button
            type="button"
            aria-label={text ? 'Limpar busca' : 'Fechar busca'}
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => {
              if (text) input.current?.focus();
              else leave();
              search.write('');
            }}
          >
            <X size={18} aria-hidden="true" />
          </button>
        )}
      </form>
      {isOpen && (
        <PlaceList
          search={search}
          recents={recents}
          onChoose={choose}
          onForget={() => {
            clearRecentPlaces();
            setRecents([]);
            input.current?.focus();
          }}
        />
      )}
    </search>
  );
}

interface PlaceListProps {
  search: PlaceSearch;
  recents: readonly PlaceSearchResult[];
  onChoose: (place: PlaceSearchResult) => void;
  /** Forgets the recent places. */
  onForget: () => void;
}

/** What was found, or why there is nothing; before anything is typed, the recent places. */
function PlaceList({ search: { text, results, state }, recents, onChoose, onForget }: PlaceListProps) {
  const message = messages[state];
  const showsRecents = results.length === 0 && state === 'idle' && !text.trim() && recents.length > 0;
  if (results.length === 0 && state === 'idle' && !showsRecents) return null;
  return (
    // Pressing on the list leaves the cursor in the field, so that the list stays open for the tap.
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps the focus where it is
    <div className={styles.list} onMouseDown={(event) => event.preventDefault()}>
      {results.map((place) => (
        <PlaceRow key={`${place.lat} ${place.lon} ${place.label}`} place={place} onChoose={onChoose} />
      ))}
      <div role="status">
        {message && (
          <p className={styles.message}>
            {message.title && <strong>{message.title}</strong>}
            {message.text}
          </p>
        )}
      </div>
      {showsRecents && <RecentPlaces places={recents} onChoose={onChoose} onForget={onForget} />}
    </div>
  );
}

interface RecentPlacesProps extends Pick<PlaceListProps, 'onChoose' | 'onForget'> {
  places: readonly PlaceSearchResult[];
}

function RecentPlaces({ places, onChoose, onForget }: RecentPlacesProps) {
  return (
    <>
      <h2 className={styles.heading}>Recentes</h2>
      {places.map((place) => (
        <PlaceRow key={place.label} place={place} onChoose={onChoose} />
      ))}
      <button type="button" className={styles.forget} onClick={onForget}>
        Limpar histórico
      </button>
    </>
  );
}

const icons = { coordinate: Crosshair, geocode: MapPin, recent: Clock };

function PlaceRow({
  place,
  onChoose,
}: {
  place: PlaceSearchResult;
  onChoose: (place: PlaceSearchResult) => void;
}) {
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
