/*
 * Lets the user search properties by text and open one of the hits. `usePropertySearch` holds the
 * text, the filter and the outcome: a search may first widen the filter, then asks `onSearch`, and
 * what comes back is drawn as notices and as a list of hits. Pressing a hit goes through `onPick`,
 * whose answer, if there is one, is shown as a failure. Searching and opening share one lock, so
 * neither starts while the other is running.
 */
import { useEffect, useRef, useState } from 'react';
import { tellFailure } from '../../platform/logs/failureText';
import { useConnectivity } from '../../platform/network/fieldMode';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';
import { SearchField } from '../../ui/fields/Field';
import { Notice } from '../../ui/Notice';
import { formatCodeEnd } from '../card/featureTexts';
import styles from './PropertySearchSheet.module.css';
import type { PropertySearchHit, PropertySearchResult } from './searchHits';
import { type SearchFilter, widenSearchFilter } from './searchIntent';
import {
  describeHitKind,
  describeWidening,
  listSearchNotices,
  type SearchOutcome,
  searchFilters,
} from './searchLabels';

interface PropertySearchSheetProps {
  /** Closed, the sheet keeps its text and what it found. */
  open: boolean;
  onClose: () => void;
  /**
   * May reject: the sheet then shows a failure and keeps the hits of the search before.
   */
  onSearch: SearchProperties;
  /**
   * Has to resolve even when a hit can't be opened, with the reason as its text. `pick` doesn't
   * turn a rejection into a notice.
   */
  onPick: OpenHit;
}

export function PropertySearchSheet({ open, onClose, onSearch, onPick }: PropertySearchSheetProps) {
  const { online, fieldMode } = useConnectivity();
  const { text, setText, filter, setFilter, outcome, isBusy, search, pick } = usePropertySearch(
    onSearch,
    onPick,
  );
  const { answer } = outcome;
  const form = useRef<HTMLFormElement>(null);
  // What was found is seen without a further touch.
  useEffect(() => {
    // Runs when `answer` is a new object, which each finished search makes, even one with equal
    // hits. A failure or a widened filter keeps the former object and so doesn't move the view.
    if (answer) form.current?.scrollIntoView({ block: 'start' });
  }, [answer]);

  // Stands below all hooks, which React needs in the same order at each drawing. The component
  // stays mounted while closed, and so its state is kept.
  if (!open) return null;
  return (
    <div data-map-control>
      <Dialog title="Localizar imóvel" place="sheet" closeLabel="Fechar busca" onClose={onClose}>
        {!answer?.result.items.length && (
          <p className={styles.help}>
            Digite o código CAR, ART, código SIGEF, registro, nome da área — ou, para embargo, o nome do
            embargado, município ou nº do TAD/auto de infração. Glebas do Pará (ITERPA): busque por
            denominação ou município.
          </p>
        )}
        <Filters chosen={filter} onChoose={setFilter} />
        <form
          ref={form}
          className={styles.form}
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            // The phone's keyboard would cover what is found.
            if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
            // `search` checks for empty text, and `run` for work under way, because a submit
            // doesn't have to come from the button that is disabled then.
            void search();
          }}
        >
          <SearchField
            label="Buscar imóvel"
            placeholder="Ex.: Fazenda Bom Sucesso"
            value={text}
            onChange={setText}
          />
          <Button type="submit" variant="primary" aria-label="Localizar" disabled={isBusy || !text.trim()}>
            {isBusy ? '…' : 'Localizar'}
          </Button>
        </form>
        {listSearchNotices(outcome, online && fieldMode).map(({ tone, text: notice }) => (
          <Notice key={notice} tone={tone}>
            {notice}
          </Notice>
        ))}
        {answer && <Hits hits={answer.result.items} isBusy={isBusy} onPick={(hit) => void pick(hit)} />}
      </Dialog>
    </div>
  );
}

/**
 * Choosing a filter starts no search. It counts from the next one, which may itself replace it
 * with a wider filter.
 */
function Filters({ chosen, onChoose }: { chosen: SearchFilter; onChoose: (filter: SearchFilter) => void }) {
  return (
    <div className={styles.filters} role="group" aria-label="Onde buscar">
      {searchFilters.map(({ filter, label }) => (
        <button
          key={filter}
          type="button"
          className={styles.filter}
          aria-pressed={filter === chosen}
          onClick={() => onChoose(filter)}
        >
          {label}
        </button>
      ))}
    </div>
  );
}

