/*
 * Shows a status line over the map while a historical image is displayed and no comparison is
 * running, with its date, what is loading and any playback error.
 */
import styles from './ImageryBadge.module.css';
import { dateOfRelease } from './releases';
import type { ImageryTimeline } from './useImageryTimeline';

/** Says over the map that the ground is seen as it was, and when. */
export function ImageryBadge({ imagery }: { imagery: ImageryTimeline }) {
  const { displayed, isComparing, isBuffering, playback } = imagery;
  if (!displayed || isComparing) return null;
  const kind = displayed.acquisitionDate ? 'aquisição' : 'publicação';
  // Turns year-first into day-first: 2021-08-05 is shown as 05/08/2021.
  const date = dateOfRelease(displayed).split('-').reverse().join('/');
  // Without a target release, playback is on its way back to the current mosaic.
  const next =
    playback.targetReleaseNumber === undefined ? 'Restaurando mosaico atual…' : 'Preparando próxima imagem…';
  return (
    <p className={styles.badge} role="status" data-map-control>
      <span>
        Imagem histórica · {kind} <strong>{date}</strong>
      </span>
      {isBuffering && <small>{next}</small>}
      {playback.error && <small className={styles.error}>{playback.error}</small>}
    </p>
  );
}
