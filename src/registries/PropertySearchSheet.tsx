/*
 * Draws a sheet that looks up a rural property by typed text and lists what was found as buttons.
 * Submitting the form runs `search` of `usePropertySearch`, which may widen the chosen filter,
 * awaits `onSearch` and keeps the answer with the text it was asked for; the notices and the list
 * are drawn from that answer. Searching and opening a hit go through the same `run`, so neither
 * starts while the other is under way. A search that throws and a hit that can't be opened share
 * one failure text, cleared when the next of either begins.
 */
import { useEffect, useRef, useState } from 'react';
import { tellFailure } from '../platform/failureText';
import { useConnectivity } from '../platform/fieldMode';
import { Button } from '../ui/Button';
import { Dialog } from '../ui/Dialog';
import { SearchField } from '../ui/Field';
import { Notice } from '../ui/Notice';
import styles from './PropertySearchSheet.module.css';
import type { PropertySearchHit, PropertySearchResult } from './searchHits';
import { type SearchFilter, widenSearchFilter } from './searchIntent';
import {
  describeHitKind,
  describeSearchResult,
  describeUnread,
  describeWidening,
  searchFilterLabels,
} from './searchLabels';

interface PropertySearchSheetProps {
  /** Closed, the sheet keeps its text and what it found. */
  open: boolean;
  onClose: () => void;
  /**
   * Gets the text as typed, not trimmed, and the filter after widening. A rejection is turned into
   * the failure notice by `search`.
   */
  onSearch: (text: string, filter: SearchFilter) => Promise<PropertySearchResult>;
  /** Opens what was found; answers why it can't be opened. */
  onPick: (hit: PropertySearchHit) => Promise<string | undefined>;
}

/** What is searched for, and what the last search found. */
function usePropertySearch(onSearch: PropertySearchSheetProps['onSearch']) {
  const [text, setText] = useState('');
  const [filter, setFilter] = useState<SearchFilter>('all');
  // The text is kept with its result because `text` goes on changing while somebody types: the
  // message has to speak of what was searched, not of what stands in the field now. Undefined
  // until a first search has succeeded.
  const [answer, setAnswer] = useState<{ searched: string; result: PropertySearchResult }>();
  const [widening, setWidening] = useState('');
  /** Why the last search or hit led to nothing. */
  const [failure, setFailure] = useState<string>();

  async function search() {
    // Blank text returns before anything is cleared, so the former answer and its notices stay as
    // they are.
    if (!text.trim()) return;
    setFailure(undefined);
    const wide = widenSearchFilter(text, filter);
    // The pressed filter button moves along to the wider filter. The new state is only there at
    // the next drawing, which is why `onSearch` below is given `wide.filter` and not `filter`.
    setFilter(wide.filter);
    setWidening(wide.widened ? describeWidening(wide.intent) : '');
    try {
      // The answer is awaited before it is set, so a rejection skips `setAnswer` altogether. Each
      // success makes a new object, and the sheet scrolls again even when the same text is
      // searched twice.
      setAnswer({ searched: text, result: await onSearch(text, wide.filter) });
    } catch (error) {
      // The former answer stays, and must not pass for this one's.
      setFailure(tellFailure(error, 'A busca não terminou. Tente de novo.'));
    }
  }

  return { text, setText, filter, setFilter, answer, widening, failure, setFailure, search };
}

