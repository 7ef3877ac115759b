import type { GpsFixQuality } from '../platform/positionFix';
import { useFieldState } from './fieldState';
import styles from './GpsStatusChip.module.css';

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
