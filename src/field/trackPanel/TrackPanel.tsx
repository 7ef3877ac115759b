import { ChevronDown, ChevronUp } from 'lucide-react';
import { useState } from 'react';
import { formatDistance } from '../../core/format/format';
import { formatAccuracy } from '../../platform/device/positionFix';
import type { TrackProfile } from '../../platform/device/trackRecorder';
import { isLowScreen } from '../../surface/freeGround';
import { useFieldState } from '../fieldState';
import { formatElapsed } from '../track/track';
import { TrackButtons, type TrackButtonsProps } from './TrackButtons';
import styles from './TrackPanel.module.css';

interface TrackPanelProps extends TrackButtonsProps {
  /** Field mode, or no network. */
  isOffline: boolean;
  /** A finished track then takes no more room than its line of text. */
  isFolded?: boolean;
}

/** The recording and the track that it left, above the map. A kept track is one line until it is opened. */
export function TrackPanel({ isOffline, isFolded = false, ...buttons }: TrackPanelProps) {
  const isRecording = useFieldState((field) => field.isRecording);
  const isRecordedElsewhere = useFieldState((field) => field.isRecordedElsewhere);
  const hasTrack = useFieldState((field) => field.track.points.length > 0);
  const figures = useFigures();
  // What can be done with a walk is wanted when it ends; on a low screen it would cover the walk itself.
  const [isOpen, setOpen] = useState(false);
  const [wasRecording, setWasRecording] = useState(isRecording);
  if (wasRecording !== isRecording) {
    setWasRecording(isRecording);
    setOpen(wasRecording && !isLowScreen());
  }
  if (isRecordedElsewhere) return <TrackElsewhere />;
  if (!isRecording && !hasTrack) return null;
  return (
    <section className={styles.panel} aria-label="Trilha GPS" data-map-control>
      {isRecording && <RecordingStatus figures={figures} isOffline={isOffline} />}
      {!isRecording && isFolded && <KeptTrackStatus figures={figures} />}
      {!isRecording && !isFolded && (
        <button
          type="button"
          className={styles.fold}
          aria-label={`${isOpen ? 'Recolher' : 'Abrir'} a trilha ${figures.join(' ')}`}
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          <KeptTrackStatus figures={figures} />
          {isOpen ? <ChevronUp size={20} aria-hidden /> : <ChevronDown size={20} aria-hidden />}
        </button>
      )}
      {(isRecording || (isOpen && !isFolded)) && <TrackButtons {...buttons} onDone={() => setOpen(false)} />}
    </section>
  );
}

const profileLabels: Record<TrackProfile, string> = {
  precise: 'Preciso',
  economy: 'Economia',
  field: 'Campo',
};

function RecordingStatus({ figures, isOffline }: { figures: readonly string[]; isOffline: boolean }) {
  const isPaused = useFieldState((field) => field.isPaused);
  const profile = useFieldState((field) => field.profile);
  return (
    <p className={styles.status}>
      <span className={`${styles.dot} ${isPaused ? styles.paused : styles.running}`} />
      <strong>{isPaused ? 'Pausada' : 'Gravando'}</strong>
      <Accuracy />
      {isOffline && <span>offline ✓</span>}
      <Figures figures={figures} />
      <span>{profileLabels[profile]}</span>
    </p>
  );
}

const KeptTrackStatus = ({ figures }: { figures: readonly string[] }) => (
  <span className={styles.status}>
    <span className={styles.dot} />
    <strong>Trilha</strong>
    <Figures figures={figures} />
  </span>
);

/** While another window records, this one has neither the track's figures nor its buttons. */
function TrackElsewhere() {
  return (
    <section className={styles.panel} aria-label="Trilha GPS" data-map-control>
      <p className={styles.status}>
        <span className={`${styles.dot} ${styles.running}`} />
        <strong>Trilha sendo gravada em outra janela</strong>
      </p>
    </section>
  );
}

const Figures = ({ figures }: { figures: readonly string[] }) =>
  figures.map((figure, index) => <span key={index}>{figure}</span>);

/** The track as it is drawn and exported; only the clock of the phone's recorder runs on while nobody walks. */
function useFigures(): string[] {
  const { points, lengthM, walkedMs } = useFieldState((field) => field.track);
  const recordedMs = useFieldState((field) => field.nativeState?.elapsedMs ?? 0);
  const elapsed = formatElapsed(Math.max(walkedMs, recordedMs));
  return [formatDistance(lengthM), elapsed, `${points.length} pts`];
}

function Accuracy() {
  const nativeState = useFieldState((field) => field.nativeState);
  const accuracy = useFieldState((field) => field.accuracy);
  const quality = useFieldState((field) => field.quality);
  const metres = nativeState?.lastAccuracy ?? (quality?.usable ? accuracy : undefined);
  if (metres == null) return null;
  const satellites = nativeState?.lastSatellites === undefined ? '' : ` · ${nativeState.lastSatellites} sat`;
  return (
    <span>
      {formatAccuracy(metres)}
      {satellites}
    </span>
  );
}
