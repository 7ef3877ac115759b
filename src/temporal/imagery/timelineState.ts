import { arePlacesNear } from '../../core/geometry/greatCircle';
import type { LatLon } from '../../core/records';
import { defaultSatelliteSource } from '../../platform/tiles/satelliteSource';
import { initialPlaybackState, type PlaybackAction, type PlaybackState, playbackReducer } from './playback';
import {
  isValidPair,
  orderReleasesForTimeline,
  playStartReleaseNumber,
  stepReleaseNumber,
} from './releases/releaseOrder';
import type { WaybackRelease } from './releases/releases';
import { releaseTileSource } from './releases/releaseTiles';

/** How far the comparison of the chosen pair is. */
type PairComparison =
  | { phase: 'off' }
  /** The later picture isn't painted yet: both are shown as soon as it is. */
  | { phase: 'waiting'; releaseNumber: number }
  /** `paintedFor` names the pair and the view for which the earlier picture is painted, too. */
  | { phase: 'on'; paintedFor?: string };

/** The old pictures of one place, which of them is on the map, and which two are compared. */
export interface TimelineState {
  isOpen: boolean;
  /** The middle of the ground that the open timeline leaves free, which isn't the middle of the map. */
  seenPlace?: LatLon;
  /** Newest first. */
  releases: readonly WaybackRelease[];
  /** The place for which each release's scene was read, by release number: another place may show another scene. */
  scenePlaces: Readonly<Record<number, string>>;
  /**
   * The picture that the map has painted; undefined for the picture of today. `playback` takes it for the current one
   * only if it was still asked for by then.
   */
  displayed?: WaybackRelease;
  playback: PlaybackState;
  before?: number;
  after?: number;
  pairComparison: PairComparison;
  /** How much of the map's width shows the earlier picture. */
  splitPercent: number;
  isCatalogBusy: boolean;
  /** The first pictures can be used while the archive is still listing the others. */
  isListPartial: boolean;
  isSavingPair: boolean;
  error?: string;
  /** The list is loaded again whenever this rises. */
  reloadCount: number;
  /** The user has chosen a picture, so a new list doesn't choose another one. */
  hasPicked: boolean;
  /** How often the user has closed the timeline, or gone back to the picture of today. */
  leaveCount: number;
}

export const noComparison = { pairComparison: { phase: 'off' } } as const;

export const closedTimeline: TimelineState = {
  isOpen: false,
  releases: [],
  scenePlaces: {},
  playback: initialPlaybackState,
  ...noComparison,
  splitPercent: 50,
  isCatalogBusy: false,
  isListPartial: false,
  isSavingPair: false,
  reloadCount: 0,
  hasPicked: false,
  leaveCount: 0,
};

export function findRelease(
  { releases }: Pick<TimelineState, 'releases'>,
  releaseNumber: number | undefined,
): WaybackRelease | undefined {
  return releases.find((release) => release.releaseNumber === releaseNumber);
}

/** The list of pictures with the two that are chosen to be compared. */
export type ChosenPair = Pick<TimelineState, 'releases' | 'before' | 'after'>;

export const findPair = (state: ChosenPair) =>
  [findRelease(state, state.before), findRelease(state, state.after)] as const;

export function changePlayback(state: TimelineState, action: PlaybackAction): TimelineState {
  const playback = playbackReducer(state.playback, action);
  return playback === state.playback ? state : { ...state, playback };
}

export const hasValidPair = (state: ChosenPair): boolean => isValidPair(...findPair(state));

export const isComparingPair = ({ pairComparison }: TimelineState) => pairComparison.phase === 'on';
export const isComparisonAwaited = ({ pairComparison }: TimelineState) => pairComparison.phase === 'waiting';

export const endComparison = (state: TimelineState): TimelineState =>
  state.pairComparison.phase === 'off' ? state : { ...state, ...noComparison };

/**
 * Ends a comparison whose pictures turn out to be the same one at another place, or in the wrong order there. One that
 * waits for a picture ends when another is asked for instead.
 */
export function endWrongComparison(state: TimelineState): TimelineState {
  const { pairComparison, playback } = state;
  const [before, after] = findPair(state);
  const areDated = before?.acquisitionDate && after?.acquisitionDate;
  const isWrong = !before || !after || before === after || (areDated && !isValidPair(before, after));
  const isInVain =
    pairComparison.phase === 'waiting' && pairComparison.releaseNumber !== playback.targetReleaseNumber;
  return isWrong || isInVain ? endComparison(state) : state;
}

/** A comparison that hasn't begun yet doesn't begin any more. */
export const stopWaiting = (state: TimelineState): TimelineState =>
  isComparisonAwaited(state) ? endComparison(state) : state;

/** Notes that the earlier picture of the pair is painted. */
export const noteEarlierPainted = (state: TimelineState, paintedFor: string): TimelineState =>
  isComparingPair(state) ? { ...state, pairComparison: { phase: 'on', paintedFor } } : state;

export function selectRelease(state: TimelineState, releaseNumber: number): TimelineState {
  return { ...changePlayback(state, { type: 'SELECT', releaseNumber }), ...noComparison, hasPicked: true };
}

export function stepRelease(state: TimelineState, step: 1 | -1): TimelineState {
  const { targetReleaseNumber, currentReleaseNumber, loop } = state.playback;
  const ordered = orderReleasesForTimeline(state.releases);
  const next = stepReleaseNumber(ordered, targetReleaseNumber ?? currentReleaseNumber, step, loop);
  return next === undefined ? state : selectRelease(state, next);
}

export function pausePlayback(state: TimelineState): TimelineState {
  return stopWaiting(changePlayback(state, { type: 'PAUSE' }));
}

