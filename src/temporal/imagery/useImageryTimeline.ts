import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import type { FeatureGeometry } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';
import { createTaskLimiter, type TaskLimiter } from '../../core/taskLimiter';
import { onAppLeaving } from '../../platform/appLeaving';
import { canPreloadImagery, subscribeConnection } from '../../platform/connectionQuality';
import { defaultSatelliteSource, type TileSource } from '../../platform/satelliteSource';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import type { SurfaceView } from '../../surface/view';
import { useLatestState } from '../../ui/hooks/useLatestState';
import { buildCaptureFootprint } from './footprint';
import { orderReleasesForTimeline, stepReleaseNumber } from './playback';
import { isLandsatRelease, releaseTileSource, type WaybackRelease } from './releases';
import { buildTimelineActions, type TimelineStore } from './timelineActions';
import {
  act,
  closedTimeline,
  endComparison,
  findRelease,
  hasValidPair,
  isAsProposed,
  isBuffering,
  isComparingPair,
  isComparisonAwaited,
  listAroundYear,
  noteEarlierPainted,
  pausePlayback,
  playNext,
  proposePair,
  type TimelineState,
} from './timelineState';
import { useCatalogue } from './useCatalogue';
import { useReleaseDetails } from './useReleaseDetails';

export interface ImageryTimeline extends TimelineState {
  latest: () => TimelineState;
  isOnline: boolean;
  /** The chosen pair is compared; never without the network. */
  isComparing: boolean;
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
/** How many tiles are loaded at the same time, in a narrow window and in a wide one. */
const [fewTiles, moreTiles] = [4, 6];
const narrowWindow = '(max-width: 640px)';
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
  const { isOpen } = state;
  const isComparing = isComparingPair(state) && !isOffline;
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
    isComparing,
    isOnline: !isOffline,
    isBuffering: isBuffering(state),
    hasValidPair: isPairValid,
    source,
    preloadSource: mayPreload && !isOffline ? preloadSource : undefined,
    scheduler,
    comparison,
    attribution: nameMakers(state, isComparing && isPairValid),
  };
}

const keyOfView = ({ zoom, lat, lon, width, height }: SurfaceView) =>
  [zoom, lat, lon, width, height].join(':');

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
  const { playback, isOpen, isSavingPair } = state;
  const isComparing = isComparingPair(state);
  useEffect(() => {
    if (playback.status !== 'playing' || !isOpen || isComparing || isSavingPair) return;
    const timer = setTimeout(() => update(playNext), playback.speedMs);
    return () => clearTimeout(timer);
  }, [playback, isOpen, isComparing, isSavingPair, update]);

  const pauseIfRunning = useEffectEvent(() => {
    if (latest().playback.playRequested || isComparisonAwaited(latest())) update(pausePlayback);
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

function chooseSources(state: TimelineState): { source: TileSource; preloadSource?: TileSource } {
  const { playback, displayed, releases, isOpen, isSavingPair } = state;
  const sourceOf = (release: WaybackRelease | undefined) => release && releaseTileSource(release);
  const { status, targetReleaseNumber, currentReleaseNumber, loop, playRequested } = playback;
  const wanted = status === 'error' ? displayed : findRelease(state, targetReleaseNumber);
  const ordered = orderReleasesForTimeline(releases);
  const next = stepReleaseNumber(ordered, currentReleaseNumber, playRequested ? 1 : -1, loop);
  return {
    source: sourceOf(wanted) ?? defaultSatelliteSource,
    preloadSource:
      isOpen && !isComparingPair(state) && !isSavingPair ? sourceOf(findRelease(state, next)) : undefined,
  };
}

function buildComparison(
  state: TimelineState,
  viewKey: string,
  isPossible: boolean,
  update: TimelineStore['update'],
): ImageryTimeline['comparison'] {
  const before = findRelease(state, state.before);
  const after = findRelease(state, state.after);
  const isAfterShown =
    state.playback.currentReleaseNumber === state.after && state.displayed?.releaseNumber === state.after;
  const { pairComparison } = state;
  if (!isPossible || pairComparison.phase !== 'on' || !before || !after || !isAfterShown) return undefined;
  const source = releaseTileSource(before);
  const key = `${source.id}:${releaseTileSource(after).id}:${viewKey}`;
  return {
    source,
    key,
    isReady: pairComparison.paintedFor === key,
    onReady: () => update((now) => noteEarlierPainted(now, key)),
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
