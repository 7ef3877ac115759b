/*
 * Draws the controls for old satellite pictures and turns each press into a call on `timeline`,
 * which holds the pictures, the playback and the pair to compare. The panel itself keeps only the
 * zoom of the time scale and whether the question about replacing pictures is open. The pictures
 * are sorted once per render and handed to both rows, so that the slider, the axis and texts such
 * as "Imagem 3 de 12" count in the same order. While folded, it offers saving and the split slider
 * as small extras; unfolded, the details take their place. Both ways of saving pass through the
 * same question.
 */
import {
  ChevronLeft,
  ChevronRight,
  LoaderCircle,
  Pause,
  Play,
  Repeat,
  X,
  ZoomIn,
  ZoomOut,
} from 'lucide-react';
import { type RefObject, useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { Button } from '../../ui/Button';
import { Dialog } from '../../ui/Dialog';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import styles from './HistoricalTimelinePanel.module.css';
import { orderReleasesForTimeline, playbackSpeedOptions, releaseIndexOf } from './playback';
import { ReleaseCard } from './ReleaseCard';
import { dateOfRelease, isLandsatRelease, type WaybackRelease } from './releases';
import { isSeenInPart, showsYear } from './shownYear';
import { type TimeAxis, TimeAxisView } from './TimeAxisView';
import { findRelease } from './timelineState';
import { describeAcquisition, formatReleaseDate, formatResolution, shortAcquisition } from './timelineTexts';
import type { ImageryTimeline } from './useImageryTimeline';

interface HistoricalTimelinePanelProps {
  timeline: ImageryTimeline;
  /** A review is open, with an observation to which a pair of pictures can be attached. */
  canSaveEvidence: boolean;
  /**
   * Called at once when nothing would be replaced, otherwise only after the question has been
   * answered with yes.
   */
  onSaveEvidence: () => void;
  /** The observation has pictures already, which the new pair would replace. */
  replacesEvidence?: boolean;
  /** The year under review. */
  reviewedYear?: number;
  /** All options are shown, which covers most of the map on a phone. */
  isExpanded: boolean;
  /**
   * Asks for the wanted state. The caller holds `isExpanded`, so nothing folds or unfolds until it
   * passes the new value back.
   */
  onExpand: (isExpanded: boolean) => void;
}

/**
 * The zoom goes from 0, the whole scale, up to this level in steps of one. The two zoom buttons
 * are disabled at the ends, and nothing else limits the value.
 */
const maxTimeZoom = 6;

/** The panel of the old satellite pictures: play them, step through them, compare two. */
export function HistoricalTimelinePanel({
  timeline,
  canSaveEvidence,
  onSaveEvidence,
  replacesEvidence = false,
  reviewedYear,
  isExpanded,
  onExpand,
}: HistoricalTimelinePanelProps) {
  const { releases, playback, displayed, isOnline, isCatalogBusy, isSavingPair, isBuffering } = timeline;
  const [isAsking, setAsking] = useState(false);
  // Both save buttons call this and not `onSaveEvidence`, so that neither can replace attached
  // pictures without asking.
  const saveEvidence = () => (replacesEvidence ? setAsking(true) : onSaveEvidence());
  // Kept here because one row changes it and the other draws the axis with it.
  const [timeZoom, setTimeZoom] = useState(0);
  const ordered = orderReleasesForTimeline(releases);
  // This is the picture asked for, which can differ from `displayed` while the new one is still
  // loading. The slider follows this one, the line under the axis names the displayed one.
  const selected = findRelease(timeline, playback.targetReleaseNumber);
  const selectedIndex = releaseIndexOf(ordered, selected?.releaseNumber);
  // Only the first ten characters are kept, as in 2021-06-15, because a date without a time is
  // read as midnight UTC. The places on the axis therefore don't depend on the time zone of the
  // device.
  const times = ordered.map((release) => Date.parse(dateOfRelease(release).slice(0, 10)));
  // Other pictures, as of another place, are first seen on the whole scale of time.
  const axisKey = [times.length, times[0], times.at(-1)].join();
  // The key of the pictures to which the present zoom belongs. It consists of their count and the
  // first and last time, so a change to a date in between keeps the zoom.
  const [axisOf, setAxisOf] = useState(axisKey);
  // State is set during rendering so that React starts again before the rows are drawn with the
  // old zoom. The condition must become false on the next pass or this would never end; comparing
  // joined text ensures it even if a time is NaN, which as a number never equals itself.
  if (axisOf !== axisKey) {
    setAxisOf(axisKey);
    setTimeZoom(0);
  }
  const axis: TimeAxis = { times, selectedIndex, zoom: timeZoom };

  // A picture that is loading doesn't count as busy here, so another can be chosen meanwhile. What
  // must also wait for loading, such as comparing, tests `isBuffering` itself.
  const isBusy = isCatalogBusy || isSavingPair;
  // Ties the play button to the offline warning, so that a screen reader can tell why the button
  // is disabled.
  const unavailableId = useId();
  const closeButton = useRef<HTMLButtonElement>(null);
  useDialogKeys(closeButton, timeline.close);

  // One message at a time, that of the timeline before that of the playback. The details get the
  // same value and leave out their own reload button while it is set, since the alert already has
  // one.
  const error = timeline.error ?? playback.error;
  return (
    <div
      role="dialog"
      aria-label="Linha do tempo de imagens históricas"
      aria-busy={isBusy || isBuffering}
      className={styles.panel}
      data-map-control
    >
      <PlayRow
        {...{ timeline, ordered, selected, timeZoom, unavailableId, closeButton }}
        onTimeZoom={setTimeZoom}
      />
      <DateRow {...{ timeline, ordered, selected, axis }} />
      <div className={styles.shown}>
        <p>{displayed ? <ShownPicture release={displayed} /> : <strong>Satélite atual</strong>}</p>
        <button
          type="button"
          title="Opções e comparação"
          aria-expanded={isExpanded}
          onClick={() => onExpand(!isExpanded)}
        >
          {isExpanded ? 'Recolher' : 'Detalhes e comparação'}
        </button>
      </div>
      {!isOnline && (
        <p id={unavailableId} role="status" className={styles.warning}>
          A reprodução temporal requer conexão com a internet.
        </p>
      )}
      {error && (
        <div role="alert" className={styles.error}>
          <p>{error}</p>
          <button type="button" disabled={!isOnline} onClick={timeline.reload}>
            Recarregar
          </button>
        </div>
      )}
      {!isExpanded && canSaveEvidence && (
        <PairButton timeline={timeline} year={reviewedYear} isBusy={isBusy} onSave={saveEvidence} />
      )}
      {isAsking && (
        <ReplaceDialog
          year={reviewedYear}
          onClose={() => setAsking(false)}
          onReplace={() => {
            // The save goes straight to `onSaveEvidence`: calling `saveEvidence` here would only
            // open the question again.
            setAsking(false);
            onSaveEvidence();
          }}
        />
      )}
      {!isExpanded && timeline.isComparing && timeline.hasValidPair && (
        <SplitField timeline={timeline} isHeld={!isOnline || isBusy || isBuffering} isBare />
      )}
      {isExpanded && (
        <Details
          {...{ timeline, selected, isBusy, error, canSaveEvidence }}
          onSaveEvidence={saveEvidence}
          onCompare={() => {
            // The details are folded, since on a phone they cover the map on which the pictures are compared.
            if (!timeline.isComparing) onExpand(false);
            // In this handler `isComparing` is still the value from before the switch, so the
            // details fold when a comparison begins and stay open when it ends.
            timeline.toggleCompare();
          }}
        />
      )}
    </div>
  );
}

/**
 * What both rows need. `selected` is looked up by release number, and its index is only meaningful
 * within `ordered`.
 */
interface ShownList {
  timeline: ImageryTimeline;
  /** The pictures, oldest first. */
  ordered: readonly WaybackRelease[];
  /**
   * The picture asked for, perhaps not yet on the map; undefined when none is chosen or it isn't
   * found.
   */
  selected: WaybackRelease | undefined;
}

interface PlayRowProps extends ShownList {
  timeZoom: number;
  /**
   * Gets the new level itself, not the difference from the old one.
   */
  onTimeZoom: (zoom: number) => void;
  /** The element that says why nothing can be played. */
  unavailableId: string;
  closeButton: RefObject<HTMLButtonElement | null>;
}

/** The buttons that play the pictures and change the scale of time. */
function PlayRow({
  timeline,
  ordered,
  selected,
  timeZoom,
  onTimeZoom,
  unavailableId,
  closeButton,
}: PlayRowProps) {
  const { isOnline, isCatalogBusy, isSavingPair, isBuffering } = timeline;
  const { playRequested } = timeline.playback;
  // One picture is no sequence, so at least two are needed. Saving a pair also blocks playback,
  // while loading doesn't.
  const canPlay = isOnline && ordered.length > 1 && !isSavingPair;
  // Pause is tested before the spinner: a sequence that waits for its next picture must still
  // look, and be, stoppable. With `playRequested` and `isBuffering` both true the icon is Pause;
  // the spinner appears only when nothing is playing.
  const PlayIcon = playRequested ? Pause : isCatalogBusy || isBuffering ? LoaderCircle : Play;
  return (
    <div className={styles.controls}>
      <button
        type="button"
        className={styles.play}
        aria-label={playRequested ? 'Pausar sequência temporal' : 'Reproduzir sequência temporal'}
        title={playRequested ? 'Pausar' : 'Animar a linha do tempo'}
        aria-pressed={playRequested}
        aria-describedby={isOnline ? undefined : unavailableId}
        disabled={!canPlay}
        onClick={timeline.togglePlay}
      >
        <PlayIcon aria-hidden="true" className={PlayIcon === LoaderCircle ? styles.spinning : undefined} />
      </button>
      <button
        type="button"
        aria-label="Afastar a escala de tempo"
        disabled={timeZoom === 0}
        onClick={() => onTimeZoom(timeZoom - 1)}
      >
        <ZoomOut size={18} aria-hidden="true" />
      </button>
      <button
        type="button"
        aria-label="Aproximar a escala de tempo"
        disabled={ordered.length < 2 || timeZoom === maxTimeZoom}
        onClick={() => onTimeZoom(timeZoom + 1)}
      >
        <ZoomIn size={18} aria-hidden="true" />
      </button>
      <span className={styles.status} aria-live="polite">
        {describeProgress(timeline, ordered, selected)}
      </span>
      <button
        ref={closeButton}
        type="button"
        aria-label="Fechar imagens históricas"
        title="Fechar linha do tempo (a imagem histórica continua no mapa)"
        onClick={timeline.close}
      >
        <X aria-hidden="true" />
      </button>
    </div>
  );
}

/** The scale of time, with a slider and a button on either side that choose a picture. */
function DateRow({ timeline, ordered, selected, axis }: ShownList & { axis: TimeAxis }) {
  const { isOnline, isSavingPair } = timeline;
  const { loop } = timeline.playback;
  const { selectedIndex } = axis;
  // Unlike playing, choosing needs only one picture.
  const canNavigate = isOnline && ordered.length > 0 && !isSavingPair;
  // An index below zero, meaning nothing is selected, also counts as the start. With `loop` off
  // there is then no step back, but a step forward remains possible.
  const isAtStart = selectedIndex <= 0;
  // With five pictures this is index 4. `loop` keeps both step buttons usable at the ends, where
  // `step` is then called as usual.
  const isAtEnd = selectedIndex === ordered.length - 1;
  return (
    <div className={styles.dates}>
      <button
        type="button"
        aria-label="Imagem histórica anterior"
        disabled={!canNavigate || (isAtStart && !loop)}
        onClick={() => timeline.step(-1)}
      >
        <ChevronLeft aria-hidden="true" />
      </button>
      <div className={styles.axis}>
        <TimeAxisView {...axis} />
        <input
          type="range"
          aria-label="Data da imagem histórica"
          aria-valuetext={describeSelected(selected, selectedIndex, ordered.length)}
          min={0}
          max={Math.max(0, ordered.length - 1)}
          step={1}
          value={Math.max(0, selectedIndex)}
          disabled={!canNavigate || !selected}
          onChange={({ target }) => {
            // The slider deals in positions and the timeline in release numbers, so the position
            // is translated through the same sorted list that set `max`. The slider's value
            // arrives as text, and a position without a picture is ignored.
            const release = ordered[Number(target.value)];
            if (release) timeline.select(release.releaseNumber);
          }}
        />
      </div>
      <button
        type="button"
        aria-label="Próxima imagem histórica"
        disabled={!canNavigate || (isAtEnd && !loop)}
        onClick={() => timeline.step(1)}
      >
        <ChevronRight aria-hidden="true" />
      </button>
    </div>
  );
}

/**
 * Gives the focus to a button when the panel opens, and back to what had it when it closes; Escape and "back" close it.
 */
function useDialogKeys(button: RefObject<HTMLButtonElement | null>, close: () => void): void {
  useBackGesture(close);
  // Depends on the ref object, which stays the same between renders, so focus moves only on
  // opening and closing and isn't pulled back to the button during use.
  useEffect(() => {
    // Must be read before the focus moves, otherwise the button itself would be remembered as the
    // element to return to.
    const opener = document.activeElement;
    // Waits for the next frame, and doesn't scroll the page to the element. The type test skips
    // null and elements that aren't HTML.
    const focus = (element: Element | null) =>
      requestAnimationFrame(() => element instanceof HTMLElement && element.focus({ preventScroll: true }));
    const frame = focus(button.current);
    // A panel closed before its first frame drops the pending focus, so that only the return to
    // the former element is left.
    return () => {
      cancelAnimationFrame(frame);
      focus(opener);
    };
  }, [button]);
  // An effect event sees the `close` of the latest render, so the listener below can be added once
  // and needn't be replaced whenever the caller passes a new function.
  const closeOnEscape = useEffectEvent(({ key }: KeyboardEvent) => {
    if (key === 'Escape') close();
  });
  // Listens on the window, because the focus may be on the map or elsewhere outside the panel when
  // Escape is pressed.
  useEffect(() => {
    const listen = (event: KeyboardEvent) => closeOnEscape(event);
    window.addEventListener('keydown', listen);
    return () => window.removeEventListener('keydown', listen);
  }, []);
}

/** The year and the day of the picture on the map, with its resolution. */
function ShownPicture({ release }: { release: WaybackRelease }) {
  // The year is cut from the front of the date, 2021 from 2021-06-15. The word Landsat depends on
  // the resolution being known, because both stand in the same small text.
  return (
    <>
      <strong>{dateOfRelease(release).slice(0, 4)}</strong> · {describeDay(release)}
      {release.resolutionM !== undefined && (
        <small>
          {isLandsatRelease(release) && 'Landsat · '}
          {formatResolution(release.resolutionM)}
        </small>
      )}
    </>
  );
}

interface ReplaceDialogProps {
  year: number | undefined;
  onClose: () => void;
  onReplace: () => void;
}

/**
 * Cancelling and closing run the same callback and change nothing; only the red button leads to
 * the replacement.
 */
function ReplaceDialog({ year, onClose, onReplace }: ReplaceDialogProps) {
  return (
    <Dialog
      title="Substituir as imagens desta observação?"
      onClose={onClose}
      actions={
        <>
          <Button onClick={onClose}>Cancelar</Button>
          <Button variant="danger" onClick={onReplace}>
            Substituir
          </Button>
        </>
      }
    >
      <p>As imagens anexadas{year ? ` a ${year}` : ''} são apagadas deste aparelho.</p>
    </Dialog>
  );
}

/**
 * `year` is the year under review and may be missing, in which case the button names just the two
 * dates. `isBusy` covers the catalogue and saving, not the loading of a picture.
 */
interface PairButtonProps {
  timeline: ImageryTimeline;
  year: number | undefined;
  isBusy: boolean;
  onSave: () => void;
}

/** Attaches the chosen pair to the observation, and tells how far it shows the year under review. */
function PairButton({ timeline, year, isBusy, onSave }: PairButtonProps) {
  const { hasValidPair, isOnline, isSavingPair } = timeline;
  const before = findRelease(timeline, timeline.before);
  const after = findRelease(timeline, timeline.after);
  const pair = [before, after];
  const { acquisitionDate: firstDay = '' } = before ?? {};
  const { acquisitionDate: lastDay = '' } = after ?? {};
  // Asked only of a valid pair, since the two days are parsed to milliseconds here and a
  // comparison with an unknown day would mean nothing.
  const isBesideYear =
    hasValidPair && year !== undefined && !showsYear(Date.parse(firstDay), Date.parse(lastDay), year);
  // Both days must be known. If the pair is also found to miss the year altogether, that text
  // wins: "não mostra 2020" is tested before "só parte de 2020".
  const isInPart = firstDay && lastDay && year !== undefined && isSeenInPart(year, firstDay, lastDay);
  // A picture counts as undated only while it has neither a day nor an entry in `scenePlaces`.
  // Once an entry exists the wait is over, and the text goes on to the dates even if no day was
  // found.
  const isUndated = pair.some(
    (release) => release && !release.acquisitionDate && !timeline.scenePlaces[release.releaseNumber],
  );
  // One yearly mosaic on either side is enough to disable this button. Its note comes before the
  // one about dates being looked up, as a date wouldn't enable the button.
  const isOfMosaic = pair.some((release) => release && isLandsatRelease(release));
  return (
    <button
      type="button"
      className={styles.save}
      disabled={!isOnline || !hasValidPair || isBusy || isOfMosaic}
      onClick={onSave}
    >
      <strong>{isSavingPair ? 'Salvando par…' : 'Salvar par no levantamento'}</strong>
      {isOfMosaic ? (
        <small>mosaico anual não serve de prova</small>
      ) : isUndated ? (
        <small>consultando as datas das imagens…</small>
      ) : (
        <small>
          {year && `${isBesideYear ? 'não mostra ' : isInPart ? 'só parte de ' : ''}${year}: `}
          {shortAcquisition(before)} → {shortAcquisition(after)}
        </small>
      )}
    </button>
  );
}

/** The date of a picture, as it stands beside its year. */
function describeDay(release: WaybackRelease): string {
  // A mosaic is made for a year, so no single day is given. For other pictures the publication day
  // stands in for a missing capture day, and the text says so.
  if (isLandsatRelease(release)) return 'mosaico anual';
  const { acquisitionDate, releaseDate } = release;
  return acquisitionDate
    ? formatReleaseDate(acquisitionDate)
    : `publicada em ${formatReleaseDate(releaseDate)}`;
}

/**
 * Read out as the value of the slider, which would otherwise be a bare number. Positions count
 * from zero and the text from one: index 3 of 12 pictures gives "Imagem 4 de 12".
 */
function describeSelected(release: WaybackRelease | undefined, index: number, count: number): string {
  if (!release) return 'Nenhuma imagem histórica selecionada';
  const { acquisitionDate, releaseDate } = release;
  const place = `Imagem ${index + 1} de ${count}`;
  if (isLandsatRelease(release)) return `${place}, ${describeAcquisition(release)}`;
  return acquisitionDate
    ? `${place}, adquirida em ${formatReleaseDate(acquisitionDate)}`
    : `${place}, publicada em ${formatReleaseDate(releaseDate)}; aquisição não informada`;
}

/**
 * The first state that applies is told: the catalogue, then loading, then playing, then the
 * position at rest. A sequence waiting for a picture therefore names that picture instead of
 * "Reproduzindo".
 */
function describeProgress(
  { isCatalogBusy, isBuffering, playback, displayed }: ImageryTimeline,
  ordered: readonly WaybackRelease[],
  selected: WaybackRelease | undefined,
): string {
  if (isCatalogBusy) return 'Consultando acervo…';
  if (isBuffering) {
    if (!selected) return 'Preparando imagem selecionada';
    // While loading, the text names the picture asked for, because the displayed one is still the
    // former.
    const { acquisitionDate, releaseDate } = selected;
    if (isLandsatRelease(selected)) return `Preparando ${dateOfRelease(selected).slice(0, 4)}`;
    return `Preparando ${
      acquisitionDate
        ? formatReleaseDate(acquisitionDate)
        : `imagem publicada em ${formatReleaseDate(releaseDate)}`
    }`;
  }
  if (playback.playRequested) return 'Reproduzindo';
  // At rest the position is that of the picture on the map. If it isn't in the present list, the
  // text asks for a date instead of giving a wrong number.
  const index = releaseIndexOf(ordered, displayed?.releaseNumber);
  return displayed && index >= 0 ? `Imagem ${index + 1} de ${ordered.length}` : 'Selecione uma data';
}

/**
 * `error` is the message already chosen by the panel, and `onSaveEvidence` is the version that may
 * ask first.
 */
interface DetailsProps
  extends Pick<HistoricalTimelinePanelProps, 'timeline' | 'canSaveEvidence' | 'onSaveEvidence'> {
  selected: WaybackRelease | undefined;
  isBusy: boolean;
  error: string | undefined;
  onCompare: () => void;
}

function Details({
  timeline,
  selected,
  isBusy,
  error,
  canSaveEvidence,
  onSaveEvidence,
  onCompare,
}: DetailsProps) {
  const { releases, playback, isOnline, before, after, hasValidPair, isSavingPair } = timeline;
  // A comparison can be switched on while its pair has become invalid. The button then looks
  // released and the slider is held, as there is nothing to divide.
  const isShown = timeline.isComparing && hasValidPair;
  // Stricter than `isHeld` below: comparing also waits for loading to end, while choosing pictures
  // and sides goes on during it.
  const canCompare = isOnline && hasValidPair && !isBusy && !timeline.isBuffering;
  const isHeld = isBusy || !isOnline;
  // Either button sets its own side without touching the other, so the same picture can end up on
  // both; `describePair` then asks for a pair.
  const sides = [
    { side: 'anterior', number: before, set: timeline.setBefore },
    { side: 'posterior', number: after, set: timeline.setAfter },
  ];
  const pair = describePair(timeline);
  const { speedMs, loop } = playback;
  return (
    <div className={styles.details}>
      <div className={styles.options}>
        <label>
          <span>Velocidade</span>
          <select
            aria-label="Velocidade da sequência temporal"
            value={speedMs}
            disabled={isBusy}
            onChange={({ target }) => timeline.setSpeed(Number(target.value))}
          >
            {playbackSpeedOptions.map((option) => (
              <option key={option.speedMs} value={option.speedMs}>
                {option.label}
              </option>
            ))}
          </select>
        </label>
        <button
          type="button"
          aria-label="Repetir sequência temporal"
          aria-pressed={loop}
          onClick={() => timeline.setLoop(!loop)}
        >
          <Repeat size={18} aria-hidden="true" /> Repetir
        </button>
      </div>
      <p>
        Aquisição é a data da captura; publicação é a entrada da imagem no catálogo. São datas diferentes.
      </p>
      <p>É preciso internet para navegar entre as datas.</p>
      <section aria-label="Releases disponíveis">
        <h3>Releases disponíveis</h3>
        {releases.length > 0 ? (
          <ul className={styles.releases}>
            {releases.map((release) => (
              <ReleaseCard
                key={release.itemId}
                release={release}
                isAsked={timeline.scenePlaces[release.releaseNumber] !== undefined}
                isSelected={release.releaseNumber === playback.targetReleaseNumber}
                isBefore={release.releaseNumber === before}
                isAfter={release.releaseNumber === after}
                isDisabled={isHeld}
                onSelect={timeline.select}
              />
            ))}
          </ul>
        ) : (
          <div className={styles.empty}>
            <p>Nenhuma imagem histórica encontrada para esta área.</p>
            {!isBusy && !error && isOnline && <Button onClick={timeline.reload}>Recarregar</Button>}
          </div>
        )}
      </section>
      <section aria-label="Detalhes da imagem selecionada">
        <h3>Detalhes da imagem selecionada</h3>
        {selected ? (
          <>
            <p>
              <span>Aquisição</span> <strong>{describeAcquisition(selected)}</strong>
            </p>
            {!isLandsatRelease(selected) && <p>Publicação: {formatReleaseDate(selected.releaseDate)}</p>}
            <div className={styles.sides}>
              {sides.map(({ side, number, set }) => (
                <button
                  key={side}
                  type="button"
                  aria-pressed={number === selected.releaseNumber}
                  disabled={isHeld}
                  onClick={() => set(selected.releaseNumber)}
                >
                  Usar como {side}
                </button>
              ))}
            </div>
            <dl className={styles.facts}>
              <div>
                <dt>Provedor</dt>
                <dd>{selected.provider ?? 'Não informado'}</dd>
              </div>
              <div>
                <dt>Sensor / fonte</dt>
                <dd>{selected.source ?? 'Não informado'}</dd>
              </div>
              <div>
                <dt>Resolução</dt>
                <dd>
                  {selected.resolutionM === undefined
                    ? 'Não informada'
                    : formatResolution(selected.resolutionM)}
                </dd>
              </div>
            </dl>
          </>
        ) : (
          <p>Selecione uma data para consultar os detalhes da imagem.</p>
        )}
      </section>
      <footer>
        <div className={styles.compare}>
          <button type="button" aria-pressed={isShown} disabled={!canCompare} onClick={onCompare}>
            Comparar antes/depois
          </button>
          <span className={pair.isWrong ? styles.warning : undefined}>{pair.text}</span>
        </div>
        <SplitField timeline={timeline} isHeld={!isShown || !canCompare} />
        <Button
          block
          variant="primary"
          disabled={!isOnline || !hasValidPair || !canSaveEvidence || isBusy}
          onClick={onSaveEvidence}
        >
          {isSavingPair ? 'Salvando par…' : 'Salvar par no levantamento'}
        </Button>
      </footer>
    </div>
  );
}

/**
 * The caller decides when the slider is held. The folded panel draws it only during a comparison,
 * while the details keep it in place and disable it.
 */
interface SplitFieldProps {
  timeline: ImageryTimeline;
  isHeld: boolean;
  /** Only the slider, without the text above it. */
  isBare?: boolean;
}

/** The slider that sets how much of the map shows the earlier picture. */
function SplitField({ timeline, isHeld, isBare }: SplitFieldProps) {
  // The range from 10 to 90 leaves at least a tenth of the width to each side, so neither picture
  // disappears and the divider stays off the edges.
  const { splitPercent } = timeline;
  return (
    <label className={styles.split}>
      {!isBare && (
        <>
          <span>Divisão da comparação</span>
          <strong>{splitPercent}%</strong>
        </>
      )}
      <input
        type="range"
        aria-label="Divisão da comparação"
        min={10}
        max={90}
        step={1}
        value={splitPercent}
        disabled={isHeld}
        onChange={({ target }) => timeline.setSplit(Number(target.value))}
      />
    </label>
  );
}

/**
 * Explains the state of the pair beside the compare button. An incomplete pair, or one picture on
 * both sides, is only unfinished and gets a plain hint; `isWrong` is set when two different
 * pictures don't form a valid pair.
 */
function describePair(timeline: ImageryTimeline): { text: string; isWrong?: boolean } {
  const { before, after, hasValidPair } = timeline;
  if (before === undefined || after === undefined || before === after) {
    return { text: 'Defina um par de imagens' };
  }
  if (hasValidPair) {
    const dateOf = (number: number) => shortAcquisition(findRelease(timeline, number));
    return { text: `Anterior ${dateOf(before)} · Posterior ${dateOf(after)}` };
  }
  // Reached only with an invalid pair of two different pictures. If both have a capture day the
  // order must be at fault, as with 2021 before 2019; otherwise a day is missing, and a
  // publication date doesn't replace it.
  const areDated = [before, after].every((number) => findRelease(timeline, number)?.acquisitionDate);
  return {
    text: areDated
      ? 'A imagem anterior precisa ser mais antiga'
      : 'O par precisa de datas reais de aquisição',
    isWrong: true,
  };
}