export function PropertySearchSheet({ open, onClose, onSearch, onPick }: PropertySearchSheetProps) {
  const { online, fieldMode } = useConnectivity();
  const { text, setText, filter, setFilter, answer, widening, failure, setFailure, search } =
    usePropertySearch(onSearch);
  const { isBusy, run } = useOneAtATime();
  const form = useRef<HTMLFormElement>(null);
  // What was found is seen without a further touch.
  useEffect(() => {
    // Brings the form to the top, so that the notices and hits below it get the room. If the
    // answer comes while the sheet is closed there is no form to scroll, and opening it later
    // doesn't make up for that.
    if (answer) form.current?.scrollIntoView({ block: 'start' });
  }, [answer]);

  // Has to stay below the hooks, as React needs the same ones at every drawing. The component
  // itself stays mounted, which is how text and answer outlast closing.
  if (!open) return null;
  const message = answer && describeSearchResult(answer.result, answer.searched, online && fieldMode);
  const unread = answer && describeUnread(answer.result);
  return (
    <div data-map-control>
      <Dialog title="Localizar imóvel" place="sheet" closeLabel="Fechar busca" onClose={onClose}>
        <p className={styles.help}>
          Digite o código CAR, ART, código SIGEF, registro, nome da área — ou, para embargo, o nome do
          embargado, município ou nº do TAD/auto de infração. Glebas do Pará (ITERPA): busque por denominação
          ou município.
        </p>
        <Filters chosen={filter} onChoose={setFilter} />
        <form
          ref={form}
          className={styles.form}
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            // The phone's keyboard would cover what is found.
            if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
            void run(search);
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
        {widening && <Notice>{widening}</Notice>}
        {message && (
          <Notice tone={answer.result.status === 'not_found' ? 'neutral' : 'warn'}>{message}</Notice>
        )}
        {unread && <Notice tone="warn">{unread}</Notice>}
        {failure && <Notice tone="warn">{failure}</Notice>}
        <ul className={styles.hits} aria-busy={isBusy}>
          {answer?.result.items.map((hit, index) => (
            <li key={`${hit.source} ${hit.key} ${hit.chunkId} ${hit.featureIndex} ${index}`}>
              <HitButton
                hit={hit}
                isNameShared={answer.result.items.some((other) => other !== hit && hasSameName(other, hit))}
                onPick={() =>
                  void run(async () => {
                    // Cleared first, so that an older reason isn't read as this hit's while it
                    // opens. When `onPick` answers undefined, no notice comes back.
                    setFailure(undefined);
                    setFailure(await onPick(hit));
                  })
                }
              />
            </li>
          ))}
        </ul>
      </Dialog>
    </div>
  );
}

/**
 * Choosing a filter only changes what the next search will use: it starts none, and the hits of
 * the last one stay in the list.
 */
function Filters({ chosen, onChoose }: { chosen: SearchFilter; onChoose: (filter: SearchFilter) => void }) {
  return (
    <div className={styles.filters} role="group" aria-label="Onde buscar">
      {Object.entries(searchFilterLabels).map(([value, label]) => (
        <button
          key={value}
          type="button"
          className={styles.filter}
          aria-pressed={value === chosen}
          onClick={() => onChoose(value as SearchFilter)}
        >
          {label}
        </button>
      ))}
    </div>
  );
}

/** Does one thing at a time, however often a button is pressed. */
function useOneAtATime() {
  // Only for drawing, as the disabled button and the dots; whether work may start is decided by
  // the ref below.
  const [isBusy, setIsBusy] = useState(false);
  /** Known at once, where the state is only after the next drawing. */
  const busy = useRef(false);
  // A call while something runs is dropped, not queued: of two quick presses on a hit, only the
  // first opens it. When the work throws, `finally` still frees the buttons and the rejection goes
  // on to the caller.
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

/**
 * Hits without a name never count as alike, because the button shows their key instead. Two hits
 * that both lack a municipality do count as being in the same one.
 */
const hasSameName = (a: PropertySearchHit, b: PropertySearchHit) =>
  a.source === b.source && a.nome !== undefined && a.nome === b.nome && a.municipio === b.municipio;

/**
 * A missing or empty name gives way to the key. Where the name is shared, the key's last six
 * characters are added: a key ending in `00AB12CD` shows as `código …AB12CD`.
 */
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
          {isNameShared && ` · código …${hit.key.slice(-6)}`}
        </span>
      </span>
      <span className={styles.open}>Abrir →</span>
    </button>
  );
}
