/*
 * Shows the running length of the draft and, once the draft counts as closed, its area, or a
 * warning instead of the area where sides cross.
 */
import { entityLengthM } from '../core/drawingGeometry';
import { formatCadArea, formatCadLength } from '../core/format';
import { computeRingArea } from '../core/ringMeasures';
import styles from './CadPanels.module.css';
import { hasCrossingSides } from './division/crossingSides';
import { type EditorState, isDraftClosed } from './editorState';

/** Length and area of what is being drawn. */
export function MeasureChip({ state }: { state: EditorState }) {
  const closed = isDraftClosed(state);
  const lengthM = entityLengthM({ vertices: state.draft, closed });
  // Stays 0 for an open draft, which leaves the length alone in the chip.
  const areaM2 = closed ? computeRingArea(state.draft) : 0;
  if (lengthM === 0 && areaM2 === 0) return null;
  const area = closed && hasCrossingSides(state.draft) ? '⚠ Os lados se cruzam' : formatCadArea(areaM2);
  return (
    <p className={styles.chip} role="status">
      {areaM2 > 0 && `${area} · `}
      {formatCadLength(lengthM)}
    </p>
  );
}
