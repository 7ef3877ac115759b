import { useEffect } from 'react';
import type { GpsFixQuality } from '../platform/device/positionFix';
import styles from './FieldNotices.module.css';
import { type FieldNotice, hideFieldNotice, hideLocationError, useFieldState } from './fieldState';

/** Why there is no position, and what the field tools last did. A tap closes either. */
export function FieldNotices() {
  const locationError = useFieldState((field) => field.locationError);
  const notice = useFieldState((field) => field.notice);
  return (
    <>
      {locationError && (
        <button
          type="button"
          className={`${styles.notice} ${styles.error}`}
          data-map-control
          onClick={hideLocationError}
        >
          <strong>Localização indisponível</strong>
          <span>{locationError}</span>
          <span>Toque para fechar</span>
        </button>
      )}
      {notice && <PassingNotice notice={notice} />}
    </>
  );
}

function PassingNotice({ notice }: { notice: FieldNotice }) {
  useEffect(() => {
    // The same text told again has its whole time again.
    const timer = setTimeout(hideFieldNotice, notice.lastsMs);
    return () => clearTimeout(timer);
  }, [notice]);
  return (
    <button type="button" className={styles.notice} data-map-control data-passing onClick={hideFieldNotice}>
      <span role="status">{notice.text}</span>
    </button>
  );
}

const levelColors: Record<GpsFixQuality['level'], string> = {
  high: '#4ade80',
  field: '#4ade80',
  moderate: '#60a5fa',
  approximate: '#fbbf24',
  bad: '#fbbf24',
};

/** How far the shown position can be trusted, or what keeps it away. */
export function GpsStatusChip() {
  const isLocating = useFieldState((field) => field.isLocating);
  const message = useFieldState((field) => field.gpsMessage);
  const quality = useFieldState((field) => field.quality);
  const isRecording = useFieldState((field) => field.isRecording);
  const { label, level } = message ? ({ label: message, level: 'bad' } as const) : (quality ?? {});
  if (!isLocating || !label || !level) return null;
  // The recording's own line tells how sure a good position is.
  if (isRecording && !message && quality?.usable) return null;
  return (
    <p className={styles.chip} style={{ color: levelColors[level] }} role="status">
      <span className={`${styles.dot} ${message ? styles.searching : ''}`} />
      {label}
    </p>
  );
}
