/*
 * Turns the offset from the GPS marker to the target into a distance, an azimuth and steps along
 * north and east, or into an arrival notice. Arrival needs both a distance within arrivedM and a
 * usable marker; with an unusable one the directions stay, even at 0,00 m.
 */
import { utmDistanceAzimuth } from '../core/drawingGeometry';
import { formatCadLength, formatDistance } from '../core/format';
import { formatCadDms } from '../core/formatAngle';
import type { RingVertex } from '../core/ringVertex';
import styles from './CadPanels.module.css';
import { arrivedM } from './tools/stakeoutTool';
import type { GpsMarker } from './useCadGps';

/** Which way to walk to the target. */
export function StakeoutReadout({ target, marker }: { target: RingVertex; marker?: GpsMarker }) {
  if (!marker) return <p className={styles.stakeout}>Buscando GPS…</p>;
  // Measured from the marker to the target, so a positive dN means walking north and a positive dE
  // walking east.
  const { distM, azimuthDeg, dN, dE } = utmDistanceAzimuth(marker.position, target);
  return (
    <div className={styles.stakeout} role="status">
      <p>
        Locação
        {target.name && ` · ${target.name}`}
      </p>
      {distM <= arrivedM && marker.isUsable ? (
        <strong className={styles.arrived}>✓ NO PONTO ({formatDistance(distM)})</strong>
      ) : (
        <>
          <strong>
            {formatCadLength(distM)} · {formatCadDms(azimuthDeg)}
          </strong>
          <p>
            Vá {formatDistance(Math.abs(dN))} {dN >= 0 ? 'Norte ↑' : 'Sul ↓'} · {formatDistance(Math.abs(dE))}{' '}
            {dE >= 0 ? 'Leste →' : 'Oeste ←'}
          </p>
        </>
      )}
      <p>{marker.label}</p>
    </div>
  );
}
