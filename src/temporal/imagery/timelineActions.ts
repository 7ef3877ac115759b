import { clampValue } from '../../core/numbers';
import type { LatLon } from '../../core/records';
import { tellFailure } from '../../platform/logs/failureText';
import type { LatestState } from '../../ui/hooks/useLatestState';
import {
  changePlayback,
  closeTimeline,
  noteSeenPlace,
  pausePlayback,
  resetImagery,
  selectRelease,
  setPairSide,
  stepRelease,
  type TimelineState,
  toggleComparison,
  togglePlayback,
} from './timelineState';

/** Reads and changes the state of the timeline. */
export type TimelineStore = Omit<LatestState<TimelineState>, 'value'>;

/** The divider between two compared pictures stays between these, in percent of the map's width. */
export const splitRange = { least: 10, greatest: 90 };

/** What the buttons of the timeline do. Most of it needs the network. */
export interface TimelineActions {
  open: () => void;
  close: () => void;
  /** Back to the picture of today. */
  reset: () => void;
  select: (releaseNumber: number) => void;
  step: (step: 1 | -1) => void;
  togglePlay: () => void;
  setSpeed: (speedMs: number) => void;
  setLoop: (loop: boolean) => void;
  setBefore: (releaseNumber: number) => void;
  setAfter: (releaseNumber: number) => void;
  toggleCompare: () => void;
  setSplit: (percent: number) => void;
  reload: () => void;
  /** Tells the middle of the ground that the timeline leaves free: the pictures of that place are listed. */
  lookAt: (place: LatLon) => void;
  /**
   * Holds the timeline while the pair is saved. An error is shown there, or returned if the timeline was closed
   * meanwhile.
   */
  savePair: (save: () => Promise<void>) => Promise<string | undefined>;
}

export function buildTimelineActions(
  { latest, update }: TimelineStore,
  isOffline: () => boolean,
): TimelineActions {
  const ifOnline = (change: (now: TimelineState) => TimelineState) => {
    if (!isOffline()) update(change);
  };
  return {
    open: () => update((now) => ({ ...now, isOpen: true, seenPlace: undefined })),
    close: () => update(closeTimeline),
    reset: () => update(resetImagery),
    select: (releaseNumber) => ifOnline((now) => selectRelease(now, releaseNumber)),
    step: (step) => ifOnline((now) => stepRelease(now, step)),
    togglePlay() {
      if (latest().playback.playRequested) update(togglePlayback);
      else ifOnline(togglePlayback);
    },
    setSpeed: (speedMs) => update((now) => changePlayback(now, { type: 'SET_SPEED', speedMs })),
    setLoop: (loop) => update((now) => changePlayback(now, { type: 'SET_LOOP', loop })),
    setBefore: (releaseNumber) => ifOnline((now) => setPairSide(now, 'before', releaseNumber)),
    setAfter: (releaseNumber) => ifOnline((now) => setPairSide(now, 'after', releaseNumber)),
    toggleCompare: () => ifOnline(toggleComparison),
    setSplit(percent) {
      const splitPercent = clampValue(percent, splitRange.least, splitRange.greatest);
      update((now) => ({ ...now, splitPercent }));
    },
    reload: () => ifOnline((now) => ({ ...pausePlayback(now), reloadCount: now.reloadCount + 1 })),
    lookAt: (place) => update((now) => noteSeenPlace(now, place)),
    async savePair(save) {
      if (latest().isSavingPair) return undefined;
      const { leaveCount } = latest();
      // A user who closed the timeline meanwhile looks at something else, which must not be replaced.
      const wasLeft = () => latest().leaveCount > leaveCount;
      update((now) => ({ ...pausePlayback(now), isSavingPair: true, error: undefined }));
      try {
        await save();
        if (!wasLeft()) update(leaveWithPair);
        return undefined;
      } catch (error) {
        const message = isOffline()
          ? 'Conecte-se à internet para validar e salvar as imagens históricas.'
          : tellFailure(error, 'Não foi possível salvar o par histórico no levantamento.');
        if (wasLeft()) return message;
        update((now) => ({ ...now, error: message }));
        return undefined;
      } finally {
        update((now) => ({ ...now, isSavingPair: false }));
      }
    },
  };
}

/** The pair is saved: the map goes on with its later picture, without the timeline. */
function leaveWithPair(state: TimelineState): TimelineState {
  const { after } = state;
  return { ...(after === undefined ? state : selectRelease(state, after)), isOpen: false };
}
