/*
 * Chooses between three views of the timeline's state: both dates once a comparison is ready, one
 * date with notes on what is loading or failed, or nothing when no historical picture is
 * displayed. It keeps no state and changes nothing.
 */
import styles from './ImageryBadge.module.css';
import { dateOfRelease, isLandsatRelease, type WaybackRelease } from './releases';
import { findRelease } from './timelineState';
import { describeAcquisition, shortAcquisition } from './timelineTexts';
import type { ImageryTimeline } from './useImageryTimeline';

/** Says over the map that the ground is seen as it was, and when; of two pictures beside each other both. */
export function ImageryBadge({ imagery }: { imagery: ImageryTimeline }) {
  const { displayed, isComparing, isBuffering, playback, before, after, comparison } = imagery;
  const [left, right] = [before, after].map((number) => shortAcquisition(findRelease(imagery, number)));
  // Only tells whether a capture day is known; without one the waiting note says "anterior"
  // instead of a date.
  const earlier = findRelease(imagery, before)?.acquisitionDate;
  // Until the earlier picture is painted the later one fills the map.
  if (isComparing && comparison?.isReady) {
    return (
      <p className={`${styles.badge} ${styles.pair}`} role="status" data-map-control>
        <strong>{left}</strong>
        <strong>{right}</strong>
      </p>
    );
  }
  if (!displayed) return null;
  // A picture still displayed without a target means that the map is returning to the current
  // imagery.
  const next =
    playback.targetReleaseNumber === undefined ? 'Restaurando mosaico atual…' : 'Preparando próxima imagem…';
  return (
    <p className={styles.badge} role="status" data-map-control>
      <span>
        Imagem histórica · <DateOf release={displayed} />
      </span>
      {isBuffering && <small>{next}</small>}
      {isComparing && <small>{`Preparando a imagem ${earlier ? `de ${left}` : 'anterior'}…`}</small>}
      {playback.error && <small className={styles.error}>{playback.error}</small>}
    </p>
  );
}

function DateOf({ release }: { release: WaybackRelease }) {
  // A mosaic has no single day to turn round. For others 2021-06-15 becomes 15/06/2021, and the
  // word before it tells which kind of date it is.
  if (isLandsatRelease(release)) return <strong>{describeAcquisition(release)}</strong>;
  return (
    <>
      {release.acquisitionDate ? 'aquisição' : 'publicação'}{' '}
      <strong>{dateOfRelease(release).split('-').reverse().join('/')}</strong>
    </>
  );
}
