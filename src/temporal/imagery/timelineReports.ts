import { defaultSatelliteSource } from '../../platform/satelliteSource';
import type { WaybackRelease } from './releases/releases';
import { releaseTileSource } from './releases/releaseTiles';
import { changePlayback, endComparison, stopWaiting, type TimelineState } from './timelineState';

/** What becomes of the timeline when the map has painted a picture, or has given it up. */

/** What the map reports of the tiles that it was asked for. */
interface SourceReport {
  sourceId: string;
  /** The number of the request. */
  generation: number;
}

/** The release that has these tiles, or the picture of today; undefined for tiles that aren't known any more. */
function findBySource(
  { releases, displayed }: TimelineState,
  sourceId: string,
): WaybackRelease | 'today' | undefined {
  if (sourceId === defaultSatelliteSource.id) return 'today';
  const known = displayed ? [...releases, displayed] : releases;
  return known.find((release) => releaseTileSource(release).id === sourceId);
}

/** The comparison waits for this picture. */
const isAwaited = ({ pairComparison }: TimelineState, releaseNumber: number) =>
  pairComparison.phase === 'waiting' && pairComparison.releaseNumber === releaseNumber;

/** Notes that the map has painted a picture completely. */
export function showDisplayed(state: TimelineState, { sourceId, generation }: SourceReport): TimelineState {
  const release = findBySource(state, sourceId);
  if (!release) return state;
  if (release === 'today') {
    return { ...changePlayback(state, { type: 'CURRENT_CLEARED', generation }), displayed: undefined };
  }
  const { releaseNumber } = release;
  const shown = {
    ...changePlayback(state, { type: 'TARGET_READY', releaseNumber, generation }),
    displayed: release,
  };
  return isAwaited(state, releaseNumber) ? { ...shown, pairComparison: { phase: 'on' } } : shown;
}

const currentFailed = 'O mosaico de satélite atual não ficou pronto. A imagem histórica foi mantida.';

/** Notes that a picture could not be painted. */
export function showFailure(
  state: TimelineState,
  { sourceId, generation, message }: SourceReport & { message: string },
): TimelineState {
  const release = findBySource(state, sourceId);
  if (!release) return state;
  if (release === 'today') {
    return stopWaiting(changePlayback(state, { type: 'DEFAULT_ERROR', generation, message: currentFailed }));
  }
  const { releaseNumber } = release;
  const failed = changePlayback(state, { type: 'TARGET_ERROR', releaseNumber, generation, message });
  return isAwaited(state, releaseNumber) ? endComparison(failed) : failed;
}
