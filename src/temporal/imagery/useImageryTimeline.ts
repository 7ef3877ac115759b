import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import type { FeatureGeometry } from '../../core/earth/publicFeature';
import { clampValue } from '../../core/numbers';
import { createTaskLimiter, type TaskLimiter } from '../../core/taskLimiter';
import { onAppLeaving } from '../../platform/device/appLeaving';
import { canPreloadImagery, subscribeConnection } from '../../platform/network/connectionQuality';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import type { SurfaceView } from '../../surface/view';
import { useLatestState } from '../../ui/hooks/useLatestState';
import type { GroundPicture } from './picture/CrossfadeImageryLayer';
import { keyOfView } from './picture/crossfade';
import { buildCaptureFootprint } from './picture/footprint';
import {
  type ComparedSource,
  choosePreloadSource,
  chooseSource,
  findComparedSource,
  nameMakers,
} from './picture/shownPictures';
import { listAroundYear, useProposedPair } from './proposePair';
import { buildTimelineActions, type TimelineActions, type TimelineStore } from './timelineActions';
import {
  changePlayback,
  closedTimeline,
  endComparison,
  hasValidPair,
  isBuffering,
  isComparingPair,
  isComparisonAwaited,
  noteEarlierPainted,
  pausePlayback,
  playNext,
  showDisplayed,
  showFailure,
  type TimelineState,
} from './timelineState';
import { useCatalogue } from './useCatalogue';
import { useReleaseDetails } from './useReleaseDetails';

export interface ImageryTimeline extends TimelineState, TimelineActions {
  latest: () => TimelineState;
  isOnline: boolean;
  /** The chosen pair is compared; never without the network. */
  isComparing: boolean;
  isBuffering: boolean;
  hasValidPair: boolean;
  /** For the layer of the map that shows the ground. */
  ground: GroundPicture;
  /** The earlier picture, which lies over a part of the later one while both are compared. */
  comparison?: ComparedSource & { onReady: () => void };
  /** The names to print for the pictures in view. */
  attribution: string;
  /** Notes a view to which the map moved by itself to make room for the panel: it doesn't stop the playing. */
  noteFramed: (view: SurfaceView) => void;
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
  const zoom = clampValue(view.zoom, leastCatalogueZoom, greatestCatalogueZoom);
  const place = { placeKey, focus, zoom };
  const { isOpen } = state;

  useCatalogue({ isActive: isOpen && !isOffline, place, latest, update, state });
  const aroundYear = reviewedYear ? listAroundYear(state, reviewedYear) : [];
  useReleaseDetails({ isOffline, place, update, state, aroundYear });
  // The year's picture is also proposed with the timeline closed, as long as an old picture is on the map.
  const isLookedAt = !isOffline && (isOpen || state.displayed !== undefined);
  const year = isLookedAt ? reviewedYear : undefined;
  useProposedPair({ year, placeKey, aroundYear, state, latest, update });
  const noteFramed = usePlaying({ isOffline, isCovered, viewKey, state, latest, update });
  const requestScheduler = useTileScheduler();
  const mayPreload = usePreloadAllowed() && !isOffline;

  const latestOffline = useRef(isOffline);
  useEffect(() => {
    latestOffline.current = isOffline;
  });
  const actions = useMemo(
    () => buildTimelineActions({ latest, update }, () => latestOffline.current),
    [latest, update],
  );

  const isComparing = isComparingPair(state) && !isOffline;
  const isPairValid = hasValidPair(state);
  const compared = isOffline ? undefined : findComparedSource(state, viewKey);
  return {
    ...state,
    ...actions,
    latest,
    noteFramed,
    isComparing,
    isOnline: !isOffline,
    isBuffering: isBuffering(state),
    hasValidPair: isPairValid,
    ground: {
      source: chooseSource(state),
      preloadSource: mayPreload ? choosePreloadSource(state) : undefined,
      isPlaying: state.playback.playRequested,
      generation: state.playback.generation,
      onDisplayedSource: (sourceId, generation) =>
        update((now) => showDisplayed(now, { sourceId, generation })),
      onTargetError: (sourceId, generation, message) =>
        update((now) => showFailure(now, { sourceId, generation, message })),
      requestScheduler,
    },
    comparison: compared && {
      ...compared,
      onReady: () => update((now) => noteEarlierPainted(now, compared.key)),
    },
    attribution: nameMakers(state, isComparing && isPairValid),
  };
}

function usePreloadAllowed(): boolean {
  const [isAllowed, setAllowed] = useState(canPreloadImagery);
  useEffect(() => subscribeConnection(() => setAllowed(canPreloadImagery())), []);
  return isAllowed;
}

/** How many tiles are loaded at the same time, in a narrow window and in a wide one. */
const [fewTiles, moreTiles] = [4, 6];
const narrowWindow = '(max-width: 640px)';

/** Limits how many tiles are loaded at once, so that playing through the years doesn't flood the archive. */
export function useTileScheduler(): TaskLimiter {
  const [scheduler] = useState(() => createTaskLimiter(limitFor(matchMedia(narrowWindow))));
  useEffect(() => {
    const width = matchMedia(narrowWindow);
    const adapt = () => scheduler.setLimit(limitFor(width));
    width.addEventListener('change', adapt);
    return () => width.removeEventListener('change', adapt);
  }, [scheduler]);
  return scheduler;
}

const limitFor = ({ matches: isNarrow }: Pick<MediaQueryList, 'matches'>) =>
  isNarrow ? fewTiles : moreTiles;

interface PlayingOptions extends TimelineStore {
  isOffline: boolean;
  /** Something else covers the map. */
  isCovered: boolean;
  viewKey: string;
  state: TimelineState;
}

/**
 * Shows one picture after another while the timeline plays, and pauses when anything else needs the map or the user
 * moves it. Returns the function that notes a view to which the map moved by itself.
 */
export function usePlaying({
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
  useEffect(() => onAppLeaving(() => pauseIfRunning()), []);
  useEffect(() => {
    if (isOffline) update(endComparison);
  }, [isOffline, update]);

  const framedView = useRef('');
  useEffect(() => {
    const isMoved = viewKey !== framedView.current;
    if (isMoved && latest().playback.playRequested)
      update((now) => changePlayback(now, { type: 'VIEW_CHANGED' }));
  }, [viewKey, latest, update]);
  return useCallback((framed) => {
    framedView.current = keyOfView(framed);
  }, []);
}