interface HitsProps {
  hits: readonly PropertySearchHit[];
  /**
   * Only marks the list as busy for assistive technology. The hits can still be pressed, but `run`
   * drops the press.
   */
  isBusy: boolean;
  onPick: (hit: PropertySearchHit) => void;
}

/**
 * Compares each hit with all others to find shared names. The index is part of the React key
 * because the same source and key could occur twice.
 */
function Hits({ hits, isBusy, onPick }: HitsProps) {
  return (
    <ul className={styles.hits} aria-busy={isBusy}>
      {hits.map((hit, index) => (
        <li key={`${hit.source} ${hit.key} ${index}`}>
          <HitButton
            hit={hit}
            isNameShared={hits.some((other) => other !== hit && hasSameName(other, hit))}
            onPick={() => onPick(hit)}
          />
        </li>
      ))}
    </ul>
  );
}

/**
 * Two hits of one source with the same name in the same municipality look alike, so both then show
 * the end of their code. In different municipalities the place tells them apart. Hits without a
 * name don't count, as they are titled by their key.
 */
const hasSameName = (a: PropertySearchHit, b: PropertySearchHit) =>
  a.source === b.source && a.nome !== undefined && a.nome === b.nome && a.municipio === b.municipio;

function HitButton({
  hit,
  isNameShared,
  onPick,
}: {
  hit: PropertySearchHit;
  /** Only the end of its code tells it from another one. */
  isNameShared: boolean;
  onPick: () => void;
}) {
  // The line below the title grows with what is known: the kind alone, then ` · municipality`,
  // then `/state`, then the end of the code if the name is shared.
  const { label, color } = describeHitKind(hit.source);
  return (
    <button type="button" className={styles.hit} onClick={onPick}>
      <span className={styles.dot} style={{ background: color }} />
      <span className={styles.hitText}>
        <strong>{hit.nome || hit.key}</strong>
        <span>
          {label}
          {hit.municipio && ` · ${hit.municipio}`}
          {hit.uf && `/${hit.uf}`}
          {isNameShared && ` · ${formatCodeEnd(hit.key)}`}
        </span>
      </span>
      <span className={styles.open}>Abrir →</span>
    </button>
  );
}

/**
 * Receives the text as typed, with spaces at its ends, and the filter after any widening.
 */
export type SearchProperties = (text: string, filter: SearchFilter) => Promise<PropertySearchResult>;
/** Opens what was found; answers why it can't be opened. */
export type OpenHit = (hit: PropertySearchHit) => Promise<string | undefined>;

/** What is searched for, and what the last search found. */
export function usePropertySearch(onSearch: SearchProperties, onPick: OpenHit) {
  const { isBusy, run } = useOneAtATime();
  const [text, setText] = useState('');
  const [filter, setFilter] = useState<SearchFilter>('all');
  // Empty until the first search; without hits the sheet shows its help text.
  const [outcome, setOutcome] = useState<SearchOutcome>({});

  async function search() {
    if (!text.trim()) return;
    const { filter: searchedFilter, widened, intent } = widenSearchFilter(text, filter);
    const widening = widened ? describeWidening(intent) : undefined;
    // Shows the filter that is really used. It stays chosen for later searches.
    setFilter(searchedFilter);
    // Keeps the former hits on screen while the new search runs, but drops the former failure.
    setOutcome(({ answer }) => ({ answer, widening }));
    try {
      const result = await onSearch(text, searchedFilter);
      // The searched text is stored with the result, since the field can be edited while the hits
      // are still shown.
      setOutcome({ answer: { searched: text, result }, widening });
    } catch (error) {
      const failure = tellFailure(error, 'A busca não terminou. Tente de novo.');
      // Adds the failure to what is there, so earlier hits and the note on widening remain.
      setOutcome((former) => ({ ...former, failure }));
    }
  }

  async function pick(hit: PropertySearchHit) {
    // Removes the message of an earlier attempt before this one starts.
    setOutcome((former) => ({ ...former, failure: undefined }));
    const failure = await onPick(hit);
    // `undefined` means that the hit was opened, and leaves no failure behind.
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
    // A call during other work is dropped, not queued.
    if (busy.current) return;
    // Set before the first `await`, so a second press in the same moment already finds it.
    busy.current = true;
    setIsBusy(true);
    try {
      await work();
    } finally {
      // Released even when the work throws; otherwise the sheet would refuse each later search.
      // The error still reaches the caller.
      busy.current = false;
      setIsBusy(false);
    }
  }
  return { isBusy, run };
}
