import { Minus, Plus } from 'lucide-react';
import { formatArea, formatDistance } from '../core/format';
import { SpokenOnly } from '../ui/SpokenOnly';
import { spokenName } from '../ui/spokenName';
import type { ToolFace } from './tools';
import { mapZoomRange } from './view/firstView';
import styles from './widgets.module.css';

/** A round button over the map, with its icon and a word. */
export function MapRoundButton({ face, onClick }: { face: ToolFace; onClick: () => void }) {
  const { icon: Icon, text, name = text, title = name, isPressed, isDisabled, isDanger, isSpare } = face;
  return (
    <button
      type="button"
      className={`${styles.round} ${isDanger ? styles.danger : isPressed ? styles.pressed : ''} ${isSpare ? styles.spare : ''}`}
      aria-label={spokenName(text, name)}
      title={title}
      aria-pressed={isPressed}
      disabled={isDisabled}
      // A button that deletes asks first: the second half of a double tap must not count as the answer.
      onClick={({ detail }) => (isDanger && detail > 1) || onClick()}
    >
      <Icon size={20} aria-hidden="true" />
      <span className={styles.word}>{text}</span>
    </button>
  );
}

interface ZoomSliderProps {
  zoom: number;
  onZoom: (zoom: number) => void;
  /** The slider may be left out on a low screen, since two fingers zoom as well. */
  isSpare: boolean;
}

export function ZoomSlider({ zoom, onZoom, isSpare }: ZoomSliderProps) {
  const { min, max } = mapZoomRange;
  const share = (zoom - min) / (max - min);
  return (
    <div className={`${styles.zoom} ${isSpare ? styles.spare : ''}`}>
      <button
        type="button"
        aria-label="Zoom in"
        title="Aproximar"
        onClick={() => onZoom(Math.min(max, zoom + 1))}
      >
        <Plus size={20} aria-hidden="true" />
      </button>
      <div
        className={styles.track}
        aria-hidden="true"
        onPointerDown={(event) => {
          const { top, height } = event.currentTarget.getBoundingClientRect();
          const pressed = Math.min(1, Math.max(0, 1 - (event.clientY - top) / height));
          onZoom(Math.round(min + (max - min) * pressed));
        }}
      >
        <span style={{ height: `${share * 100}%` }} />
      </div>
      <output aria-label="Zoom">{zoom}</output>
      <button
        type="button"
        aria-label="Zoom out"
        title="Afastar"
        onClick={() => onZoom(Math.max(min, zoom - 1))}
      >
        <Minus size={20} aria-hidden="true" />
      </button>
    </div>
  );
}

interface UseAreaButtonProps {
  vertexCount: number;
  areaM2: number;
  perimeterM: number;
  isBusy: boolean;
  onUse: () => void;
}

/** The one main action of the map: the drawing becomes a project. */
export function UseAreaButton({ vertexCount, areaM2, perimeterM, isBusy, onUse }: UseAreaButtonProps) {
  const missing = 3 - vertexCount;
  const isReady = missing <= 0 && !isBusy;
  return (
    <button
      type="button"
      className={styles.useArea}
      disabled={!isReady}
      // The second half of a double tap was meant for something that covered the button a moment ago.
      onClick={({ detail }) => detail < 2 && onUse()}
    >
      {isBusy ? (
        <strong>Processando…</strong>
      ) : missing > 0 ? (
        <>
          <span className={styles.dots} aria-hidden="true">
            {[0, 1, 2].map((dot) => (
              <i key={dot} className={dot < vertexCount ? styles.lit : ''} />
            ))}
          </span>
          <strong>
            Adicione {missing} ponto{missing > 1 ? 's' : ''}
          </strong>
        </>
      ) : (
        <>
          <span>
            {formatArea(areaM2)} · {formatDistance(perimeterM)} · {vertexCount} vért
          </span>
          <strong>Usar esta área →</strong>
        </>
      )}
      <SpokenOnly>Usar esta área como projeto</SpokenOnly>
    </button>
  );
}
