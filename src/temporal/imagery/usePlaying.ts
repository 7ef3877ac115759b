import { useCallback, useEffect, useEffectEvent, useRef } from 'react';
import { onAppLeaving } from '../../platform/appLeaving';
import type { SurfaceView } from '../../surface/view';
import { keyOfView } from './picture/viewKey';
import type { TimelineStore } from './timelineActions';
import {
  changePlayback,
  endComparison,
  isComparingPair,
  isComparisonAwaited,
  pausePlayback,
  playNext,
  type TimelineState,
} from './timelineState';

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
