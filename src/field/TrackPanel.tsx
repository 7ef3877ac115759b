import { Camera, ChevronDown, ChevronUp, Download, type LucideIcon, MapPin, Square } from 'lucide-react';
import { useRef, useState } from 'react';
import { formatDistance } from '../core/format';
import type { LatLon } from '../core/records';
import type { TrackProfile } from '../platform/trackRecorder';
import { spokenName } from '../ui/spokenName';
import { captureFieldPhoto } from './fieldPhotos';
import { type FieldState, updateField, useFieldState } from './fieldState';
import { toggleTrackPause } from './recordingButtons';
import styles from './TrackPanel.module.css';
import { markTrackVertex } from './trackArea';
import { formatElapsed } from './trackLabels';

interface TrackPanelProps {
  /** Field mode, or no network. */
  isOffline: boolean;
  /** Where a photo stands while no position is known. */
  mapCenter: () => LatLon;
  /** A finished track then takes no more room than its line of text. */
  isFolded?: boolean;
  /** The map's main action is another one. */
  hasArea?: boolean;
  onToggleRecording: () => void;
  onUseAsArea: () => void;
}

const profileLabels: Record<TrackProfile, string> = {
  precise: 'Preciso',
  economy: 'Economia',
  field: 'Campo',
};

/** The track as it is drawn and exported; only the clock of the phone's recorder runs on while nobody walks. */
function describeTrack({ track: { points, lengthM, walkedMs }, nativeState }: FieldState) {
  const elapsed = formatElapsed(Math.max(walkedMs, nativeState?.elapsedMs ?? 0));
  return [formatDistance(lengthM), elapsed, `${points.length} pts`];
}

const leastHeightPx = 700;
const doubleTapMs = 600;
const fingerWidthPx = 40;

/**
 * Ignores the second half of a double tap: it would press again, or press what has come under the finger meanwhile.
 */
function useSingleTaps() {
  const last = useRef({ atMs: Number.NEGATIVE_INFINITY, x: 0, y: 0 });
  return (event: React.MouseEvent) => {
    const { clientX: x, clientY: y, timeStamp: atMs } = event;
    const { current } = last;
    const isSecond =
      atMs - current.atMs < doubleTapMs && Math.hypot(x - current.x, y - current.y) < fingerWidthPx;
    if (isSecond) event.stopPropagation();
    else last.current = { atMs, x, y };
  };
}

/** The recording and the track that it left, above the map. A kept track is one line until it is opened. */
export function TrackPanel(props: TrackPanelProps) {
  const { isOffline, isFolded = false } = props;
  const state = useFieldState((field) => field);
  const { isRecording, isPaused, track, profile } = state;
  // What can be done with a walk is wanted when it ends; on a low screen it would cover the walk itself.
  const [isOpen, setOpen] = useState(false);
  const [wasRecording, setWasRecording] = useState(isRecording);
  if (wasRecording !== isRecording) {
    setWasRecording(isRecording);
    setOpen(wasRecording && window.innerHeight >= leastHeightPx);
  }
  const dropSecondTap = useSingleTaps();
  if (state.isRecordedElsewhere) return <TrackElsewhere />;
  if (!isRecording && !track.points.length) return null;
  const isRunning = isRecording && !isPaused;
  const word = isRunning ? 'Gravando' : isRecording ? 'Pausada' : 'Trilha';
  const dotClass = `${styles.dot} ${isPaused ? styles.paused : ''} ${isRunning ? styles.running : ''}`;
  const areButtonsShown = isRecording || (isOpen && !isFolded);
  const status = (
    <>
      <span className={dotClass} />
      <strong>{word}</strong>
      {isRecording && <Accuracy state={state} />}
      {isRecording && isOffline && <span>offline ✓</span>}
      {describeTrack(state).map((figure, index) => (
        <span key={index}>{figure}</span>
      ))}
      {isRecording && <span>{profileLabels[profile]}</span>}
    </>
  );
  return (
    <section className={styles.panel} aria-label="Trilha GPS" data-map-control>
      {isRecording || isFolded ? (
        <p className={styles.status}>{status}</p>
      ) : (
        <button
          type="button"
          className={styles.fold}
          aria-label={`${isOpen ? 'Recolher' : 'Abrir'} a trilha ${describeTrack(state).join(' ')}`}
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          <span className={styles.status}>{status}</span>
          {isOpen ? <ChevronUp size={20} aria-hidden /> : <ChevronDown size={20} aria-hidden />}
        </button>
      )}
      {areButtonsShown && (
        <div className={styles.buttons} onClickCapture={dropSecondTap}>
          {isRecording ? (
            <RecordingButtons {...props} state={state} />
          ) : (
            <KeptTrackButtons {...props} state={state} onDone={() => setOpen(false)} />
          )}
        </div>
      )}
    </section>
  );
}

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

