import { useEffect, useRef, useState } from 'react';
import { formatLatLonText } from '../../field/stakeout/navigationTexts';
import { isFieldMode } from '../../platform/network/fieldMode';
import { useTimer } from '../../ui/hooks/useTimer';
import { parseCoordinateQuery } from './coordinateQuery';
import { geocodePlace, type PlaceSearchResult } from './geocodePlace';

const typingPauseMs = 480;
const shortestName = 3;

/** What the field's text leads to; `unasked` while it is empty, too short or still being typed. */
export type PlaceAnswer =
  | { kind: 'places'; places: readonly PlaceSearchResult[] }
  | { kind: 'unasked' | 'searching' | 'empty' | 'unavailable' | 'field-mode' };

export interface PlaceSearch {
  text: string;
  answer: PlaceAnswer;
  /** Writes a text into the field without looking for it. */
  write: (text: string) => void;
  /** Looks for what is typed, a moment after the last letter. */
  change: (text: string) => void;
  /** Looks for it at once, again after a failure. */
  searchNow: () => void;
}

/** The text in the field, and the places that it leads to. */
export function usePlaceSearch(): PlaceSearch {
  const [text, setText] = useState('');
  const [answer, setAnswer] = useState<PlaceAnswer>({ kind: 'unasked' });
  const request = useRef<AbortController>(null);
  const typing = useTimer(typingPauseMs);
  useEffect(() => () => request.current?.abort(), []);

  function write(next: string) {
    typing.cancel();
    request.current?.abort();
    setAnswer({ kind: 'unasked' });
    setText(next);
  }

  async function search(name: string) {
    if (isFieldMode()) return setAnswer({ kind: 'field-mode' });
    const { signal } = (request.current = new AbortController());
    setAnswer({ kind: 'searching' });
    const places = await geocodePlace(name, signal);
    // The text was changed meanwhile.
    if (signal.aborted) return;
    if (!places) setAnswer({ kind: 'unavailable' });
    else setAnswer(places.length > 0 ? { kind: 'places', places } : { kind: 'empty' });
  }

  function change(next: string) {
    write(next);
    const place = readCoordinate(next);
    if (place) setAnswer({ kind: 'places', places: [place] });
    else if (next.trim().length >= shortestName) typing.start(() => void search(next));
  }

  function searchNow() {
    if (answer.kind === 'searching' || answer.kind === 'places' || answer.kind === 'empty') return;
    change(text);
    typing.flush();
  }

  return { text, answer, write, change, searchNow };
}

function readCoordinate(text: string): PlaceSearchResult | undefined {
  const position = parseCoordinateQuery(text);
  if (!position) return undefined;
  const sublabel = formatLatLonText(position);
  return { ...position, label: 'Ir para coordenada', sublabel, source: 'coordinate' };
}
