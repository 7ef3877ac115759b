/*
 * Shows the number of vertices, the perimeter and the approximate area, each worked out anew from
 * the list. The component is memoized on the array itself, so a list changed in place would leave
 * the old figures standing.
 */
import { memo } from 'react';
import { formatAreaCompact, formatDistanceCompact } from '../core/format/format';
import { computePathLength, computeRingAreaEn } from '../core/geometry/ringGeometry';
import { isCrossedRing } from '../core/geometry/ringOrientation';
import { fewestVertices, type ManualVertex } from '../core/survey/manualSurvey';
import styles from './VertexTotals.module.css';

/**
 * The count is checked first, so the test for crossed sides and the area get a list long enough to
 * form a ring. Crossed sides show a word instead of a misleading number.
 */
function describeArea(vertices: readonly ManualVertex[]): string {
  if (vertices.length < fewestVertices) return '—';
  return isCrossedRing(vertices) ? 'inválida' : formatAreaCompact(computeRingAreaEn(vertices));
}

/** What the typed vertices enclose so far. */
export const VertexTotals = memo(function VertexTotals({ vertices }: { vertices: ManualVertex[] }) {
  // A length of 0, as when all vertices share one spot, is shown as a dash.
  const perimeter = computePathLength(vertices);
  const totals = [
    ['Vértices', vertices.length],
    ['Perímetro', perimeter > 0 ? formatDistanceCompact(perimeter) : '—'],
    ['Área aprox.', describeArea(vertices)],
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
});
