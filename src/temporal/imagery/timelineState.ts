import type { LatLon } from '../../core/records';
import {
  chooseProposals,
  initialPlaybackState,
  isValidPair,
  orderReleasesForTimeline,
  type PlaybackAction,
  type PlaybackState,
  playbackReducer,
  playStartReleaseNumber,
  stepReleaseNumber,
} from './playback';
import {
  applyReleaseMetadata,
  dateOfRelease,
  defaultAttribution,
  isLandsatRelease,
  releaseTileSource,
  type WaybackRelease,
} from './releases';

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
  isSavingPair: boolean;
  error?: string;
  /** The list is loaded again whenever this rises. */
  reloadCount: number;
  /** The user has chosen a picture, so a new list doesn't choose another one. */
  hasPicked: boolean;
}

const noComparison = { pairComparison: { phase: 'off' } } as const;

export const closedTimeline: TimelineState = {
  isOpen: false,
  releases: [],
  scenePlaces: {},
  playback: initialPlaybackState,
  ...noComparison,
  splitPercent: 50,
  isCatalogBusy: false,
  isSavingPair: false,
  reloadCount: 0,
  hasPicked: false,
};

export function findRelease(
  { releases }: Pick<TimelineState, 'releases'>,
  releaseNumber: number | undefined,
): WaybackRelease | undefined {
  return releases.find((release) => release.releaseNumber === releaseNumber);
}

export function act(state: TimelineState, action: PlaybackAction): TimelineState {
  const playback = playbackReducer(state.playback, action);
  return playback === state.playback ? state : { ...state, playback };
}

export function hasValidPair(state: TimelineState): boolean {
  return isValidPair(findRelease(state, state.before), findRelease(state, state.after));
}

export const isComparingPair = ({ pairComparison }: TimelineState) => pairComparison.phase === 'on';
export const isComparisonAwaited = ({ pairComparison }: TimelineState) => pairComparison.phase === 'waiting';

export const endComparison = (state: TimelineState): TimelineState =>
  state.pairComparison.phase === 'off' ? state : { ...state, ...noComparison };

/** A comparison that hasn't begun yet doesn't begin any more. */
const stopWaiting = (state: TimelineState): TimelineState =>
  isComparisonAwaited(state) ? endComparison(state) : state;

/** Notes that the earlier picture of the pair is painted. */
export const noteEarlierPainted = (state: TimelineState, paintedFor: string): TimelineState =>
  isComparingPair(state) ? { ...state, pairComparison: { phase: 'on', paintedFor } } : state;

export function selectRelease(state: TimelineState, releaseNumber: number): TimelineState {
  return { ...act(state, { type: 'SELECT', releaseNumber }), ...noComparison, hasPicked: true };
}

export function stepRelease(state: TimelineState, step: 1 | -1): TimelineState {
  const { targetReleaseNumber, currentReleaseNumber, loop } = state.playback;
  const ordered = orderReleasesForTimeline(state.releases);
  const next = stepReleaseNumber(ordered, targetReleaseNumber ?? currentReleaseNumber, step, loop);
  return next === undefined ? state : selectRelease(state, next);
}

export function pausePlayback(state: TimelineState): TimelineState {
  return stopWaiting(act(state, { type: 'PAUSE' }));
}

export function togglePlayback(state: TimelineState): TimelineState {
  const { playback, releases } = state;
  if (playback.playRequested) return pausePlayback(state);
  const { currentReleaseNumber, targetReleaseNumber } = playback;
  const ordered = orderReleasesForTimeline(releases);
  const releaseNumber = playStartReleaseNumber(ordered, currentReleaseNumber, targetReleaseNumber);
  if (releases.length < 2 || releaseNumber === undefined) return stopWaiting(state);
  return { ...act(state, { type: 'PLAY', releaseNumber }), ...noComparison, hasPicked: true };
}

