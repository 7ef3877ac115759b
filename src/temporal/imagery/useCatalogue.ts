import { useEffect, useEffectEvent, useRef } from 'react';
import type { LatLon } from '../../core/records';
import { isLandsatRelease, landsatReleases, type WaybackRelease } from './releases';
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
  /** The whole lists of the places that were looked at. */
  const known = useRef(new Map<string, WaybackRelease[]>());
  const hasLoaded = useRef(false);

  const take = (list: readonly WaybackRelease[], isForced: boolean) =>
    update((now) => ({
      ...applyCatalogue(forgetScenes(now, placeKey), list, isForced),
      isCatalogBusy: false,
    }));
  const showKnown = useEffectEvent(() => {
    const list = known.current.get(placeKey);
    if (list) take(list, !latest().hasPicked);
  });
  const load = useEffectEvent(async (signal: AbortSignal) => {
    const isKnown = known.current.has(placeKey);
    // If a picture is selected already, it stays on the map until the whole list of the new place is known.
    const isPictureHeld = latest().playback.targetReleaseNumber !== undefined;
    update((now) => ({ ...now, isCatalogBusy: !isKnown, error: undefined }));
    const showPartial = (partial: WaybackRelease[]) => {
      if (signal.aborted || isKnown || isPictureHeld) return;
      if (partial.every(isLandsatRelease)) update((now) => ({ ...now, releases: partial }));
      else take(partial, false);
    };
    const { list, error } = await loadList({ focus, zoom }, signal, showPartial);
    if (signal.aborted) return;
    if (error === undefined) {
      if (!list.every(isLandsatRelease)) known.current.set(placeKey, list);
      take(list, !latest().hasPicked);
    } else if (isKnown) {
      update((now) => ({ ...now, isCatalogBusy: false }));
    } else if (isPictureHeld) {
      update((now) => ({ ...now, isCatalogBusy: false, error: placeFailed }));
    } else {
      take(list, !latest().hasPicked);
      update((now) => ({ ...now, error }));
    }
  });
  const { reloadCount } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another place, or a press of “retry”, loads anew
  useEffect(() => {
    if (!isActive) return;
    showKnown();
    const control = new AbortController();
    const timer = setTimeout(() => void load(control.signal), hasLoaded.current ? catalogueDelayMs : 0);
    hasLoaded.current = true;
    return () => {
      clearTimeout(timer);
      control.abort();
    };
  }, [isActive, placeKey, reloadCount]);
}

/** The pictures of a place. With an error the list has only what is known without the archive's full answer. */
async function loadList(
  { focus, zoom }: Pick<PlaceOptions, 'focus' | 'zoom'>,
  signal: AbortSignal,
  onPartial: (partial: WaybackRelease[]) => void,
): Promise<{ list: WaybackRelease[]; error?: string }> {
  let error: string | undefined;
  const onError = (message: string) => {
    error = message;
  };
  try {
    const list = await loadImageryTimeline(focus, zoom, signal, { onError, onPartial });
    return { list, error };
  } catch {
    return { list: landsatReleases(), error: placeFailed };
  }
}
