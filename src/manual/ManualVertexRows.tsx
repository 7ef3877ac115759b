/*
 * Lists the vertices with their sides and internal angles, and swaps one row for editing fields
 * while it is corrected. The list object owns both the vertices and the texts being edited; the
 * rows just call its open, edit, save, cancel and remove. Rendering is skipped unless the
 * vertices, the edited row or the zone label change, so an update must bring a new array or object
 * to become visible. When the fields close, the focus is led back to the row through a ref. A last
 * line compares the sum of the angles with the expected one.
 */
import { memo, useEffect, useId, useMemo, useRef } from 'react';
import { formatCoordinate, formatDistanceCompact } from '../core/format/format';
import { formatDmsCompact } from '../core/format/formatAngle';
import {
  computeInternalAngles,
  computeSideAzimuth,
  computeSideDistance,
} from '../core/geometry/ringGeometry';
import { detectPolygonOrientation } from '../core/geometry/ringOrientation';
import { type ManualVertex, vertexName } from '../core/survey/manualSurvey';
import { Button } from '../ui/Button';
import { Icon } from '../ui/drawing/icons';
import styles from './ManualVertexRows.module.css';
import type { VertexTexts } from './manualFields';
import type { VertexList } from './useVertexList';
import { VertexFields } from './VertexFields';

interface VertexRowsProps {
  list: VertexList;
  zoneLabel: string | undefined;
}

/**
 * Hundreds of rows, which aren't rendered again while the next vertex is typed. What they call of the list depends on
 * nothing else either.
 */
export const ManualVertexRows = memo(
  AllVertexRows,
  (before, after) =>
    before.list.vertices === after.list.vertices &&
    before.list.edited === after.list.edited &&
    before.zoneLabel === after.zoneLabel,
);

function AllVertexRows({ list, zoneLabel }: VertexRowsProps) {
  const { vertices, edited } = list;
  /** The row whose fields were just closed: the focus goes back to its button. */
  const closedIndex = useRef<number>(undefined);
  // Notes the row before saving or cancelling, because the focus is moved as soon as the plain row
  // is back in place. If saving leaves the fields open, the noted index simply waits until they
  // close.
  const close = (how: () => void) => () => {
    closedIndex.current = edited?.index;
    how();
  };
  // Runs as a ref callback when the row gets its plain content back. The first button in it is the
  // one for correcting.
  const takeFocusBack = (index: number) => (row: HTMLLIElement | null) => {
    if (closedIndex.current !== index) return;
    // Without `preventScroll` the browser could scroll the list to the button.
    row?.querySelector('button')?.focus({ preventScroll: true });
    // The callback is a new function in each render and is therefore called again; without this
    // reset it would keep pulling the focus to the row.
    closedIndex.current = undefined;
  };
  // Not again with each letter that is typed into a row's fields.
  const isSound = useMemo(() => detectPolygonOrientation(vertices) !== 'indeterminate', [vertices]);
  // Stands after the hooks, since React needs the same hooks in each render, with or without
  // vertices.
  if (vertices.length === 0) return null;
  // Can be empty, in which case `angles[index]` is undefined: the rows then show no angle and the
  // sum is left out.
  const angles = computeInternalAngles(vertices);
  return (
    <ol className={styles.rows}>
      {vertices.map((vertex, index) =>
        index === edited?.index ? (
          <li key={index} className={styles.editor} aria-label={`Vértice ${index + 1}`}>
            <VertexEditor
              texts={edited.texts}
              onEdit={list.edit}
              zoneLabel={zoneLabel}
              onSave={close(list.save)}
              onCancel={close(list.cancel)}
            />
          </li>
        ) : (
          <li key={index} ref={takeFocusBack(index)}>
            <span className={styles.number}>{index + 1}</span>
            <VertexAbout vertex={vertex} vertices={vertices} index={index} angle={angles[index]} />
            <Button
              variant="quiet"
              icon={<Icon name="edit" size={18} />}
              onClick={() => list.open(index)}
              aria-label={`Corrigir vértice ${index + 1}`}
            />
            <Button
              variant="quiet"
              icon={<Icon name="trash" size={18} />}
              data-taps="once"
              onClick={() => list.remove(index)}
              aria-label={`Remover vértice ${index + 1}`}
            />
          </li>
        ),
      )}
      {angles.length > 0 && <AngleSum angles={angles} isSound={isSound} />}
    </ol>
  );
}

