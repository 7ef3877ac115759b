/*
 * Draws the two rows of controls for a timeline of historical pictures: playback, scale and status
 * in one, stepping and choosing a date in the other. Neither row keeps state of its own: a press
 * goes to a function of the timeline or to onTimeZoom, and the result comes back through the
 * props. The pictures have to come oldest first, because the slider, the ticks and selectedIndex
 * all count positions in that order. The slider gives each picture an equal step, while the ticks
 * stand by date within the window that findTimeWindow computes.
 */
import { ChevronLeft, ChevronRight, LoaderCircle, Pause, Play, X, ZoomIn, ZoomOut } from 'lucide-react';
import type { RefObject } from 'react';
import { clampValue } from '../../../core/numbers';
import type { WaybackRelease } from '../releases/releases';
import type { ImageryTimeline } from '../useImageryTimeline';
import styles from './TimelineRows.module.css';
import { describeProgress, describeSelected } from './timelineTexts';
import { findTimeWindow, type TimeAxis } from './useTimeAxis';

/**
 * Each level halves the window, so level 6 shows 1/64 of the whole span: about 68 days out of 12
 * years. Only the zoom buttons keep this limit; findTimeWindow doesn't clamp the level.
 */
const maxTimeZoom = 6;

interface ShownList {
  timeline: ImageryTimeline;
  /** The pictures, oldest first. */
  ordered: readonly WaybackRelease[];
  selected: WaybackRelease | undefined;
}

interface PlayRowProps extends ShownList {
  timeZoom: number;
  onTimeZoom: (zoom: number) => void;
  /** The element that says why nothing can be played. */
  unavailableId: string;
  closeButton: RefObject<HTMLButtonElement | null>;
}

/** The buttons that play the pictures and change the scale of time. */
export function PlayRow({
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
  // A sequence needs at least two pictures, and it can't be started or paused while a pair is
  // being saved.
  const canPlay = isOnline && ordered.length > 1 && !isSavingPair;
  // A requested playback shows Pause even while pictures load, so the icon agrees with the
  // button's label. The spinner is left for loading without playback.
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
export function DateRow({ timeline, ordered, selected, axis }: ShownList & { axis: TimeAxis }) {
  const { isOnline, isSavingPair } = timeline;
  const { loop } = timeline.playback;
  const { selectedIndex } = axis;
  // One picture is enough here, unlike for playing. The slider also needs a selected picture, or
  // its thumb would rest on the first one as if that were chosen.
  const canNavigate = isOnline && ordered.length > 0 && !isSavingPair;
  // With nothing selected the index is -1, which counts as the start too: there is no step back,
  // but the next button stays usable. When playback loops, neither end disables its button.
  const isAtStart = selectedIndex <= 0;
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
            // The slider's value is a position in the list as text, not a date. The lookup turns
            // it into a release number, and a position outside the list selects nothing.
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
 * The times are parsed from plain days, which count as midnight UTC. In local time west of
 * Greenwich, 1 January would fall into the year before.
 */
const yearOf = (time: number) => new Date(time).getUTCFullYear();

/** The selected year's label keeps this distance from both ends, in percent of the axis. */
const labelMarginPercent = 6;
/** Ticks this little beyond an end still touch the axis. */
const overhangPercent = 1;

/** A time axis with one tick for each picture. */
export function TimeAxisView(axis: TimeAxis) {
  const { times, selectedIndex } = axis;
  const { start, end } = findTimeWindow(axis);
  // The window is never empty, because findTimeWindow takes a span of at least 1 ms, so this
  // doesn't divide by zero. In a window from 0 to 40, time 10 stands at 25%.
  const placeOf = (time: number) => ((time - start) / (end - start)) * 100;
  const selected = times[selectedIndex];
  // Without pictures the window starts at time 0, and both ends would be labelled 1970.
  if (times.length === 0) return <div className={styles.ticks} />;
  return (
    <div className={styles.ticks} aria-hidden="true">
      {selected !== undefined && (
        <output
          style={{
            left: `${clampValue(placeOf(selected), labelMarginPercent, 100 - labelMarginPercent)}%`,
          }}
        >
          {yearOf(selected)}
        </output>
      )}
      {times.map((time, index) => {
        const place = placeOf(time);
        // Ticks are skipped here instead of being filtered out beforehand, so that index still
        // matches selectedIndex. In a window from 0 to 40, time 80 would stand at 200% and is left
        // out.
        if (place < -overhangPercent || place > 100 + overhangPercent) return null;
        return (
          <i
            key={index}
            className={index === selectedIndex ? styles.current : undefined}
            style={{ left: `${place}%` }}
          />
        );
      })}
      <span>{yearOf(start)}</span>
      <span>{yearOf(end)}</span>
    </div>
  );
}
