import styles from './PairButton.module.css';
import { isValidPair } from './releaseOrder';
import { isLandsatRelease, type WaybackRelease } from './releases';
import { isSeenInPart, showsYear } from './shownYear';
import { findRelease } from './timelineState';
import { shortAcquisition } from './timelineTexts';
import type { ImageryTimeline } from './useImageryTimeline';

interface PairButtonProps {
  timeline: ImageryTimeline;
  /** The year under review. */
  year: number | undefined;
  isBusy: boolean;
  onSave: () => void;
}

/** Attaches the chosen pair to the observation, and tells how far it shows the year under review. */
export function PairButton({ timeline, year, isBusy, onSave }: PairButtonProps) {
  const { hasValidPair, isOnline, isSavingPair } = timeline;
  const [before, after] = [findRelease(timeline, timeline.before), findRelease(timeline, timeline.after)];
  return (
    <button
      type="button"
      className={styles.save}
      disabled={!isOnline || !hasValidPair || isBusy || isOfMosaic(before) || isOfMosaic(after)}
      onClick={onSave}
    >
      <strong>{isSavingPair ? 'Salvando par…' : 'Salvar par no levantamento'}</strong>
      <small>{describePairToSave(timeline, year)}</small>
    </button>
  );
}

const isOfMosaic = (release: WaybackRelease | undefined) =>
  release !== undefined && isLandsatRelease(release);

/** The days of the pair and what it shows of the year, or why it can't be attached yet. */
export function describePairToSave(
  timeline: Pick<ImageryTimeline, 'releases' | 'before' | 'after' | 'scenePlaces'>,
  year: number | undefined,
): string {
  const [before, after] = [findRelease(timeline, timeline.before), findRelease(timeline, timeline.after)];
  if (isOfMosaic(before) || isOfMosaic(after)) return 'mosaico anual não serve de prova';
  const isAwaited = (release: WaybackRelease | undefined) =>
    release && !release.acquisitionDate && !timeline.scenePlaces[release.releaseNumber];
  if (isAwaited(before) || isAwaited(after)) return 'consultando as datas das imagens…';
  const days = `${shortAcquisition(before)} → ${shortAcquisition(after)}`;
  return year ? `${describeSight(year, before, after)}${year}: ${days}` : days;
}

/** Stands before the year when the pair doesn't show it, or not the whole of it. */
function describeSight(year: number, before?: WaybackRelease, after?: WaybackRelease): string {
  const [from, to] = [before?.acquisitionDate, after?.acquisitionDate];
  if (!from || !to) return '';
  if (isValidPair(before, after) && !showsYear(Date.parse(from), Date.parse(to), year)) return 'não mostra ';
  return isSeenInPart(year, [from, to]) ? 'só parte de ' : '';
}
