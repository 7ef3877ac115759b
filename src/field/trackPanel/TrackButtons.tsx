/*
 * Shows the buttons for a track, choosing one of two sets by whether a recording is running. The
 * state comes from the shared field state, so the buttons change with it and hold nothing of their
 * own. Some actions go up through callbacks, namely starting, stopping and using the track as an
 * area, while pausing, marking, taking photos and opening a sheet act directly. All buttons are
 * drawn by one common component.
 */
import { Camera, Download, type LucideIcon, MapPin, Square } from 'lucide-react';
import type { LatLon } from '../../core/records';
import { spokenName } from '../../ui/spokenName';
import { updateField, useFieldState } from '../fieldState';
import { captureFieldPhoto } from '../photos/fieldPhotos';
import { toggleTrackPause } from '../track/recordingButtons';
import styles from './TrackPanel.module.css';
import { markTrackVertex } from './trackArea';

export interface TrackButtonsProps {
  /** Where a photo stands while no position is known. */
  mapCenter: () => LatLon;
  /** The map's main action is another one. */
  hasArea?: boolean;
  /**
   * Serves both ways: the stop button calls it while recording, and the continue button calls it
   * for a kept track.
   */
  onToggleRecording: () => void;
  onUseAsArea: () => void;
}

/** What can be done while a track is recorded, or with the one that is kept. `onDone` folds the latter. */
export function TrackButtons(props: TrackButtonsProps & { onDone: () => void }) {
  const isRecording = useFieldState((field) => field.isRecording);
  return (
    <div className={styles.buttons}>
      {isRecording ? <RecordingButtons {...props} /> : <KeptTrackButtons {...props} />}
    </div>
  );
}

/**
 * Pausing changes the set: the pause button turns into the one to continue, and the mark button
 * disappears until recording goes on. Stop and photo stay available throughout.
 */
function RecordingButtons({ mapCenter, onToggleRecording }: TrackButtonsProps) {
  const isPaused = useFieldState((field) => field.isPaused);
  const marks = useFieldState((field) => field.marks);
  // Only the phone's own recorder can pause.
  const canPause = useFieldState((field) => field.nativeState !== undefined);
  return (
    <>
      {canPause && (
        <TrackButton
          label={isPaused ? 'Continuar gravação da trilha' : 'Pausar gravação da trilha'}
          onClick={toggleTrackPause}
        >
          {isPaused ? 'Continuar' : 'Pausar'}
        </TrackButton>
      )}
      <TrackButton icon={Square} label="Parar gravação da trilha" tone="danger" onClick={onToggleRecording}>
        Parar
      </TrackButton>
      <PhotoButton mapCenter={mapCenter} />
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

function KeptTrackButtons(props: TrackButtonsProps & { onDone: () => void }) {
  // Without an area yet, using the track as one is the highlighted action; once hasArea is set,
  // the button loses that tone.
  const { mapCenter, hasArea = false, onUseAsArea, onToggleRecording, onDone } = props;
  return (
    <>
      <TrackButton
        label={spokenName('Usar como área', 'Usar trilha como área')}
        tone={hasArea ? undefined : 'main'}
        onClick={() => {
          // The panel is folded first, then the track is handed over as an area.
          onDone();
          onUseAsArea();
        }}
      >
        Usar como área
      </TrackButton>
      <TrackButton label="Continuar gravando a trilha" onClick={onToggleRecording}>
        Continuar
      </TrackButton>
      <PhotoButton mapCenter={mapCenter} />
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

/**
 * An empty list gives false, which React draws as nothing, so no (0) appears beside the label.
 */
function Count({ items }: { items: readonly unknown[] }) {
  return items.length > 0 && <span className={styles.count}> ({items.length})</span>;
}

interface TrackButtonProps {
  icon?: LucideIcon;
  /**
   * Becomes the accessible name in place of the visible text, so it should say the full action
   * where the button shows only a short word.
   */
  label: string;
  tone?: 'main' | 'danger';
  onClick: () => void;
  children: React.ReactNode;
}

function TrackButton({ icon: Icon, label, tone, onClick, children }: TrackButtonProps) {
  // The type keeps a click from submitting a surrounding form. Without a tone only the base class
  // applies.
  return (
    <button
      type="button"
      className={`${styles.button} ${tone ? styles[tone] : ''}`}
      aria-label={label}
      data-taps="once"
      onClick={onClick}
    >
      {Icon && <Icon size={16} aria-hidden />}
      {children}
    </button>
  );
}

/**
 * Used in both sets, so photos can be added during a recording and afterwards. The map centre is
 * asked for at the click, not while drawing, so it is the centre at that moment.
 */
function PhotoButton({ mapCenter }: Pick<TrackButtonsProps, 'mapCenter'>) {
  const photos = useFieldState((field) => field.photos);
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
