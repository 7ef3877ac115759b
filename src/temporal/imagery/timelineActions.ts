import type { LatLon } from '../../core/records';
import { tellFailure } from '../../platform/failureText';
import { defaultSatelliteSource } from '../../platform/satelliteSource';
import type { LatestState } from '../../ui/hooks/useLatestState';
import { releaseTileSource, type WaybackRelease } from './releases';
import {
  act,
  closeTimeline,
  lookAt,
  pausePlayback,
  resetImagery,
  selectRelease,
  setPairSide,
  showDisplayed,
  showFailure,
  stepRelease,
  type TimelineState,
  toggleComparison,
  togglePlayback,
} from './timelineState';

/** Reads and changes the state of the timeline. */
export type TimelineStore = Omit<LatestState<TimelineState>, 'value'>;

/** The divider between two compared pictures stays between these, in percent of the map's width. */
export const splitRange = { least: 10, greatest: 90 };

/** What the buttons of the timeline and the reports of the map do. Most of it needs the network. */
export function buildTimelineActions({ latest, update }: TimelineStore, isOffline: () => boolean) {
  /** The timeline was closed since the saving of a pair began. */
  let wasLeft = false;
  const ifOnline = (change: (now: TimelineState) => TimelineState) => {
    if (!isOffline()) update(change);
  };
  /** Runs with the release that has these tiles, or without one for the picture of today. */
  const ifKnown = (sourceId: string, run: (release: WaybackRelease | undefined) => void) => {
    const { releases, displayed } = latest();
    const release = [...releases, ...(displayed ? [displayed] : [])].find(
      (candidate) => releaseTileSource(candidate).id === sourceId,
    );
    if (release || sourceId === defaultSatelliteSource.id) run(release);
  };
  return {
    latest,
    handleDisplayed: (sourceId: string, generation: number) =>
      ifKnown(sourceId, (release) => update((now) => showDisplayed(now, release, generation))),
    handleTargetError: (sourceId: string, generation: number, message: string) =>
      ifKnown(sourceId, (release) => update((now) => showFailure(now, release, generation, message))),
    open: () => update((now) => ({ ...now, isOpen: true, seenPlace: undefined })),
    close() {
      wasLeft = true;
      update(closeTimeline);
    },
    reset() {
      wasLeft = true;
      update(resetImagery);
    },
    select: (releaseNumber: number) => ifOnline((now) => selectRelease(now, releaseNumber)),
    step: (step: 1 | -1) => ifOnline((now) => stepRelease(now, step)),
    togglePlay: () => {
      if (latest().playback.playRequested) update(togglePlayback);
      else ifOnline(togglePlayback);
    },
    setSpeed: (speedMs: number) => update((now) => act(now, { type: 'SET_SPEED', speedMs })),
    setLoop: (loop: boolean) => update((now) => act(now, { type: 'SET_LOOP', loop })),
    setBefore: (releaseNumber: number) => ifOnline((now) => setPairSide(now, 'before', releaseNumber)),
    setAfter: (releaseNumber: number) => ifOnline((now) => setPairSide(now, 'after', releaseNumber)),
    toggleCompare: () => ifOnline(toggleComparison),
    setSplit: (percent: number) => {
      const { least, greatest } = splitRange;
      update((now) => ({ ...now, splitPercent: Math.min(greatest, Math.max(least, percent)) }));
    },
    reload: () => ifOnline((now) => ({ ...pausePlayback(now), reloadCount: now.reloadCount + 1 })),
    lookAt: (place: LatLon) => update((now) => lookAt(now, place)),
    async savePair(save: () => Promise<void>) {
      if (latest().isSavingPair) return undefined;
      wasLeft = false;
      update((now) => ({ ...pausePlayback(now), isSavingPair: true, error: undefined }));
      try {
        await save();
        // A user who closed the timeline meanwhile looks at something else, which must not be replaced.
        if (wasLeft) return undefined;
        update((now) => {
          const { after } = now;
          return { ...(after === undefined ? now : selectRelease(now, after)), isOpen: false };
        });
      } catch (error) {
        const message = isOffline()
          ? 'Conecte-se à internet para validar e salvar as imagens históricas.'
          : tellFailure(error, 'Não foi possível salvar o par histórico no levantamento.');
        if (wasLeft) return message;
        update((now) => ({ ...now, error: message }));
      } finally {
        update((now) => ({ ...now, isSavingPair: false }));
      }
      return undefined;
    },
  };
}