/** Goes on to the next picture while playing, or ends after the last one. */
export function playNext(state: TimelineState): TimelineState {
  const { currentReleaseNumber, loop } = state.playback;
  const ordered = orderReleasesForTimeline(state.releases);
  const releaseNumber =
    ordered.length < 2 ? undefined : stepReleaseNumber(ordered, currentReleaseNumber, 1, loop);
  return act(state, releaseNumber === undefined ? { type: 'FINISH' } : { type: 'ADVANCE', releaseNumber });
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

/**
 * Chooses the pair that shows what changed in a year: the last picture before the year, and the last one of its second
 * half or, without one, the next after it. The year's own picture is shown, even if the archive has none from before.
 */
export function proposePair(state: TimelineState, year: number): TimelineState {
  const dated = orderReleasesForTimeline(state.releases)
    .filter((release) => !isLandsatRelease(release))
    .map((release) => ({ number: release.releaseNumber, date: dateOfRelease(release) }));
  const findShowing = (list: typeof dated) =>
    list.findLast(({ date }) => date >= `${year}-07-01` && date <= `${year}-12-31`) ??
    list.find(({ date }) => date > `${year}-12-31`) ??
    list.at(-1);
  const before = dated.findLast(({ date }) => date < `${year}-01-01`) ?? dated[0];
  const after = findShowing(dated.filter(({ date }) => date > (before?.date ?? '')));
  if (!before || !after) return state;
  const shown = findShowing(dated) ?? after;
  return { ...selectRelease(state, shown.number), before: before.number, after: after.number };
}

/** Whether the proposed picture and pair are still chosen. */
export function isAsProposed(state: TimelineState, proposed: TimelineState | undefined): boolean {
  return (
    proposed !== undefined &&
    state.before === proposed.before &&
    state.after === proposed.after &&
    state.playback.targetReleaseNumber === proposed.playback.targetReleaseNumber
  );
}

/** The releases published in a year or the next. Which of them show the year is known once their scenes are dated. */
export function listAroundYear(state: TimelineState, year: number): WaybackRelease[] {
  return state.releases.filter(
    (release) =>
      !isLandsatRelease(release) &&
      release.releaseDate >= `${year}-01-01` &&
      release.releaseDate < `${year + 2}-01-01`,
  );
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
    ...act(paused, { type: 'SELECT', releaseNumber: after }),
    pairComparison: { phase: 'waiting', releaseNumber: after },
  };
}

/** Two places that are nearer than this count as the same: a panel that grows moves the map a little. */
const sameSightDeg = 0.0005;

export function lookAt(state: TimelineState, place: LatLon): TimelineState {
  const { lat, lon } = state.seenPlace ?? { lat: Number.NaN, lon: Number.NaN };
  const isSame = Math.max(Math.abs(lat - place.lat), Math.abs(lon - place.lon)) < sameSightDeg;
  return isSame ? state : { ...state, seenPlace: place };
}

/** Back to the picture of today. */
export function resetImagery(state: TimelineState): TimelineState {
  return { ...act(state, { type: 'STOP' }), ...noComparison, hasPicked: false, isOpen: false };
}

export function closeTimeline(state: TimelineState): TimelineState {
  return { ...pausePlayback(state), isOpen: false, error: undefined };
}

/** The comparison waits for this picture. */
const isAwaited = ({ pairComparison }: TimelineState, releaseNumber: number) =>
  pairComparison.phase === 'waiting' && pairComparison.releaseNumber === releaseNumber;

/** Notes that the map has painted a picture completely; without a release it is the picture of today. */
export function showDisplayed(
  state: TimelineState,
  release: WaybackRelease | undefined,
  generation: number,
): TimelineState {
  if (!release) return { ...act(state, { type: 'CURRENT_CLEARED', generation }), displayed: undefined };
  const { releaseNumber } = release;
  const shown = { ...act(state, { type: 'TARGET_READY', releaseNumber, generation }), displayed: release };
  return isAwaited(state, releaseNumber) ? { ...shown, pairComparison: { phase: 'on' } } : shown;
}

const currentFailed = 'O mosaico de satélite atual não ficou pronto. A imagem histórica foi mantida.';

export function showFailure(
  state: TimelineState,
  release: WaybackRelease | undefined,
  generation: number,
  message: string,
): TimelineState {
  if (!release) {
    return stopWaiting(act(state, { type: 'DEFAULT_ERROR', generation, message: currentFailed }));
  }
  const { releaseNumber } = release;
  const failed = act(state, { type: 'TARGET_ERROR', releaseNumber, generation, message });
  return isAwaited(state, releaseNumber) ? endComparison(failed) : failed;
}

/**
 * The release that shows the same picture at another place. A release that changed nothing there isn't listed: the one
 * before it still holds. If the archive begins later at that place, its first release comes closest.
 */
