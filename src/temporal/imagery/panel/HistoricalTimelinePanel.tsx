import { type RefObject, useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { ConfirmDialog } from '../../../ui/ConfirmDialog';
import { useBackGesture } from '../../../ui/hooks/useBackGesture';
import { orderReleasesForTimeline } from '../releases/releaseOrder';
import { dateOfRelease, isLandsatRelease, type WaybackRelease } from '../releases/releases';
import { findRelease } from '../timelineState';
import type { ImageryTimeline } from '../useImageryTimeline';
import styles from './HistoricalTimelinePanel.module.css';
import { canAttachPair, describePairToSave, findNewestYear } from './pairTexts';
import { SplitField, TimelineDetails } from './TimelineDetails';
import { DateRow, PlayRow } from './TimelineRows';
import { dayOfPicture, formatResolution } from './timelineTexts';
import { useTimeAxis } from './useTimeAxis';

interface HistoricalTimelinePanelProps {
  timeline: ImageryTimeline;
  /** A review is open, with an observation to which a pair of pictures can be attached. */
  canSaveEvidence: boolean;
  onSaveEvidence: () => void;
  /** The observation has pictures already, which the new pair would replace. */
  replacesEvidence: boolean;
  /** The year under review. */
  reviewedYear?: number;
  onReviewYear: (year: number) => void;
  /** All options are shown, which covers most of the map on a phone. */
  isExpanded: boolean;
  onExpand: (isExpanded: boolean) => void;
}

/** The panel of the old satellite pictures: play them, step through them, compare two. */
export function HistoricalTimelinePanel({
  timeline,
  canSaveEvidence,
  onSaveEvidence,
  replacesEvidence,
  reviewedYear,
  onReviewYear,
  isExpanded,
  onExpand,
}: HistoricalTimelinePanelProps) {
  const { releases, playback, displayed, isOnline, isCatalogBusy, isSavingPair, isBuffering } = timeline;
  const [isAsking, setAsking] = useState(false);
  const saveEvidence = () => (replacesEvidence ? setAsking(true) : onSaveEvidence());
  const ordered = orderReleasesForTimeline(releases);
  const selected = findRelease(timeline, playback.targetReleaseNumber);
  const { axis, setTimeZoom } = useTimeAxis(ordered, selected);

  const isBusy = isCatalogBusy || isSavingPair;
  const unavailableId = useId();
  const closeButton = useRef<HTMLButtonElement>(null);
  useDialogKeys(closeButton, timeline.close);

  const error = timeline.error ?? playback.error;
  const pairButton = (
    <PairButton
      timeline={timeline}
      year={reviewedYear}
      isHeld={isBusy || !isOnline || !canSaveEvidence}
      onSave={saveEvidence}
      onReviewYear={onReviewYear}
    />
  );
  return (
    <div
      role="dialog"
      aria-label="Linha do tempo de imagens históricas"
      aria-busy={isBusy || isBuffering}
      className={styles.panel}
      data-map-control
    >
      <PlayRow
        timeline={timeline}
        ordered={ordered}
        selected={selected}
        unavailableId={unavailableId}
        closeButton={closeButton}
        timeZoom={axis.zoom}
        onTimeZoom={setTimeZoom}
      />
      <DateRow timeline={timeline} ordered={ordered} selected={selected} axis={axis} />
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
      {isExpanded ? (
        <TimelineDetails
          timeline={timeline}
          selected={selected}
          isBusy={isBusy}
          error={error}
          onCompare={() => {
            // The details are folded, since on a phone they cover the map on which the pictures are compared.
            if (!timeline.isComparing) onExpand(false);
            timeline.toggleCompare();
          }}
        >
          {pairButton}
        </TimelineDetails>
      ) : (
        <>
          {canSaveEvidence && pairButton}
          {timeline.isComparing && timeline.hasValidPair && (
            <SplitField timeline={timeline} isHeld={!isOnline || isBusy || isBuffering} isBare />
          )}
        </>
      )}
      {isAsking && (
        <ConfirmDialog
          title="Substituir as imagens desta observação?"
          verb="Substituir"
          onClose={() => setAsking(false)}
          onConfirm={() => {
            setAsking(false);
            onSaveEvidence();
          }}
        >
          <p>As imagens anexadas{reviewedYear ? ` a ${reviewedYear}` : ''} são apagadas deste aparelho.</p>
        </ConfirmDialog>
      )}
    </div>
  );
}

/** The year and the day of the picture on the map, with its resolution. */
function ShownPicture({ release }: { release: WaybackRelease }) {
  const { kind, day } = dayOfPicture(release);
  const texts = { mosaic: 'mosaico anual', taken: day, published: `publicada em ${day}` };
  return (
    <>
      <strong>{dateOfRelease(release).slice(0, 4)}</strong> · {texts[kind]}
      {release.resolutionM !== undefined && (
        <small>
          {isLandsatRelease(release) && 'Landsat · '}
          {formatResolution(release.resolutionM)}
        </small>
      )}
    </>
  );
}

/**
 * Gives the focus to a button when the panel opens, and back to what had it when it closes; Escape and "back" close it.
 */
export function useDialogKeys(button: RefObject<HTMLButtonElement | null>, close: () => void): void {
  useBackGesture(close);
  useEffect(() => {
    const opener = document.activeElement;
    const focus = (element: Element | null) =>
      requestAnimationFrame(() => element instanceof HTMLElement && element.focus({ preventScroll: true }));
    const frame = focus(button.current);
    return () => {
      cancelAnimationFrame(frame);
      focus(opener);
    };
  }, [button]);
  const closeOnEscape = useEffectEvent(({ key }: KeyboardEvent) => {
    // A dialog over the panel closes itself, and the panel stays.
    if (key === 'Escape' && !document.querySelector('dialog[open]')) close();
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => closeOnEscape(event);
    window.addEventListener('keydown', listen);
    return () => window.removeEventListener('keydown', listen);
  }, []);
}

interface PairButtonProps {
  timeline: ImageryTimeline;
  /** The year under review. */
  year: number | undefined;
  isHeld: boolean;
  onSave: () => void;
  onReviewYear: (year: number) => void;
}

/**
 * Attaches the chosen pair to the observation, and tells how far it shows the year under review. A review begins in the
 * current year: as long as no picture shows that, the button leads to the newest one that has a pair.
 */
export function PairButton({ timeline, year, isHeld, onSave, onReviewYear }: PairButtonProps) {
  const shownYear = findNewestYear(timeline, year);
  if (shownYear) {
    return (
      <button type="button" className={styles.save} disabled={isHeld} onClick={() => onReviewYear(shownYear)}>
        <strong>Revisar {shownYear}</strong>
        <small>nenhuma imagem mostra {year} ainda</small>
      </button>
    );
  }
  return (
    <button
      type="button"
      className={styles.save}
      disabled={isHeld || !canAttachPair(timeline, year)}
      onClick={onSave}
    >
      <strong>{timeline.isSavingPair ? 'Salvando par…' : 'Salvar par no levantamento'}</strong>
      <small>{describePairToSave(timeline, year)}</small>
    </button>
  );
}
