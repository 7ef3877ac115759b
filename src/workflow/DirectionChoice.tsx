/*
 * Shows in which direction the vertices run and lets the user choose the other. The direction is
 * not stored; it is derived from the vertex order, and a choice sends a reordered list to the
 * parent, whose new vertices then give the new state. If no direction can be determined, the
 * choice is locked.
 */
import { useMemo } from 'react';
import {
  detectPolygonOrientation,
  orientPolygon,
  type PolygonOrientation,
} from '../core/geometry/ringOrientation';
import type { SurveyPoint } from '../core/records';
import { Icon } from '../ui/drawing/icons';
import { Notice } from '../ui/Notice';
import styles from './DirectionChoice.module.css';

/**
 * The Record type demands a text for each orientation, so a new one fails to compile until it is
 * named here.
 */
const directionNames: Record<PolygonOrientation, string> = {
  clockwise: 'horário',
  counterclockwise: 'anti-horário',
  indeterminate: 'indeterminado',
};

/**
 * Leaves out the indeterminate state, which can be found but not chosen. The const assertion keeps
 * the directions as literal types, as orientPolygon needs an orientation and not just a string.
 */
const directionChoices = [
  { direction: 'clockwise', label: 'Horário' },
  { direction: 'counterclockwise', label: 'Anti-horário' },
] as const;

interface DirectionChoiceProps {
  vertices: SurveyPoint[];
  /** A vertex stands there twice: a notice above already says so, and what is to be done. */
  hasRepeated: boolean;
  onChangeVertices: (vertices: SurveyPoint[]) => void;
}

/** Which way round the perimeter is walked, and the choice of the other. */
export function DirectionChoice({ vertices, hasRepeated, onChangeVertices }: DirectionChoiceProps) {
  // Computed anew only when the parent passes another array, so vertices must be replaced and not
  // changed in place.
  const current = useMemo(() => detectPolygonOrientation(vertices), [vertices]);
  // Disables the fieldset and with it both buttons, neither of which is then shown as pressed. The
  // explanation is left out when hasRepeated is set.
  const isUnclear = current === 'indeterminate';
  return (
    <section className={styles.direction}>
      <Icon name="map-polygon" size={24} />
      <div>
        <h2>Sentido do perímetro</h2>
        <p aria-live="polite">Atual: {directionNames[current]}</p>
      </div>
      <fieldset aria-label="Sentido de percurso dos vértices" disabled={isUnclear}>
        {directionChoices.map(({ direction, label }) => (
          <button
            key={direction}
            type="button"
            aria-pressed={current === direction}
            onClick={() => onChangeVertices(orientPolygon(vertices, direction))}
          >
            {label}
          </button>
        ))}
      </fieldset>
      {isUnclear && !hasRepeated && (
        <Notice tone="warn">
          O sentido não pode ser definido porque o perímetro está incompleto, degenerado ou possui cruzamento.
          Reordene os vértices antes de escolher.
        </Notice>
      )}
    </section>
  );
}
