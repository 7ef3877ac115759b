import { useEffect, useEffectEvent, useState } from 'react';
import { orderReleasesForTimeline, stepReleaseNumber } from './releases/releaseOrder';
import { ensureReleaseMetadata, releaseAttribution, UnknownScene } from './releases/releaseScenes';
import {
  applyReleaseMetadata,
  defaultAttribution,
  isLandsatRelease,
  sceneOfRelease,
  type WaybackRelease,
} from './releases/releases';
import type { TimelineStore } from './timelineActions';
import { learnOfReleases } from './timelineCatalogue';
import { findPair, findRelease, isComparingPair, type TimelineState } from './timelineState';
import type { ListedPlace } from './useCatalogue';

/** A service that didn't answer is asked again after this time, then after twice as long, and so on. */
const scenesRetryMs = 3000;
const mostRetryDoublings = 5;
/** When the map has moved, the date of the former place is shown for at most this long. */
const formerSceneMs = 1500;

interface DetailOptions extends Pick<TimelineStore, 'update'> {
  isOffline: boolean;
  place: ListedPlace;
  state: TimelineState;
  /** The pictures from around the year under review. */
  aroundYear: readonly WaybackRelease[];
}

/** Asks when and by whom the pictures in use were taken. */
export function useReleaseDetails({ isOffline, place, state, update, aroundYear }: DetailOptions): void {
  useMakers(isOffline ? [] : listUnnamed(state), update);
  useScenes(isOffline ? [] : listUndescribed(state, place.placeKey, aroundYear), place, update);
}

function useMakers(unnamed: readonly WaybackRelease[], update: TimelineStore['update']): void {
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
  useAborted(unnamed.map(({ itemId }) => itemId).join(), askMakers);
}

/** Asks on which day and by which sensor the pictures were taken at this place. */
function useScenes(
  undescribed: readonly WaybackRelease[],
  { placeKey, focus, zoom }: ListedPlace,
  update: TimelineStore['update'],
): void {
  const [attempt, setAttempt] = useState(0);
  const askScenes = useEffectEvent(async (signal: AbortSignal) => {
    // The details of another place are dropped first: they may be wrong here.
    const bare = undescribed.map((release) => applyReleaseMetadata(release, {}));
    const forget = setTimeout(() => {
      if (!signal.aborted) update((now) => learnOfReleases(now, bare, sceneOfRelease));
    }, formerSceneMs);
    const answers = await Promise.all(
      bare.map(async (release) => {
        const described = await ensureReleaseMetadata(release, focus, zoom, signal).catch((reason) =>
          reason instanceof UnknownScene ? release : undefined,
        );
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
    } else {
      setAttempt(0);
    }
    const news = answers.map(({ release }) => release);
    const placesRead = described.map(({ release }) => [release.releaseNumber, placeKey]);
    update((now) => ({
      ...learnOfReleases(now, news, sceneOfRelease),
      scenePlaces: { ...now.scenePlaces, ...Object.fromEntries(placesRead) },
    }));
  });
  const numbers = undescribed.map(({ releaseNumber }) => releaseNumber).join();
  useAborted(numbers && `${numbers} ${placeKey} ${zoom} ${attempt}`, askScenes);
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

/** The pictures in view whose makers aren't known. */
export function listUnnamed(state: TimelineState): WaybackRelease[] {
  const { playback, displayed } = state;
  const target = findRelease(state, playback.targetReleaseNumber);
  return listOnce([target, displayed, ...(isComparingPair(state) ? findPair(state) : [])]).filter(
    ({ attribution }) => attribution === defaultAttribution,
  );
}

/** The pictures in use whose scenes weren't read at this place. */
export function listUndescribed(
  state: TimelineState,
  placeKey: string,
  aroundYear: readonly WaybackRelease[],
): WaybackRelease[] {
  if (!state.isOpen && !state.displayed) return [];
  const { playRequested, targetReleaseNumber, loop } = state.playback;
  // While playing, the next picture is asked about in advance, so that its date is known when it appears.
  const ordered = playRequested ? orderReleasesForTimeline(state.releases) : [];
  const next = stepReleaseNumber(ordered, targetReleaseNumber, 1, loop);
  const inUse = [findRelease(state, targetReleaseNumber), findRelease(state, next), ...findPair(state)];
  return listOnce([...inUse, ...aroundYear]).filter(
    (release) => !isLandsatRelease(release) && state.scenePlaces[release.releaseNumber] !== placeKey,
  );
}

function listOnce(releases: readonly (WaybackRelease | undefined)[]): WaybackRelease[] {
  return [...new Map(releases.flatMap((release) => (release ? [[release.itemId, release]] : []))).values()];
}
