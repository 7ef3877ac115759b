import { useRef, useState } from 'react';
import { tellFailure } from '../../platform/failureText';
import type { PropertySearchHit, PropertySearchResult } from './searchHits';
import { type SearchFilter, widenSearchFilter } from './searchIntent';
import { describeWidening, type SearchOutcome } from './searchLabels';

export type SearchProperties = (text: string, filter: SearchFilter) => Promise<PropertySearchResult>;
/** Opens what was found; answers why it can't be opened. */
export type OpenHit = (hit: PropertySearchHit) => Promise<string | undefined>;

/** What is searched for, and what the last search found. */
export function usePropertySearch(onSearch: SearchProperties, onPick: OpenHit) {
  const { isBusy, run } = useOneAtATime();
  const [text, setText] = useState('');
  const [filter, setFilter] = useState<SearchFilter>('all');
  const [outcome, setOutcome] = useState<SearchOutcome>({});

  async function search() {
    if (!text.trim()) return;
    const { filter: searchedFilter, widened, intent } = widenSearchFilter(text, filter);
    const widening = widened ? describeWidening(intent) : undefined;
    setFilter(searchedFilter);
    setOutcome(({ answer }) => ({ answer, widening }));
    try {
      const result = await onSearch(text, searchedFilter);
      setOutcome({ answer: { searched: text, result }, widening });
    } catch (error) {
      const failure = tellFailure(error, 'A busca não terminou. Tente de novo.');
      setOutcome((former) => ({ ...former, failure }));
    }
  }

  async function pick(hit: PropertySearchHit) {
    setOutcome((former) => ({ ...former, failure: undefined }));
    const failure = await onPick(hit);
    setOutcome((former) => ({ ...former, failure }));
  }

  return {
    text,
    setText,
    filter,
    setFilter,
    outcome,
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
