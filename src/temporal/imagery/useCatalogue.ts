import { useEffect, useEffectEvent, useRef } from 'react';
import type { LatLon } from '../../core/records';
import { tellFailure } from '../../platform/failureText';
import { isLandsatRelease, type WaybackRelease } from './releases';
import type { TimelineStore } from './timelineActions';
import { applyCatalogue, forgetScenes } from './timelineCatalogue';
import type { TimelineState } from './timelineState';
import { loadImageryTimeline } from './wayback';

/** The place whose pictures are listed. */
export interface PlaceOptions extends Pick<TimelineStore, 'update'> {
  placeKey: string;
  focus: LatLon;
  zoom: number;
  state: TimelineState;
}

/** The list of another place is loaded when the map has rested for this long. */
const catalogueDelayMs = 450;
const placeFailed = 'Não foi possível consultar as imagens históricas desta área.';

/** Keeps the list of the place's pictures loaded while the timeline is open. */
export function useCatalogue({
  isActive,
  placeKey,
  focus,
  zoom,
  state,
  latest,
  update,
}: PlaceOptions & TimelineStore & { isActive: boolean }): void {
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
