import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import type { FeatureGeometry } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';
import { createTaskLimiter, type TaskLimiter } from '../../core/taskLimiter';
import { onAppLeaving } from '../../platform/appLeaving';
import { canPreloadImagery, subscribeConnection } from '../../platform/connectionQuality';
import { tellFailure } from '../../platform/failureText';
import { defaultSatelliteSource, type TileSource } from '../../platform/satelliteSource';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import type { SurfaceView } from '../../surface/view';
import { type LatestState, useLatestState } from '../../ui/hooks/useLatestState';
import { buildCaptureFootprint } from './footprint';
import { orderReleasesForTimeline, stepReleaseNumber } from './playback';
import {
  applyReleaseMetadata,
  defaultAttribution,
  isLandsatRelease,
  releaseTileSource,
  type WaybackRelease,
} from './releases';
import {
  act,
  applyCatalogue,
  closedTimeline,
  closeTimeline,
  endComparison,
  findRelease,
  forgetScenes,
  hasValidPair,
  isAsProposed,
  isBuffering,
  learnOfReleases,
  listAroundYear,
  lookAt,
  pausePlayback,
  playNext,
  proposePair,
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
import { ensureReleaseMetadata, loadImageryTimeline, releaseAttribution } from './wayback';

export interface ImageryTimeline extends TimelineState {
  latest: () => TimelineState;
  isOnline: boolean;
  isBuffering: boolean;
  hasValidPair: boolean;
  /** The tiles of the picture that the ground shows. */
  source: TileSource;
  preloadSource?: TileSource;
  scheduler: TaskLimiter;
  handleDisplayed: (sourceId: string, generation: number) => void;
  handleTargetError: (sourceId: string, generation: number, message: string) => void;
  /** The earlier picture, which lies over a part of the later one while both are compared. */
  comparison?: { source: TileSource; key: string; isReady: boolean; onReady: () => void };
  /** The names to print for the pictures in view. */
  attribution: string;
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
  /** Notes a view to which the map moved by itself to make room for the panel: it doesn't stop the playing. */
  noteFramed: (view: SurfaceView) => void;
  /**
   * Holds the timeline while the pair is saved. An error is shown there, or returned if the timeline was closed
   * meanwhile.
   */
  savePair: (save: () => Promise<void>) => Promise<string | undefined>;
}

interface TimelineOptions {
  surface: Surface;
  isOffline: boolean;
  /** The property under review. Its pictures are listed, wherever the map is. */
  focusGeometry?: FeatureGeometry;
  /** The year under review, for which a pair of pictures is proposed. */
  reviewedYear?: number;
  /** Something else covers the map, such as the CAD editor. */
  isCovered: boolean;
}

/** The archive is asked about scenes within this range of zooms. */
const [leastCatalogueZoom, greatestCatalogueZoom] = [15, 18];
/** The list of another place is loaded when the map has rested for this long. */
const catalogueDelayMs = 450;
/** How many tiles are loaded at the same time, in a narrow window and in a wide one. */
const [fewTiles, moreTiles] = [4, 6];
const narrowWindow = '(max-width: 640px)';
/** The divider between two compared pictures stays between these, in percent of the map's width. */
const splitRange = { least: 10, greatest: 90 };

/** The old satellite pictures of a place: their list, the one on the map, playing through them and comparing two. */
export function useImageryTimeline({
  surface,
  isOffline,
  focusGeometry,
  reviewedYear,
  isCovered,
}: TimelineOptions): ImageryTimeline {
  const { value: state, latest, update } = useLatestState(() => closedTimeline);
  const view = useRestingView(surface);
  const { lat, lon } = (state.isOpen && state.seenPlace) || view;
  const focus = useMemo(
    () => (focusGeometry && buildCaptureFootprint(focusGeometry)?.focus) ?? { lat, lon },
    [focusGeometry, lat, lon],
  );
  const placeKey = `${focus.lat.toFixed(3)}|${focus.lon.toFixed(3)}`;
  const viewKey = keyOfView(view);
  const zoom = Math.min(greatestCatalogueZoom, Math.max(leastCatalogueZoom, view.zoom));
  const { isOpen, isComparing } = state;
  const scheduler = useTileScheduler();
  const mayPreload = usePreloadAllowed();

  useCatalogue({ isActive: isOpen && !isOffline, placeKey, focus, zoom, latest, update, state });
  const aroundYear = reviewedYear ? listAroundYear(state, reviewedYear) : [];
  useReleaseDetails({ isOffline, placeKey, focus, zoom, update, state, aroundYear });

  // The year's picture is also proposed with the timeline closed, as long as an old picture is on the map.
  const isLookedAt = !isOffline && (isOpen || state.displayed !== undefined);
  useProposedPair({
    year: isLookedAt ? reviewedYear : undefined,
    placeKey,
    aroundYear,
    state,
    latest,
    update,
  });
  const noteFramed = usePlaying({ isOffline, isCovered, viewKey, state, latest, update });

  const latestOffline = useRef(isOffline);
  useEffect(() => {
    latestOffline.current = isOffline;
  });
  const actions = useMemo(
    () => buildTimelineActions({ latest, update }, () => latestOffline.current),
    [latest, update],
  );

  const { source, preloadSource } = chooseSources(state);
  const isPairValid = hasValidPair(state);
  const comparison = buildComparison(state, viewKey, isPairValid && !isOffline, update);
  return {
    ...state,
    ...actions,
    noteFramed,
    isComparing: isComparing && !isOffline,
    isOnline: !isOffline,
    isBuffering: isBuffering(state),
    hasValidPair: isPairValid,
    source,
    preloadSource: mayPreload && !isOffline ? preloadSource : undefined,
    scheduler,
    comparison,
    attribution: nameMakers(state, isComparing && !isOffline && isPairValid),
  };
}

const keyOfView = ({ zoom, lat, lon, width, height }: SurfaceView) =>
  [zoom, lat, lon, width, height].join(':');

type TimelineStore = Omit<LatestState<TimelineState>, 'value'>;

interface ProposalOptions extends TimelineStore {
  /** The year to propose a pair for; undefined while nobody looks at old pictures. */
  year: number | undefined;
  placeKey: string;
  aroundYear: readonly WaybackRelease[];
  state: TimelineState;
}

/** Proposes a pair of pictures for the year under review, as long as the user hasn't chosen others. */
function useProposedPair({ year, placeKey, aroundYear, state, latest, update }: ProposalOptions): void {
  const proposed = useRef<{ for: string; state: TimelineState }>(undefined);
  const hasArchive = state.releases.filter((release) => !isLandsatRelease(release)).length > 1;
  const proposal = year && !state.isCatalogBusy && hasArchive ? `${year} ${placeKey}` : '';
  const knownDates = aroundYear.map(({ acquisitionDate }) => acquisitionDate).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another pair may fit once its pictures are dated
  useEffect(() => {
    if (!proposal || !year) return;
    const isAgain = proposed.current?.for === proposal;
    if (isAgain && !isAsProposed(latest(), proposed.current?.state)) return;
    const next = proposePair(latest(), year);
    if (!isAgain || !isAsProposed(latest(), next)) update(() => next);
    proposed.current = { for: proposal, state: next };
  }, [proposal, year, knownDates, latest, update]);
}

interface PlayingOptions extends TimelineStore {
  isOffline: boolean;
  isCovered: boolean;
  viewKey: string;
  state: TimelineState;
}

/**
 * Shows one picture after another while the timeline plays, and pauses when anything else needs the map or the user
 * moves it. Returns the function that notes a view to which the map moved by itself.
 */
function usePlaying({
  isOffline,
  isCovered,
  viewKey,
  state,
  latest,
  update,
}: PlayingOptions): (framed: SurfaceView) => void {
  const { playback, isOpen, isComparing, isSavingPair } = state;
  useEffect(() => {
    if (playback.status !== 'playing' || !isOpen || isComparing || isSavingPair) return;
    const timer = setTimeout(() => update(playNext), playback.speedMs);
    return () => clearTimeout(timer);
  }, [playback, isOpen, isComparing, isSavingPair, update]);

  const pauseIfRunning = useEffectEvent(() => {
    const { playback: now, pendingCompare } = latest();
    if (now.playRequested || pendingCompare !== undefined) update(pausePlayback);
  });
  const isHeld = isOffline || isCovered || isComparing || isSavingPair || !isOpen;
  useEffect(() => {
    if (isHeld) pauseIfRunning();
  }, [isHeld]);
  useEffect(() => {
    if (isOffline) update(endComparison);
  }, [isOffline, update]);
  const framedView = useRef('');
  useEffect(() => {
    const isMoved = viewKey !== framedView.current;
    if (isMoved && latest().playback.playRequested) update((now) => act(now, { type: 'VIEW_CHANGED' }));
  }, [viewKey, latest, update]);
  useEffect(() => onAppLeaving(() => pauseIfRunning()), []);
  return useCallback((framed) => {
    framedView.current = keyOfView(framed);
  }, []);
}

/** What the buttons of the timeline and the reports of the map do. Most of it needs the network. */
function buildTimelineActions({ latest, update }: TimelineStore, isOffline: () => boolean) {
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

function chooseSources(state: TimelineState): { source: TileSource; preloadSource?: TileSource } {
  const { playback, displayed, releases, isOpen, isComparing, isSavingPair } = state;
  const sourceOf = (release: WaybackRelease | undefined) => release && releaseTileSource(release);
  const { status, targetReleaseNumber, currentReleaseNumber, loop, playRequested } = playback;
  const wanted = status === 'error' ? displayed : findRelease(state, targetReleaseNumber);
  const ordered = orderReleasesForTimeline(releases);
  const next = stepReleaseNumber(ordered, currentReleaseNumber, playRequested ? 1 : -1, loop);
  return {
    source: sourceOf(wanted) ?? defaultSatelliteSource,
    preloadSource: isOpen && !isComparing && !isSavingPair ? sourceOf(findRelease(state, next)) : undefined,
  };
}

function buildComparison(
  state: TimelineState,
  viewKey: string,
  isPossible: boolean,
  update: (change: (state: TimelineState) => TimelineState) => void,
): ImageryTimeline['comparison'] {
  const before = findRelease(state, state.before);
  const after = findRelease(state, state.after);
  const isAfterShown =
    state.playback.currentReleaseNumber === state.after && state.displayed?.releaseNumber === state.after;
  if (!isPossible || !state.isComparing || !before || !after || !isAfterShown) return undefined;
  const source = releaseTileSource(before);
  const key = `${source.id}:${releaseTileSource(after).id}:${viewKey}`;
  return {
    source,
    key,
    isReady: state.comparisonReadyKey === key,
    onReady: () => update((now) => ({ ...now, comparisonReadyKey: key })),
  };
}

function nameMakers(state: TimelineState, isComparing: boolean): string {
  const { displayed } = state;
  if (!isComparing) return displayed?.attribution ?? defaultSatelliteSource.attribution;
  const makers = [state.before, state.after].flatMap(
    (releaseNumber) => findRelease(state, releaseNumber)?.attribution || [],
  );
  return [...new Set(makers)].join(' / ') || 'Powered by Esri · World Imagery Wayback';
}

/** Limits how many tiles are loaded at once, so that playing through the years doesn't flood the archive. */
function useTileScheduler(): TaskLimiter {
  const limitNow = () => (matchMedia(narrowWindow).matches ? fewTiles : moreTiles);
  const [scheduler] = useState(() => createTaskLimiter(limitNow()));
  useEffect(() => {
    const width = matchMedia(narrowWindow);
    const adapt = () => scheduler.setLimit(width.matches ? fewTiles : moreTiles);
    width.addEventListener('change', adapt);
    return () => width.removeEventListener('change', adapt);
  }, [scheduler]);
  return scheduler;
}

function usePreloadAllowed(): boolean {
  const [isAllowed, setAllowed] = useState(canPreloadImagery);
  useEffect(() => subscribeConnection(() => setAllowed(canPreloadImagery())), []);
  return isAllowed;
}

interface PlaceOptions {
  placeKey: string;
  focus: LatLon;
  zoom: number;
  state: TimelineState;
  update: (change: (state: TimelineState) => TimelineState) => void;
}

const placeFailed = 'Não foi possível consultar as imagens históricas desta área.';

/** Keeps the list of the place's pictures loaded while the timeline is open. */
function useCatalogue({
  isActive,
  placeKey,
  focus,
  zoom,
  state,
  latest,
  update,
}: PlaceOptions & { isActive: boolean; latest: () => TimelineState }): void {
  const known = useRef(new Map<string, WaybackRelease[]>());
  const hasLoaded = useRef(false);
  const load = useEffectEvent(async (signal: AbortSignal) => {
    const cached = known.current.get(placeKey);
    // If a picture is selected already, it stays on the map until the whole list of the new place is known.
    const isPictureHeld = latest().playback.targetReleaseNumber !== undefined;
    let hasFailed = false;
    update((now) => ({ ...now, isCatalogBusy: !cached, error: undefined }));
    const take = (list: WaybackRelease[], isForced: boolean) => {
      // An incomplete list isn't remembered.
      if (!hasFailed && !list.every(isLandsatRelease)) known.current.set(placeKey, list);
      update((now) => ({
        ...applyCatalogue(forgetScenes(now, placeKey), list, isForced),
        isCatalogBusy: false,
      }));
    };
    try {
      const list = await loadImageryTimeline(focus, zoom, signal, {
        onError(error) {
          hasFailed = true;
          if (signal.aborted || cached) return;
          update((now) => ({ ...now, error: isPictureHeld ? placeFailed : error }));
        },
        onPartial(partial) {
          if (signal.aborted || cached || isPictureHeld) return;
          if (partial.every(isLandsatRelease)) update((now) => ({ ...now, releases: partial }));
          else take(partial, false);
        },
      });
      if (!signal.aborted && !(hasFailed && (cached || isPictureHeld))) take(list, !latest().hasPicked);
    } catch (error) {
      if (signal.aborted || cached) return;
      const message = tellFailure(error, placeFailed);
      update((now) => ({ ...now, error: message }));
    } finally {
      if (!signal.aborted) update((now) => ({ ...now, isCatalogBusy: false }));
    }
  });
  const applyKnown = useEffectEvent(() => {
    const list = known.current.get(placeKey);
    if (!list) return;
    update((now) => ({
      ...applyCatalogue(forgetScenes(now, placeKey), list, !now.hasPicked),
      isCatalogBusy: false,
    }));
  });
  const { reloadCount } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another place, or a press of “retry”, loads anew
  useEffect(() => {
    if (!isActive) return;
    applyKnown();
    const control = new AbortController();
    const timer = setTimeout(() => void load(control.signal), hasLoaded.current ? catalogueDelayMs : 0);
    hasLoaded.current = true;
    return () => {
      clearTimeout(timer);
      control.abort();
    };
  }, [isActive, placeKey, reloadCount]);
}

/** A service that didn't answer is asked again after this time, then after twice as long, and so on. */
const scenesRetryMs = 3000;
const mostRetryDoublings = 5;
/** When the map has moved, the date of the former place is shown for at most this long. */
const formerSceneMs = 1500;

/** The fields of a release that describe its scene at one place. */
const sceneOf = ({
  acquisitionDate,
  provider,
  source,
  resolutionM,
  accuracyM,
}: WaybackRelease): Partial<WaybackRelease> => ({
  acquisitionDate,
  provider,
  source,
  resolutionM,
  accuracyM,
});

/** Asks when and by whom the pictures in use were taken. */
function useReleaseDetails({
  isOffline,
  placeKey,
  focus,
  zoom,
  state,
  update,
  aroundYear,
}: PlaceOptions & { isOffline: boolean; aroundYear: readonly WaybackRelease[] }): void {
  const { playback, displayed, isComparing, scenePlaces, isOpen } = state;
  const find = (releaseNumber: number | undefined) => findRelease(state, releaseNumber);
  const target = find(playback.targetReleaseNumber);
  const pair = [find(state.before), find(state.after)];

  const unnamed = listOnce([target, displayed, ...(isComparing ? pair : [])]).filter(
    ({ attribution }) => attribution === defaultAttribution,
  );
  const askMakers = useEffectEvent(async (signal: AbortSignal) => {
    const named = await Promise.all(
      unnamed.map(async (release) => ({
        ...release,
        attribution: await releaseAttribution(release.itemId, signal),
      })),
    );
    const news = named.filter(({ attribution }) => attribution !== defaultAttribution);
    if (signal.aborted || news.length === 0) return;
    update((now) => learnOfReleases(now, news, ({ attribution }) => ({ attribution })));
  });
  useAborted(isOffline ? '' : unnamed.map(({ itemId }) => itemId).join(), askMakers);
  // While playing, the next picture is asked about in advance, so that its date is known when it appears.
  const { playRequested, targetReleaseNumber, loop } = playback;
  const ordered = playRequested ? orderReleasesForTimeline(state.releases) : [];
  const next = find(stepReleaseNumber(ordered, targetReleaseNumber, 1, loop));
  const undescribed = listOnce(isOpen || displayed ? [target, next, ...pair, ...aroundYear] : []).filter(
    (release) => !isLandsatRelease(release) && scenePlaces[release.releaseNumber] !== placeKey,
  );
  useScenes(isOffline ? [] : undescribed, { placeKey, focus, zoom, update });
}

/** Asks on which day and by which sensor the pictures were taken at this place. */
function useScenes(
  undescribed: readonly WaybackRelease[],
  { placeKey, focus, zoom, update }: Omit<PlaceOptions, 'state'>,
): void {
  const [attempt, setAttempt] = useState(0);
  const askScenes = useEffectEvent(async (signal: AbortSignal) => {
    // The details of another place are dropped first: they may be wrong here.
    const bare = undescribed.map((release) => applyReleaseMetadata(release, {}));
    const forget = setTimeout(() => {
      if (!signal.aborted) update((now) => learnOfReleases(now, bare, sceneOf));
    }, formerSceneMs);
    const answers = await Promise.all(
      bare.map(async (release) => {
        const described = await ensureReleaseMetadata(release, focus, zoom, signal).catch(() => undefined);
        return { release: described ?? release, isDescribed: described !== undefined };
      }),
    );
    clearTimeout(forget);
    if (signal.aborted) return;
    const described = answers.filter(({ isDescribed }) => isDescribed);
    if (described.length < answers.length) {
      const pause = scenesRetryMs * 2 ** Math.min(attempt, mostRetryDoublings);
      const timer = setTimeout(() => setAttempt(attempt + 1), pause);
      signal.addEventListener('abort', () => clearTimeout(timer));
    }
    const news = answers.map(({ release }) => release);
    const placesRead = described.map(({ release }) => [release.releaseNumber, placeKey]);
    update((now) => ({
      ...learnOfReleases(now, news, sceneOf),
      scenePlaces: { ...now.scenePlaces, ...Object.fromEntries(placesRead) },
    }));
  });
  const numbers = undescribed.map(({ releaseNumber }) => releaseNumber).join();
  useAborted(numbers && `${numbers} ${placeKey} ${zoom} ${attempt}`, askScenes);
}

function listOnce(releases: readonly (WaybackRelease | undefined)[]): WaybackRelease[] {
  return [...new Map(releases.flatMap((release) => (release ? [[release.itemId, release]] : []))).values()];
}

/** Runs the work for each new key that isn't empty, and aborts the run before it. */
function useAborted(key: string, run: (signal: AbortSignal) => Promise<void>): void {
  const runNow = useEffectEvent(run);
  useEffect(() => {
    if (!key) return;
    const control = new AbortController();
    runNow(control.signal).catch(() => {});
    return () => control.abort();
  }, [key]);
}