function findStandIn(
  list: readonly WaybackRelease[],
  held: WaybackRelease | undefined,
): WaybackRelease | undefined {
  if (!held) return undefined;
  const recent = list.filter((release) => !isLandsatRelease(release));
  return (
    findRelease({ releases: list }, held.releaseNumber) ??
    recent.find(({ releaseDate }) => releaseDate <= held.releaseDate) ??
    recent.at(-1)
  );
}

/** Forgets the scenes that were read at other places, except those of the pictures in use. */
export function forgetScenes(state: TimelineState, place: string): TimelineState {
  const { playback, before, after, scenePlaces } = state;
  const inUse = [playback.targetReleaseNumber, before, after];
  const releases = state.releases.map((release) => {
    const { releaseNumber } = release;
    const isKept =
      isLandsatRelease(release) || inUse.includes(releaseNumber) || scenePlaces[releaseNumber] === place;
    return isKept ? release : applyReleaseMetadata(release, {});
  });
  const readHere = Object.entries(scenePlaces).filter(([, readAt]) => readAt === place);
  return { ...state, releases, scenePlaces: Object.fromEntries(readHere) };
}

/** Takes over the list of a place, and keeps what is already known of its releases. */
export function applyCatalogue(
  state: TimelineState,
  list: readonly WaybackRelease[],
  forcePreferred: boolean,
): TimelineState {
  const { newest, oldest } = chooseProposals(list);
  const keep = (held: number | undefined) =>
    forcePreferred ? undefined : findStandIn(list, findRelease(state, held))?.releaseNumber;
  // When the list has nothing but the coarse Landsat mosaics, none is shown unasked.
  const isRecent = !list.every(isLandsatRelease);
  const releases = list.map((release) => keepKnown(release, state.releases));
  const releaseNumbers = list.map(({ releaseNumber }) => releaseNumber);
  const { playRequested, targetReleaseNumber } = state.playback;
  const isTargetListed = targetReleaseNumber !== undefined && releaseNumbers.includes(targetReleaseNumber);
  const isPlayingOn = playRequested && !forcePreferred && isTargetListed;
  const next = isPlayingOn
    ? state
    : act(state, {
        type: 'RECONCILE_CATALOG',
        releaseNumbers,
        preferredReleaseNumber: isRecent ? (keep(targetReleaseNumber) ?? newest) : undefined,
        forcePreferred: forcePreferred && isRecent,
      });
  return {
    ...next,
    releases,
    // With a single picture there is nothing to compare.
    before: keep(state.before) ?? (oldest === newest ? undefined : oldest),
    after: keep(state.after) ?? newest,
    ...(isComparingPair(state) && list.length < 2 && noComparison),
  };
}

function keepKnown(release: WaybackRelease, former: readonly WaybackRelease[]): WaybackRelease {
  const held = former.find((other) => isSameRelease(other, release));
  if (!held) return release;
  const known = Object.fromEntries(Object.entries(release).filter(([, value]) => value !== undefined));
  const attribution = release.attribution === defaultAttribution ? held.attribution : release.attribution;
  const merged = { ...held, ...known, attribution };
  return JSON.stringify(merged) === JSON.stringify(held) ? held : merged;
}

const isSameRelease = (a: WaybackRelease, b: WaybackRelease) =>
  a.releaseNumber === b.releaseNumber && a.itemId === b.itemId;

/** Adds what was learnt of some releases to the list and to the picture on the map. */
export function learnOfReleases(
  state: TimelineState,
  learnt: readonly WaybackRelease[],
  fieldsOf: (release: WaybackRelease) => Partial<WaybackRelease>,
): TimelineState {
  const renew = (release: WaybackRelease) => {
    const news = learnt.find((other) => isSameRelease(other, release));
    const renewed = news ? { ...release, ...fieldsOf(news) } : release;
    return JSON.stringify(renewed) === JSON.stringify(release) ? release : renewed;
  };
  const releases = state.releases.map(renew);
  const { displayed } = state;
  // The picture on the map must be the very record in the list, or the map would draw it again.
  const shown =
    displayed && (releases.find((release) => isSameRelease(release, displayed)) ?? renew(displayed));
  return { ...state, releases, displayed: shown };
}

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