type ButtonsProps = TrackPanelProps & { state: FieldState };

function PhotoButton({ mapCenter, state: { photos } }: ButtonsProps) {
  return (
    <TrackButton
      icon={Camera}
      label="Tirar foto georreferenciada no percurso"
      onClick={() => captureFieldPhoto(mapCenter())}
    >
      Foto
      <Count items={photos} />
    </TrackButton>
  );
}

function RecordingButtons(props: ButtonsProps) {
  const { isPaused, marks, nativeState } = props.state;
  return (
    <>
      {/* Only the phone's own recorder can pause. */}
      {nativeState && (
        <TrackButton
          label={isPaused ? 'Continuar gravação da trilha' : 'Pausar gravação da trilha'}
          onClick={toggleTrackPause}
        >
          {isPaused ? 'Continuar' : 'Pausar'}
        </TrackButton>
      )}
      <TrackButton
        icon={Square}
        label="Parar gravação da trilha"
        tone="danger"
        onClick={props.onToggleRecording}
      >
        Parar
      </TrackButton>
      <PhotoButton {...props} />
      {!isPaused && (
        <TrackButton
          icon={MapPin}
          label={spokenName('Marco', 'Marcar vértice (canto da divisa) na posição atual')}
          tone="main"
          onClick={markTrackVertex}
        >
          Marco
          <Count items={marks} />
        </TrackButton>
      )}
    </>
  );
}

function KeptTrackButtons(props: ButtonsProps & { onDone: () => void }) {
  const { hasArea = false, onUseAsArea, onToggleRecording, onDone } = props;
  return (
    <>
      <TrackButton
        label={spokenName('Usar como área', 'Usar trilha como área')}
        tone={hasArea ? undefined : 'main'}
        onClick={() => {
          onDone();
          onUseAsArea();
        }}
      >
        Usar como área
      </TrackButton>
      <TrackButton label="Continuar gravando a trilha" onClick={onToggleRecording}>
        Continuar
      </TrackButton>
      <PhotoButton {...props} />
      <TrackButton
        icon={Download}
        label="Exportar trilha (GPX, KML, DXF, SHP)"
        onClick={() => updateField({ sheet: 'export' })}
      >
        Exportar
      </TrackButton>
      <TrackButton label="Descartar trilha" onClick={() => updateField({ sheet: 'discard' })}>
        Descartar
      </TrackButton>
    </>
  );
}

function Count({ items }: { items: readonly unknown[] }) {
  return items.length > 0 && <span className={styles.count}> ({items.length})</span>;
}

interface TrackButtonProps {
  icon?: LucideIcon;
  label: string;
  tone?: 'main' | 'danger';
  onClick: () => void;
  children: React.ReactNode;
}

function TrackButton({ icon: Icon, label, tone, onClick, children }: TrackButtonProps) {
  return (
    <button
      type="button"
      className={`${styles.button} ${tone ? styles[tone] : ''}`}
      aria-label={label}
      onClick={onClick}
    >
      {Icon && <Icon size={16} aria-hidden />}
      {children}
    </button>
  );
}
