/*
 * Shows the zoom of the resting view between a plus and a minus button, and changes it through
 * `surface.zoomTo`. It keeps no zoom of its own: a press asks the surface, and the new value comes
 * back through `useRestingView`.
 */
import { Minus, Plus } from 'lucide-react';
import { clampValue } from '../../core/clampValue';
import type { Surface } from '../../surface/surface';
import { useRestingView } from '../../surface/useSurfaceView';
import styles from './ZoomSlider.module.css';

interface ZoomSliderProps {
  surface: Surface;
  /** The slider may be left out on a low screen, since two fingers zoom as well. */
  isSpare: boolean;
}

export function ZoomSlider({ surface, isSpare }: ZoomSliderProps) {
  const { zoom } = useRestingView(surface);
  const { min, max } = surface.zoomRange;
  // In a range from 2 to 18, zoom 6 gives 4 / 16 = 0.25, a bar of 25%.
  const share = (zoom - min) / (max - min);
  return (
    <div className={`${styles.zoom} ${isSpare ? styles.spare : ''}`}>
      <button type="button" aria-label="Zoom in" title="Aproximar" onClick={() => surface.zoomTo(zoom + 1)}>
        <Plus size={20} aria-hidden="true" />
      </button>
      <div
        className={styles.track}
        aria-hidden="true"
        onPointerDown={(event) => {
          const { top, height } = event.currentTarget.getBoundingClientRect();
          // Screen pixels count downwards, hence the subtraction from 1: the top of the track is
          // the greatest zoom. In a range from 2 to 18, a press at 0.6 gives 11.6, rounded to 12.
          const pressed = clampValue(1 - (event.clientY - top) / height, 0, 1);
          surface.zoomTo(Math.round(min + (max - min) * pressed));
        }}
      >
        <span style={{ height: `${share * 100}%` }} />
      </div>
      <output aria-label="Zoom">{zoom}</output>
      <button type="button" aria-label="Zoom out" title="Afastar" onClick={() => surface.zoomTo(zoom - 1)}>
        <Minus size={20} aria-hidden="true" />
      </button>
    </div>
  );
}
