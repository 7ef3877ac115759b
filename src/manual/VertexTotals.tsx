import { formatAreaCompact, formatDistanceCompact } from '../core/format';
import type { ManualVertex } from '../core/manualSurvey';
import { computePathLength, computeRingAreaEn } from '../core/ringGeometry';
import styles from './VertexTotals.module.css';

/** What the typed vertices enclose so far. */
export function VertexTotals({ vertices }: { vertices: ManualVertex[] }) {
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
