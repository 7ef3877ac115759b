/*
 * Chooses what the badge over the map says, from the timeline alone and without state of its own.
 * A comparison that is ready comes first and shows two bare dates; otherwise the displayed picture
 * is named, followed by notes on what is loading or has failed. Without either, nothing is
 * rendered.
 */
import { formatDay } from '../../../core/dates';
import { dateOfRelease, type WaybackRelease } from '../releases/releases';
import { findPair } from '../timelineState';
import type { ImageryTimeline } from '../useImageryTimeline';
import styles from './ImageryBadge.module.css';
import { dayOfPicture, describeAcquisition, shortAcquisition } from './timelineTexts';

/** Tells over the map that an old picture is shown, with its date; with the dates of both while two are compared. */
export function ImageryBadge({ imagery }: { imagery: ImageryTimeline }) {
  const { displayed, isComparing, isBuffering, playback, comparison } = imagery;
  const [earlier, later] = findPair(imagery);
  // Until the earlier picture is painted the later one fills the map.
  if (isComparing && comparison?.isReady) {
    return (
      <p className={`${styles.badge} ${styles.pair}`} role="status" data-map-control>
        <strong>{shortAcquisition(earlier)}</strong>
        <strong>{shortAcquisition(later)}</strong>
      </p>
    );
  }
  // Checked after the comparison, which therefore shows its dates even if `displayed` is unset.
  if (!displayed) return null;
  // Without a target the timeline is on its way back to the current mosaic. The text is used only
  // while `isBuffering`.
  const next =
    playback.targetReleaseNumber === undefined ? 'Restaurando mosaico atual…' : 'Preparando próxima imagem…';
  return (
    <p className={styles.badge} role="status" data-map-control>
      <span>
        Imagem histórica · <DateOf release={displayed} />
      </span>
      {isBuffering && <small>{next}</small>}
      {isComparing && (
        <small>
          {`Preparando a imagem ${earlier?.acquisitionDate ? `de ${shortAcquisition(earlier)}` : 'anterior'}…`}
        </small>
      )}
      {playback.error && <small className={styles.error}>{playback.error}</small>}
    </p>
  );
}

/**
 * A mosaic gets its description without a prefix; other pictures say whether their day is that of
 * capture or of publication.
 */
function DateOf({ release }: { release: WaybackRelease }) {
  const { kind } = dayOfPicture(release);
  if (kind === 'mosaic') return <strong>{describeAcquisition(release)}</strong>;
  return (
    <>
      {kind === 'taken' ? 'aquisição' : 'publicação'} <strong>{formatDay(dateOfRelease(release))}</strong>
    </>
  );
}
