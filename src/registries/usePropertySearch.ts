import { useRef, useState } from 'react';
import { tellFailure } from '../platform/failureText';
import type { PropertySearchHit, PropertySearchResult } from './searchHits';
import { type SearchFilter, widenSearchFilter } from './searchIntent';
import { describeWidening } from './searchLabels';

export type SearchProperties = (text: string, filter: SearchFilter) => Promise<PropertySearchResult>;
/** Opens what was found; answers why it can't be opened. */
export type OpenHit = (hit: PropertySearchHit) => Promise<string | undefined>;

/** What is searched for, and what the last search found. */
export function usePropertySearch(onSearch: SearchProperties, onPick: OpenHit) {
  const { isBusy, run } = useOneAtATime();
  const [text, setText] = useState('');
  const [filter, setFilter] = useState<SearchFilter>('all');
  const [answer, setAnswer] = useState<{ searched: string; result: PropertySearchResult }>();
  const [widening, setWidening] = useState('');
  /** Why the last search or hit led to nothing. */
  const [failure, setFailure] = useState<string>();

  async function search() {
    if (!text.trim()) return;
    setFailure(undefined);
    const wide = widenSearchFilter(text, filter);
    setFilter(wide.filter);
    setWidening(wide.widened ? describeWidening(wide.intent) : '');
    try {
      setAnswer({ searched: text, result: await onSearch(text, wide.filter) });
    } catch (error) {
      // The former answer stays, and must not pass for this one's.
      setFailure(tellFailure(error, 'A busca não terminou. Tente de novo.'));
    }
  }

  async function pick(hit: PropertySearchHit) {
    setFailure(undefined);
    setFailure(await onPick(hit));
  }

  return {
    text,
    setText,
    filter,
    setFilter,
    answer,
    widening,
    failure,
    isBusy,
    search: () => run(search),
    pick: (hit: PropertySearchHit) => run(() => pick(hit)),
  };
}

/** Does one thing at a time, however often a button is pressed. */
function useOneAtATime() {
  const [isBusy, setIsBusy] = useState(false);
  /** Known at once, where the state is only after the next drawing. */
  const busy = useRef(false);
  async function run(work: () => Promise<void>) {
    if (busy.current) return;
    busy.current = true;
    setIsBusy(true);
    try {
      await work();
    } finally {
      busy.current = false;
      setIsBusy(false);
    }
  }
  return { isBusy, run };
}
