import { useEffect, useEffectEvent, useRef } from 'react';
import type { LatLon } from '../../core/records';
import { isLandsatRelease, landsatReleases, type WaybackRelease } from './releases/releases';
import { loadImageryTimeline } from './releases/wayback';
import type { TimelineStore } from './timelineActions';
import { type CatalogueAnswer, placeFailed, showFirst, takeAnswer } from './timelineCatalogue';
import type { TimelineState } from './timelineState';

/** The place whose pictures are listed. */
export interface ListedPlace {
  placeKey: string;
  focus: LatLon;
  zoom: number;
}

interface CatalogueOptions extends TimelineStore {
  isActive: boolean;
  place: ListedPlace;
  state: TimelineState;
}

/** The list of another place is loaded when the map has rested for this long. */
const catalogueDelayMs = 450;

/** Keeps the list of the place's pictures loaded while the timeline is open. */
export function useCatalogue({ isActive, place, state, latest, update }: CatalogueOptions): void {
  const { placeKey } = place;
  /** The whole lists of the places that were looked at. */
  const known = useRef(new Map<string, readonly WaybackRelease[]>());
  const hasLoaded = useRef(false);

  const showKnown = useEffectEvent(() => {
    const list = known.current.get(placeKey);
    if (list) update((now) => takeAnswer(now, { list }, { placeKey, isKnown: true, isPictureHeld: false }));
  });
  const load = useEffectEvent(async (signal: AbortSignal) => {
    const isKnown = known.current.has(placeKey);
    // If a picture is selected already, it stays on the map until the whole list of the new place is known.
    const isPictureHeld = latest().playback.targetReleaseNumber !== undefined;
    update((now) => ({ ...now, isCatalogBusy: !isKnown, error: undefined }));
    const showPartial = (partial: WaybackRelease[]) => {
      if (signal.aborted || isKnown || isPictureHeld) return;
      update((now) => showFirst(now, partial, placeKey));
    };
    const answer = await loadList(place, signal, showPartial);
    if (signal.aborted) return;
    const { list, error } = answer;
    if (error === undefined && !list.every(isLandsatRelease)) known.current.set(placeKey, list);
    update((now) => takeAnswer(now, answer, { placeKey, isKnown, isPictureHeld }));
  });
  const { reloadCount } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another place, or a press of “retry”, loads anew
  useEffect(() => {
    if (!isActive) {
      // A list that was being loaded isn't awaited any more.
      update((now) =>
        now.isCatalogBusy || now.isListPartial ? { ...now, isCatalogBusy: false, isListPartial: false } : now,
      );
      return;
    }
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

async function loadList(
  { focus, zoom }: ListedPlace,
  signal: AbortSignal,
  onPartial: (partial: WaybackRelease[]) => void,
): Promise<CatalogueAnswer> {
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