export function togglePlayback(state: TimelineState): TimelineState {
  const { playback, releases } = state;
  if (playback.playRequested) return pausePlayback(state);
  const { currentReleaseNumber, targetReleaseNumber } = playback;
  const ordered = orderReleasesForTimeline(releases);
  const releaseNumber = playStartReleaseNumber(ordered, currentReleaseNumber, targetReleaseNumber);
  if (releases.length < 2 || releaseNumber === undefined) return stopWaiting(state);
  return { ...changePlayback(state, { type: 'PLAY', releaseNumber }), ...noComparison, hasPicked: true };
}

/** Goes on to the next picture while playing, or ends after the last one. */
export function playNext(state: TimelineState): TimelineState {
  const { currentReleaseNumber, loop } = state.playback;
  const ordered = orderReleasesForTimeline(state.releases);
  const releaseNumber =
    ordered.length < 2 ? undefined : stepReleaseNumber(ordered, currentReleaseNumber, 1, loop);
  return changePlayback(
    state,
    releaseNumber === undefined ? { type: 'FINISH' } : { type: 'ADVANCE', releaseNumber },
  );
}

/** Chooses one picture of the pair, and shows it. */
export function setPairSide(
  state: TimelineState,
  side: 'before' | 'after',
  releaseNumber: number,
): TimelineState {
  // An error about the former pair is cleared.
  return { ...selectRelease(state, releaseNumber), [side]: releaseNumber, error: undefined };
}

/** Begins or ends the comparison. The later picture lies under the earlier one, so it is shown first. */
export function toggleComparison(state: TimelineState): TimelineState {
  const { after } = state;
  if (after === undefined || !hasValidPair(state)) return state;
  if (isComparingPair(state)) return endComparison(state);
  const paused = pausePlayback(state);
  const { currentReleaseNumber, targetReleaseNumber } = paused.playback;
  const isShown =
    currentReleaseNumber === after &&
    targetReleaseNumber === after &&
    paused.displayed?.releaseNumber === after;
  if (isShown) return { ...paused, pairComparison: { phase: 'on' } };
  return {
    ...changePlayback(paused, { type: 'SELECT', releaseNumber: after }),
    pairComparison: { phase: 'waiting', releaseNumber: after },
  };
}

/** Two places that are nearer than this count as the same: a panel that grows moves the map a little. */
const sameSightDeg = 0.0005;

export function noteSeenPlace(state: TimelineState, place: LatLon): TimelineState {
  const { seenPlace: seen } = state;
  return seen && arePlacesNear(seen, place, sameSightDeg) ? state : { ...state, seenPlace: place };
}

/** Back to the picture of today. */
export function resetImagery(state: TimelineState): TimelineState {
  return { ...leave(changePlayback(state, { type: 'STOP' })), ...noComparison, hasPicked: false };
}

export function closeTimeline(state: TimelineState): TimelineState {
  return leave(pausePlayback(state));
}

/** Leaves the timeline. What failed there is no news any more when it is opened again. */
const leave = (state: TimelineState): TimelineState => ({
  ...state,
  isOpen: false,
  error: undefined,
  playback: { ...state.playback, error: undefined },
  leaveCount: state.leaveCount + 1,
});

/** Whether a picture was asked for that isn't on the map yet. */
export function isBuffering({ playback, releases, displayed }: TimelineState): boolean {
  const { status, targetReleaseNumber, currentReleaseNumber } = playback;
  if (status === 'error') return false;
  const target = findRelease({ releases }, targetReleaseNumber);
  return (
    targetReleaseNumber !== currentReleaseNumber ||
    (target && releaseTileSource(target).id) !== (displayed && releaseTileSource(displayed).id)
  );
}

/** What the map reports of the tiles that it was asked for. */
interface SourceReport {
  sourceId: string;
  /** The number of the request. */
  generation: number;
}

/** The comparison waits for this picture. */
const isAwaited = ({ pairComparison }: TimelineState, releaseNumber: number) =>
  pairComparison.phase === 'waiting' && pairComparison.releaseNumber === releaseNumber;

/** Notes that the map has painted a picture completely. */
export function showDisplayed(state: TimelineState, { sourceId, generation }: SourceReport): TimelineState {
  const release = findBySource(state, sourceId);
  if (!release) return state;
  if (release === 'today') {
    return { ...changePlayback(state, { type: 'CURRENT_CLEARED', generation }), displayed: undefined };
  }
  const { releaseNumber } = release;
  const shown = {
    ...changePlayback(state, { type: 'TARGET_READY', releaseNumber, generation }),
    displayed: release,
  };
  return isAwaited(state, releaseNumber) ? { ...shown, pairComparison: { phase: 'on' } } : shown;
}

/** The release that has these tiles, or the picture of today; undefined for tiles that aren't known any more. */
function findBySource(
  { releases, displayed }: TimelineState,
  sourceId: string,
): WaybackRelease | 'today' | undefined {
  if (sourceId === defaultSatelliteSource.id) return 'today';
  const known = displayed ? [...releases, displayed] : releases;
  return known.find((release) => releaseTileSource(release).id === sourceId);
}

const currentFailed = 'O mosaico de satélite atual não ficou pronto. A imagem histórica foi mantida.';

/** Notes that a picture could not be painted. */
export function showFailure(
  state: TimelineState,
  { sourceId, generation, message }: SourceReport & { message: string },
): TimelineState {
  const release = findBySource(state, sourceId);
  if (!release) return state;
  if (release === 'today') {
    return stopWaiting(changePlayback(state, { type: 'DEFAULT_ERROR', generation, message: currentFailed }));
  }
  const { releaseNumber } = release;
  const failed = changePlayback(state, { type: 'TARGET_ERROR', releaseNumber, generation, message });
  return isAwaited(state, releaseNumber) ? endComparison(failed) : failed;
}
