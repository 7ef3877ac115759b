import { memo } from 'react';
import { countOf } from '../../core/format/format';
import type { PlanePoint } from '../../core/geometry/ring';
import type { SurveyPoint } from '../../core/records';
import { fitOutline } from './fitOutline';
import styles from './PolygonPreview.module.css';
import { markerRadius, placeLabels } from './placeLabels';

const frame = { width: 320, height: 220 };
/** What the ring fills at most. */
const room = { width: 264, height: 164 };

/** Up to here each vertex has a large dot. */
const fewVertices = 24;
const largeDot = 3.5;
const smallDot = 2;
/** Of a longer ring only some vertices are marked: more names find no room. */
const mostMarks = 80;

/** Where each vertex stands in the drawing, north up and the ring in the middle. */
export function placeInPreview(vertices: readonly SurveyPoint[]): PlanePoint[] {
  return fitOutline(vertices, frame, room).points.map(({ x, y }) => ({
    x: roundToTenth(x),
    y: roundToTenth(y),
  }));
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
  const labels = placeLabels({ frame, points: named });
  const dotRadius = places.length > fewVertices ? smallDot : largeDot;
  return (
    <figure className={styles.preview}>
      <figcaption>
        <strong>{title}</strong>
        <span>{countOf(vertices.length, 'vértice')} · fecha em P1</span>
      </figcaption>
      <svg viewBox={`0 0 ${frame.width} ${frame.height}`} aria-hidden="true">
        {places.length >= 3 && (
          <polygon points={places.map(({ x, y }) => `${x},${y}`).join(' ')} className={styles.ring} />
        )}
        {named.map(({ x, y, name }, index) => (
          <circle
            key={name}
            cx={x}
            cy={y}
            r={index === 0 ? markerRadius : dotRadius}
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
