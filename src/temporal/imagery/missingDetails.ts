import { orderReleasesForTimeline, stepReleaseNumber } from './releaseOrder';
import { defaultAttribution, isLandsatRelease, type WaybackRelease } from './releases';
import { findPair, findRelease, isComparingPair, type TimelineState } from './timelineState';

/** Of which pictures the archive has still to be asked something. */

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
