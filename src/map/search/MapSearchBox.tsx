/*
 * Shows the map's search field and, while it is open, the list below it. `usePlaceSearch` holds
 * the text and its answer, and this component holds whether the list is open. A tap on a place and
 * the search key both end in `choose`, which passes the position to the map. Focus drives the
 * rest: entering the field opens the list, and leaving the whole box closes it after a short
 * delay.
 */
import { LoaderCircle, Search, X } from 'lucide-react';
import { type FormEvent, useRef, useState } from 'react';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { useTimer } from '../../ui/hooks/useTimer';
import type { PlaceSearchResult } from './geocodePlace';
import styles from './MapSearchBox.module.css';
import { PlaceList } from './PlaceList';
import { clearRecentPlaces, loadRecentPlaces, saveRecentPlace } from './recentPlaces';
import { usePlaceSearch } from './usePlaceSearch';

/**
 * Focus that comes back into the box within this time cancels the closing.
 */
const closeDelayMs = 200;

/** The field that finds a place by its name or its coordinates. */
export function MapSearchBox({
  onNavigate,
}: {
  onNavigate: (lat: number, lon: number, zoom: number) => void;
}) {
  const search = usePlaceSearch();
  const { text, answer } = search;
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
    // `answer` belongs to this render, so a search started just above is not chosen from here. A
    // single place is taken; with five, `others` holds four and the user has to pick.
    const [only, ...others] = answer.kind === 'places' ? answer.places : [];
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
        // `relatedTarget` is null when the focus goes to nothing focusable, and `contains(null)`
        // is false, so that closes the list too.
        if (!currentTarget.contains(relatedTarget)) closing.start(() => setIsOpen(false));
      }}
      onKeyDown={({ key }) => {
        if (key !== 'Escape') return;
        // Focusing has to come before closing: when the focus was on a place in the list, this
        // runs the field's `onFocus`, which opens the list again.
        input.current?.focus();
        setIsOpen(false);
      }}
    >
      <form className={styles.field} onSubmit={submit}>
        {answer.kind === 'searching' ? (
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
            // Typing reopens a list that Escape closed while the cursor stayed in the field.
            setIsOpen(true);
            search.change(event.target.value);
          }}
          onFocus={() => {
            // The results of the last search are offered again, since the map may have been moved away from them.
            if (text.trim() && answer.kind !== 'places') search.change(text);
            // Read anew on each focus, so that a place saved since the last one is offered too.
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
              // This comes last because focusing the field may start a search for the old text,
              // which `write` cancels.
              search.write('');
            }}
          >
            <X size={18} aria-hidden="true" />
          </button>
        )}
      </form>
      {isOpen && (
        <PlaceList
          answer={answer}
          recents={text.trim() ? [] : recents}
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
