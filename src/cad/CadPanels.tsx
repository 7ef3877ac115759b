/*
 * Renders three read-only panels of the editor: the size of the draft, the way to a stakeout
 * target and a table of UTM coordinates. Each one works from its props alone, holds no state and
 * leaves measuring, projecting and formatting to the core functions. The chip and the table return
 * null when they have nothing to show, so a caller can mount them unconditionally. The readout
 * renders in each case, if only a line that waits for a position.
 */
import { entityLengthM, formatCadDms, formatCadLength, utmDistanceAzimuth } from '../core/drawingGeometry';
import { formatCadArea, formatDecimal, formatDistance } from '../core/format';
import type { LatLon } from '../core/records';
import { computeRingArea, projectRing, type RingVertex } from '../core/surveyFromRing';
import styles from './CadPanels.module.css';
import { findPerimeterPolygon } from './cadModel';
import { hasCrossingSides } from './division/crossingSides';
import { type EditorState, findEntity, isDraftClosed } from './editorState';
import type { GpsMarker } from './useCadGps';

/** Length and area of what is being drawn. */
export function MeasureChip({ state }: { state: EditorState }) {
  const closed = isDraftClosed(state);
  const lengthM = entityLengthM({ vertices: state.draft, closed });
  // An open draft has no area, so 0 stands in for it and keeps the area text out of the chip
  // below.
  const areaM2 = closed ? computeRingArea(state.draft) : 0;
  if (lengthM === 0 && areaM2 === 0) return null;
  // A ring whose sides cross has no meaningful area, so the warning takes the place of the number;
  // the length stays.
  const area = closed && hasCrossingSides(state.draft) ? '⚠ Os lados se cruzam' : formatCadArea(areaM2);
  return (
    <p className={styles.chip} role="status">
      {areaM2 > 0 && `${area} · `}
      {formatCadLength(lengthM)}
    </p>
  );
}

/**
 * In metres and inclusive: at 0.3 the target still counts as reached.
 */
const arrivedM = 0.3;

/** Which way to walk to the target. */
export function StakeoutReadout({ target, marker }: { target: RingVertex; marker?: GpsMarker }) {
  if (!marker) return <p className={styles.stakeout}>Buscando GPS…</p>;
  // The differences run from the marker to the target. Their sign picks the word and the arrow and
  // the number is shown without it, so a dN of -2.5 reads as 2,50 m Sul.
  const { distM, azimuthDeg, dN, dE } = utmDistanceAzimuth(marker.position, target);
  return (
    <div className={styles.stakeout} role="status">
      <p>
        Locação
        {target.name && ` · ${target.name}`}
      </p>
      {distM <= arrivedM ? (
        <strong className={styles.arrived}>✓ NO PONTO ({formatDistance(distM)})</strong>
      ) : (
        <>
          <strong>
            {formatCadLength(distM)} · {formatCadDms(azimuthDeg)}
          </strong>
          <p>
            Vá {formatDistance(Math.abs(dN))} {dN >= 0 ? 'Norte ↑' : 'Sul ↓'} · {formatDistance(Math.abs(dE))}{' '}
            {dE >= 0 ? 'Leste →' : 'Oeste ←'}
          </p>
        </>
      )}
      <p>{marker.label}</p>
    </div>
  );
}

/** More rows than anybody reads would only hold the screen up. */
const mostRows = 500;

/** The vertices of the selected entity, or of the perimeter. */
export function CoordinateTable({ state, lookedAt }: { state: EditorState; lookedAt: LatLon }) {
  // With no selection, several entities or an id that is not found, the table falls back to the
  // perimeter.
  const selected = state.selection.length === 1 ? findEntity(state, state.selection[0]) : undefined;
  const entity = selected ?? findPerimeterPolygon(state.drawing, lookedAt);
  if (!entity) return null;

  // Zero or negative up to 500 vertices; 512 vertices give 12 and the footnote "… +12".
  const more = entity.vertices.length - mostRows;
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
          {projectRing(entity.vertices)
            .slice(0, mostRows)
            .map(({ e, n }, i) => (
              <tr key={i}>
                <td>{entity.vertices[i]?.name || `V${i + 1}`}</td>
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
