import { memo } from 'react';
import { countOf } from '../core/format';
import type { PlanePoint } from '../core/geometry/ring';
import type { SurveyPoint } from '../core/records';
import styles from './PolygonPreview.module.css';
import { placeLabels } from './placeLabels';

const width = 320;
const height = 220;
const drawnWidth = 264;
const drawnHeight = 164;

/** Up to here each vertex has a large dot. */
const fewVertices = 24;
/** Of a longer ring only some vertices are marked: more names find no room. */
const mostMarks = 80;

/** Where each vertex stands in the drawing, north up and the ring in the middle. */
export function placeInPreview(vertices: readonly SurveyPoint[]): PlanePoint[] {
  const eastings = findRange(vertices.map(({ e }) => e));
  const northings = findRange(vertices.map(({ n }) => n));
  const scale = Math.min(drawnWidth / eastings.extent, drawnHeight / northings.extent);
  return vertices.map(({ e, n }) => ({
    x: roundToTenth(width / 2 + (e - eastings.middle) * scale),
    y: roundToTenth(height / 2 - (n - northings.middle) * scale),
  }));
}

function findRange(values: readonly number[]): { middle: number; extent: number } {
  const min = values.reduce((least, value) => Math.min(least, value), Infinity);
  const max = values.reduce((most, value) => Math.max(most, value), -Infinity);
  return { middle: (min + max) / 2, extent: max - min || 1 };
}

function roundToTenth(value: number): number {
  return Math.round(value * 10) / 10;
}

interface PolygonPreviewProps {
  vertices: SurveyPoint[];
  title?: string;
}

/** A small drawing of the ring in its present order. */
export const PolygonPreview = memo(function PolygonPreview({
  vertices,
  title = 'Prévia do polígono',
}: PolygonPreviewProps) {
  if (vertices.length < 2) return null;
  const places = placeInPreview(vertices);
  // Where the ring is crowded some vertices go without: their neighbours' names tell which they are.
  const step = Math.ceil(places.length / mostMarks);
  const named = places.flatMap((place, index) =>
    index % step === 0 ? { ...place, name: `P${index + 1}` } : [],
  );
  const labels = placeLabels({ frame: { width, height }, points: named });
  return (
    <figure className={styles.preview}>
      <figcaption>
        <strong>{title}</strong>
        <span>{countOf(vertices.length, 'vértice')} · fecha em P1</span>
      </figcaption>
      <svg viewBox={`0 0 ${width} ${height}`} aria-hidden="true">
        {places.length >= 3 && (
          <polygon points={places.map(({ x, y }) => `${x},${y}`).join(' ')} className={styles.ring} />
        )}
        {named.map(({ x, y, name }, index) => (
          <circle
            key={name}
            cx={x}
            cy={y}
            r={index === 0 ? 5 : places.length > fewVertices ? 2 : 3.5}
            className={index === 0 ? styles.first : styles.dot}
          />
        ))}
        {labels.map(({ x, y, lines }) => (
          <text key={lines[0]} x={x} y={y}>
            {lines[0]}
          </text>
        ))}
      </svg>
    </figure>
  );
});
