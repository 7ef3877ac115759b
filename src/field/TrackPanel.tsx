import { ChevronDown, ChevronUp } from 'lucide-react';
import { useState } from 'react';
import { formatDistance } from '../core/format';
import type { TrackProfile } from '../platform/trackRecorder';
import { type FieldState, useFieldState } from './fieldState';
import { TrackButtons, type TrackButtonsProps } from './TrackButtons';
import styles from './TrackPanel.module.css';
import { formatElapsed } from './trackLabels';

interface TrackPanelProps extends TrackButtonsProps {
  /** Field mode, or no network. */
  isOffline: boolean;
  /** A finished track then takes no more room than its line of text. */
  isFolded?: boolean;
}

const leastHeightPx = 700;

/** The recording and the track that it left, above the map. A kept track is one line until it is opened. */
export function TrackPanel({ isOffline, isFolded = false, ...buttons }: TrackPanelProps) {
  const state = useFieldState((field) => field);
  const { isRecording, track } = state;
  // What can be done with a walk is wanted when it ends; on a low screen it would cover the walk itself.
  const [isOpen, setOpen] = useState(false);
  const [wasRecording, setWasRecording] = useState(isRecording);
  if (wasRecording !== isRecording) {
    setWasRecording(isRecording);
    setOpen(wasRecording && window.innerHeight >= leastHeightPx);
  }
  if (state.isRecordedElsewhere) return <TrackElsewhere />;
  if (!isRecording && track.points.length === 0) return null;
  return (
    <section className={styles.panel} aria-label="Trilha GPS" data-map-control>
      {isRecording && <RecordingStatus state={state} isOffline={isOffline} />}
      {!isRecording && isFolded && <KeptTrackStatus state={state} />}
      {!isRecording && !isFolded && (
        <button
          type="button"
          className={styles.fold}
          aria-label={`${isOpen ? 'Recolher' : 'Abrir'} a trilha ${listFigures(state).join(' ')}`}
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          <KeptTrackStatus state={state} />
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

function RecordingStatus({ state, isOffline }: { state: FieldState; isOffline: boolean }) {
  const { isPaused, profile } = state;
  return (
    <p className={styles.status}>
      <span className={`${styles.dot} ${isPaused ? styles.paused : styles.running}`} />
      <strong>{isPaused ? 'Pausada' : 'Gravando'}</strong>
      <Accuracy state={state} />
      {isOffline && <span>offline ✓</span>}
      <Figures state={state} />
      <span>{profileLabels[profile]}</span>
    </p>
  );
}

const KeptTrackStatus = ({ state }: { state: FieldState }) => (
  <span className={styles.status}>
    <span className={styles.dot} />
    <strong>Trilha</strong>
    <Figures state={state} />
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

const Figures = ({ state }: { state: FieldState }) =>
  listFigures(state).map((figure, index) => <span key={index}>{figure}</span>);

/** The track as it is drawn and exported; only the clock of the phone's recorder runs on while nobody walks. */
function listFigures({ track: { points, lengthM, walkedMs }, nativeState }: FieldState): string[] {
  const elapsed = formatElapsed(Math.max(walkedMs, nativeState?.elapsedMs ?? 0));
  return [formatDistance(lengthM), elapsed, `${points.length} pts`];
}

function Accuracy({ state: { nativeState, accuracy, quality } }: { state: FieldState }) {
  const metres = nativeState?.lastAccuracy ?? (quality?.usable ? accuracy : undefined);
  if (metres == null) return null;
  const satellites = nativeState?.lastSatellites === undefined ? '' : ` · ${nativeState.lastSatellites} sat`;
  return (
    <span>
      ± {Math.round(metres)} m{satellites}
    </span>
  );
}
