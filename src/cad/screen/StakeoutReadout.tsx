/*
 * Turns the GPS marker and the target into directions: distance and azimuth, then the same way
 * split into north and east. Everything is worked out from the props on each render, so it follows
 * the marker as that changes.
 */
import { utmDistanceAzimuth } from '../../core/drawingGeometry';
import { formatCadLength, formatDistance } from '../../core/format';
import { formatCadDms } from '../../core/formatAngle';
import type { RingVertex } from '../../core/ringVertex';
import { measureNavigation } from '../../platform/positionFix';
import styles from './CadPanels.module.css';
import type { GpsMarker } from './useCadGps';

/** Which way to walk to the target. */
export function StakeoutReadout({ target, marker }: { target: RingVertex; marker?: GpsMarker }) {
  if (!marker) return <p className={styles.stakeout}>Buscando GPS…</p>;
  // The sign of `dN` and `dE` picks the word and the arrow, and the size is shown without it: -3
  // and 4 read as 3 Sul and 4 Leste. Zero counts as Norte or Leste.
  const { distM, azimuthDeg, dN, dE } = utmDistanceAzimuth(marker.position, target);
  // A marker that is not usable does not count as arrived, however near it lies, but its distance
  // and direction are still shown.
  const hasArrived =
    marker.isUsable && measureNavigation(marker.position, target, marker.accuracy).hasArrived;
  return (
    <div className={styles.stakeout} role="status">
      <p>
        Locação
        {target.name && ` · ${target.name}`}
      </p>
      <strong className={hasArrived ? styles.arrived : undefined}>
        {hasArrived
          ? `✓ NO PONTO (${formatDistance(distM)})`
          : `${formatCadLength(distM)} · ${formatCadDms(azimuthDeg)}`}
      </strong>
      <p>
        Vá {formatDistance(Math.abs(dN))} {dN >= 0 ? 'Norte ↑' : 'Sul ↓'} · {formatDistance(Math.abs(dE))}{' '}
        {dE >= 0 ? 'Leste →' : 'Oeste ←'}
      </p>
      <p>{marker.label}</p>
    </div>
  );
}
