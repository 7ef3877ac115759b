import { defaultSatelliteSource, type TileSource } from '../../../platform/tiles/satelliteSource';
import { orderReleasesForTimeline, stepReleaseNumber } from '../releases/releaseOrder';
import type { WaybackRelease } from '../releases/releases';
import { releaseTileSource } from '../releases/releaseTiles';
import { findPair, findRelease, hasValidPair, isComparingPair, type TimelineState } from '../timelineState';

/** Which pictures the map shows and loads in the timeline's present state. */

const sourceOf = (release: WaybackRelease | undefined) => release && releaseTileSource(release);

/** The tiles of the picture that was asked for, or of the one that stays when that failed. */
export function chooseSource(state: TimelineState): TileSource {
  const { status, targetReleaseNumber } = state.playback;
  const wanted = status === 'error' ? state.displayed : findRelease(state, targetReleaseNumber);
  return sourceOf(wanted) ?? defaultSatelliteSource;
}

/** The tiles that the user will probably want next: playing goes on, while who steps by hand mostly goes back. */
export function choosePreloadSource(state: TimelineState): TileSource | undefined {
  if (!state.isOpen || state.isSavingPair || isComparingPair(state)) return undefined;
  const { currentReleaseNumber, loop, playRequested } = state.playback;
  const ordered = orderReleasesForTimeline(state.releases);
  const next = stepReleaseNumber(ordered, currentReleaseNumber, playRequested ? 1 : -1, loop);
  return sourceOf(findRelease(state, next));
}

/** The earlier picture of the compared pair. */
export interface ComparedSource {
  source: TileSource;
  /** Names the pair and the view for which the picture has to be painted. */
  key: string;
  isReady: boolean;
}

/** Undefined unless the later picture is on the map: the earlier one lies over a part of it. */
export function findComparedSource(state: TimelineState, viewKey: string): ComparedSource | undefined {
  const { pairComparison, playback, displayed } = state;
  const [before, after] = findPair(state);
  const isAfterShown =
    playback.currentReleaseNumber === state.after && displayed?.releaseNumber === state.after;
  if (pairComparison.phase !== 'on' || !hasValidPair(state) || !before || !after || !isAfterShown) {
    return undefined;
  }
  const source = releaseTileSource(before);
  const key = `${source.id}:${releaseTileSource(after).id}:${viewKey}`;
  return { source, key, isReady: pairComparison.paintedFor === key };
}

/** The names to print for the pictures in view. */
export function nameMakers(state: TimelineState, isComparing: boolean): string {
  if (!isComparing) return state.displayed?.attribution ?? defaultSatelliteSource.attribution;
  const makers = findPair(state).flatMap((release) => release?.attribution || []);
  return [...new Set(makers)].join(' / ') || 'Powered by Esri · World Imagery Wayback';
}