interface VertexAboutProps {
  vertex: ManualVertex;
  vertices: ManualVertex[];
  index: number;
  /**
   * Not shown if undefined or not finite.
   */
  angle: number | undefined;
}

/** The coordinates of a vertex, the side to the next one, and the angle between its sides. */
function VertexAbout({ vertex, vertices, index, angle }: VertexAboutProps) {
  // Wraps round at the end: of four vertices, the one at index 3 leads to (3 + 1) % 4 = 0, the
  // closing side.
  const nextIndex = (index + 1) % vertices.length;
  // With two vertices the first shows its side to the second, but the second shows none, since the
  // way back would be the same side again. A single vertex would point to itself and shows none
  // either.
  const next = nextIndex > 0 || vertices.length >= 3 ? vertices[nextIndex] : undefined;
  return (
    <div className={styles.about}>
      <p>
        {vertexName(vertex, index)} · E&nbsp;{formatCoordinate(vertex.e)} · N&nbsp;
        {formatCoordinate(vertex.n)}
      </p>
      {next && (
        <p className={styles.side}>
          → {vertexName(next, nextIndex)} · {formatDistanceCompact(computeSideDistance(vertex, next))} ·
          Az&nbsp;
          {formatDmsCompact(computeSideAzimuth(vertex, next))}
        </p>
      )}
      {angle !== undefined && Number.isFinite(angle) && (
        <p className={styles.side}>∠ interno {formatDmsCompact(angle)}</p>
      )}
    </div>
  );
}

interface VertexEditorProps {
  texts: VertexTexts;
  onEdit: (change: Partial<VertexTexts>) => void;
  zoneLabel: string | undefined;
  onSave: () => void;
  onCancel: () => void;
}

/** The fields in place of a listed vertex, to correct it. */
function VertexEditor({ texts, onEdit, zoneLabel, onSave, onCancel }: VertexEditorProps) {
  // No onError is passed to the fields, so Enter does nothing while they hold no valid vertex. The
  // vertex they hand over is ignored as well, because the list saves from the texts it holds
  // itself.
  const eastId = useId();
  // The id stays the same while the fields are mounted, so the focus is set once on opening and
  // not after each letter.
  useEffect(() => document.getElementById(eastId)?.focus(), [eastId]);
  return (
    <VertexFields
      texts={texts}
      onEdit={onEdit}
      zoneLabel={zoneLabel}
      eastId={eastId}
      onVertex={onSave}
      renderButtons={(save) => (
        <>
          <Button onClick={onCancel}>Cancelar</Button>
          <Button variant="primary" disabled={!save} onClick={save}>
            Salvar
          </Button>
        </>
      )}
    />
  );
}

/** The right sum alone proves nothing: some outlines whose sides cross have it, too. */
function AngleSum({ angles, isSound }: { angles: readonly number[]; isSound: boolean }) {
  // Four corners of 90° give 360°, and the expected value is (4 − 2) × 180 = 360°. Colour, icon
  // and warning follow `isSound`, not a comparison of these two numbers.
  const sum = angles.reduce((total, angle) => total + angle, 0);
  return (
    <li className={isSound ? styles.sum : styles.wrongSum}>
      <div>
        Σ ângulos internos {formatDmsCompact(sum)} / {(angles.length - 2) * 180}°
        {!isSound && <p>Há lados que se cruzam ou vértices repetidos: confira a ordem.</p>}
      </div>
      <Icon name={isSound ? 'check-circle' : 'alert-triangle'} size={18} strokeWidth={2} />
    </li>
  );
}
