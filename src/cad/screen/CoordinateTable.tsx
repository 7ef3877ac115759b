/*
 * Lists the UTM east and north of an entity's vertices, with two decimals each. The entity is the
 * one selected or else the perimeter polygon found for the given view; with neither, nothing is
 * drawn. At most 500 vertices become rows, and a footnote counts the rest.
 */
import { formatDecimal } from '../../core/format';
import { projectRing, zoneOfRing } from '../../core/ringMeasures';
import type { SurfaceView } from '../../surface/view';
import { useBackGesture } from '../../ui/hooks/useBackGesture';
import { type EditorState, findEntity } from '../state/editorState';
import { findPerimeterPolygon } from '../state/findOutline';
import styles from './CadPanels.module.css';

/** More rows than anybody reads would only hold the screen up. */
const mostRows = 500;

interface CoordinateTableProps {
  state: EditorState;
  view: SurfaceView;
  onClose: () => void;
}

/** The vertices of the selected entity, or of the perimeter. */
export function CoordinateTable({ state, view, onClose }: CoordinateTableProps) {
  // Two or more selected entities count as none: the table then falls back to the perimeter.
  const selected = state.selection.length === 1 ? findEntity(state, state.selection[0]) : undefined;
  const entity = selected ?? findPerimeterPolygon(state, view);
  // Stands before the early return because React needs the same hooks in each render; without an
  // entity it gets no handler.
  useBackGesture(entity && onClose);
  if (!entity) return null;

  // The zone below is taken from all vertices, not just the rows shown, so cutting the list cannot
  // change it.
  const { vertices } = entity;
  // With 512 vertices this is 12 and the footnote says +12; with 500 or fewer it is not above zero
  // and no footnote appears.
  const more = vertices.length - mostRows;
  return (
    <section className={`${styles.panel} ${styles.table}`} aria-label="Coordenadas (UTM)">
      <h2>Coordenadas (UTM)</h2>
      <table>
        <thead>
          <tr>
            <th>Vért.</th>
            <th>E</th>
            <th>N</th>
          </tr>
        </thead>
        <tbody>
          {projectRing(vertices.slice(0, mostRows), zoneOfRing(vertices)).map(({ e, n }, i) => (
            <tr key={i}>
              <td>{vertices[i]?.name || `V${i + 1}`}</td>
              <td>{formatDecimal(e, 2)}</td>
              <td>{formatDecimal(n, 2)}</td>
            </tr>
          ))}
        </tbody>
      </table>
      {more > 0 && <p className={styles.footnote}>… +{more}</p>}
    </section>
  );
}
