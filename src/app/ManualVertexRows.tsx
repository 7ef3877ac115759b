/*
 * Shows the entered ring as totals and as one row per vertex, with the side that follows it and
 * its internal angle. A row can be swapped for an editor; corrections and removals go up to the
 * caller, which owns the list. The sum of the angles closes the list as a check on the shape.
 */
import { useRef, useState } from 'react';
import {
  computeInternalAngles,
  computePathLength,
  formatAreaCompact,
  formatDistanceCompact,
  formatDmsCompact,
  type ManualVertex,
  vertexName,
} from '../core/manualSurvey';
import { computeRingAreaEn, computeSideAzimuth, computeSideDistance } from '../core/ringGeometry';
import { Button } from '../ui/Button';
import { Icon } from '../ui/icons';
import styles from './ManualProjectScreen.module.css';
import { VertexEditor } from './ManualVertexEntry';

export function VertexTotals({ vertices }: { vertices: ManualVertex[] }) {
  // A length of 0, as with a single vertex, shows a dash. The area waits for three vertices, since
  // fewer enclose nothing.
  const perimeter = computePathLength(vertices);
  const totals = [
    ['Vértices', vertices.length],
    ['Perímetro', perimeter > 0 ? formatDistanceCompact(perimeter) : '—'],
    ['Área aprox.', vertices.length >= 3 ? formatAreaCompact(computeRingAreaEn(vertices)) : '—'],
  ];
  return (
    <dl className={styles.totals}>
      {totals.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

interface VertexAboutProps {
  vertices: ManualVertex[];
  index: number;
  angle: number | undefined;
}

/** Where the vertex stands, and the side that leaves it. */
function VertexAbout({ vertices, index, angle }: VertexAboutProps) {
  const vertex = vertices[index]!;
  const nextIndex = (index + 1) % vertices.length;
  // The last vertex leads back to the first only from three vertices on. With two, the first row
  // shows the side to the second and the second shows none, or the same side would appear twice; a
  // lone vertex has no side.
  const next = nextIndex > 0 || vertices.length >= 3 ? vertices[nextIndex] : undefined;
  return (
    <div className={styles.about}>
      <p>
        {vertexName(vertex, index)} · E {vertex.e.toFixed(2)} · N {vertex.n.toFixed(2)}
      </p>
      {next && (
        <p className={styles.hint}>
          → {vertexName(next, nextIndex)} · {formatDistanceCompact(computeSideDistance(vertex, next))} · Az{' '}
          {formatDmsCompact(computeSideAzimuth(vertex, next))}
        </p>
      )}
      {angle !== undefined && Number.isFinite(angle) && (
        <p className={styles.hint}>∠ interno {formatDmsCompact(angle)}</p>
      )}
    </div>
  );
}

interface VertexRowsProps {
  vertices: ManualVertex[];
  zoneLabel: string | undefined;
  onChange: (index: number, vertex: ManualVertex) => void;
  onRemove: (index: number) => void;
}

export function VertexRows({ vertices, zoneLabel, onChange, onRemove }: VertexRowsProps) {
  // An index, not a vertex, so it holds only as long as the list keeps its order.
  const [editedIndex, setEditedIndex] = useState<number>();
  /** The row whose fields were closed: its button takes the focus back. */
  const closedIndex = useRef<number>(undefined);
  const close = () => {
    // Noted before the editor goes away; the ref of the row that takes its place reads it.
    closedIndex.current = editedIndex;
    setEditedIndex(undefined);
  };
  // The hooks stand above this return, as React needs the same hooks on every render.
  if (vertices.length === 0) return null;
  const angles = computeInternalAngles(vertices);
  const angleSum = angles.reduce((sum, angle) => sum + angle, 0);
  // The internal angles of a simple polygon with n vertices add up to (n − 2) · 180°: 180° for
  // three, 360° for four.
  const expectedSum = (vertices.length - 2) * 180;
  // The tolerance of 0.01° absorbs rounding. A sum that is not a number fails the comparison and
  // is shown as wrong.
  const isSimple = Math.abs(angleSum - expectedSum) < 0.01;
  return (
    <ol className={styles.rows}>
      {vertices.map((vertex, index) => {
        if (index === editedIndex) {
          return (
            <li key={index} className={styles.editor} aria-label={`Vértice ${index + 1}`}>
              <VertexEditor
                vertex={vertex}
                zoneLabel={zoneLabel}
                onSave={(corrected) => {
                  onChange(index, corrected);
                  close();
                }}
                onCancel={close}
              />
            </li>
          );
        }
        return (
          <li
            key={index}
            ref={(row) => {
              // The callback is a new function on each render, so React calls it often. Only the
              // row just closed may take the focus, and only once, hence the reset below.
              if (closedIndex.current !== index) return;
              // The first button of a row is the one for editing. Without preventScroll the page
              // could jump as the editor closes.
              row?.querySelector('button')?.focus({ preventScroll: true });
              closedIndex.current = undefined;
            }}
          >
            <span className={styles.number}>{index + 1}</span>
            <VertexAbout vertices={vertices} index={index} angle={angles[index]} />
            <Button
              variant="quiet"
              icon={<Icon name="edit" size={18} />}
              onClick={() => setEditedIndex(index)}
              aria-label={`Corrigir vértice ${index + 1}`}
            />
            <Button
              variant="quiet"
              icon={<Icon name="trash" size={18} />}
              onClick={() => {
                // A removal moves the later vertices up by one, so an editor left open could
                // suddenly stand on another vertex. Its unsaved texts are dropped.
                setEditedIndex(undefined);
                onRemove(index);
              }}
              aria-label={`Remover vértice ${index + 1}`}
            />
          </li>
        );
      })}
      {angles.length > 0 && (
        <li className={isSimple ? styles.sum : styles.wrongSum}>
          <span>
            Σ ângulos internos {formatDmsCompact(angleSum)} / {expectedSum}°
          </span>
          {/* Sides that cross give another sum. */}
          <Icon name={isSimple ? 'check-circle' : 'alert-triangle'} size={18} strokeWidth={2} />
        </li>
      )}
    </ol>
  );
}
