/*
 * Draws a ring of survey points as a small SVG with labels P1, P2 and so on. Coordinates are first
 * fitted to the drawing; the vertices that get a mark are then chosen from the fitted places,
 * since whether marks touch depends on the scale. The outline still runs through every vertex,
 * marked or not.
 */
import { memo } from 'react';
import type { SurveyPoint } from '../core/records';
import styles from './PolygonPreview.module.css';

const width = 320;
const height = 140;
/**
 * Leaves 24 units free on each side, room for the label above a vertex and the dot below it.
 */
const drawnWidth = 272;
const drawnHeight = 92;

/** Up to here every vertex has its mark, even where marks touch. */
const fewVertices = 40;
const markWidth = 20;
/**
 * From the label's top at y - 18 to the dot's bottom at y + 5.
 */
const markHeight = 23;

interface Place {
  x: number;
  y: number;
}

/** Where each vertex stands in the drawing, north up and the ring in the middle. */
export function placeInPreview(vertices: readonly SurveyPoint[]): Place[] {
  const eastings = findRange(vertices.map(({ e }) => e));
  const northings = findRange(vertices.map(({ n }) => n));
  // One scale for both axes keeps the shape true. A square of 100 m gets min(2.72, 0.92) = 0.92
  // and spans x 114 to 206, y 24 to 116.
  const scale = Math.min(drawnWidth / eastings.extent, drawnHeight / northings.extent);
  return vertices.map(({ e, n }) => ({
    x: roundToTenth(width / 2 + (e - eastings.middle) * scale),
    y: roundToTenth(height / 2 - (n - northings.middle) * scale),
  }));
}

function findRange(values: readonly number[]): { middle: number; extent: number } {
  const min = values.reduce((least, value) => Math.min(least, value), Infinity);
  const max = values.reduce((most, value) => Math.max(most, value), -Infinity);
  // Equal values would give an extent of 0 and an infinite scale, so 1 takes its place.
  return { middle: (min + max) / 2, extent: max - min || 1 };
}

/** Which vertices get a mark. In a crowded ring only those do that cover none before them. */
export function listMarkedVertices(places: readonly Place[]): number[] {
  const marked: number[] = [];
  places.forEach(({ x, y }, index) => {
    // Compared with marked vertices only: in a crowded ring with x 100, 110 and 125 at one y, the
    // second is skipped and the third marked.
    const coversOther = marked.some(
      (other) => Math.abs(places[other]!.x - x) < markWidth && Math.abs(places[other]!.y - y) < markHeight,
    );
    if (places.length <= fewVertices || !coversOther) marked.push(index);
  });
  return marked;
}

function roundToTenth(value: number): number {
  return Math.round(value * 10) / 10;
}

/** A small drawing of the ring in its present order. */
export const PolygonPreview = memo(function PolygonPreview({ vertices }: { vertices: SurveyPoint[] }) {
  if (vertices.length < 2) return null;
  const places = placeInPreview(vertices);
  return (
    <figure className={styles.preview}>
      <figcaption>
        <strong>Prévia do polígono</strong>
        <span>{vertices.length} vértices · fecha em P1</span>
      </figcaption>
      <svg viewBox={`0 0 ${width} ${height}`} aria-hidden="true">
        <path d="M24 47H296M24 70H296M24 93H296" className={styles.guides} />
        {places.length >= 3 && (
          <polygon points={places.map(({ x, y }) => `${x},${y}`).join(' ')} className={styles.ring} />
        )}
        {listMarkedVertices(places).map((index) => (
          <VertexMark key={index} place={places[index]!} label={`P${index + 1}`} />
        ))}
      </svg>
    </figure>
  );
});

function VertexMark({ place: { x, y }, label }: { place: Place; label: string }) {
  return (
    <>
      <circle cx={x} cy={y} r={5} className={styles.dot} />
      <circle cx={x} cy={y} r={2} className={styles.centre} />
      <rect x={x - markWidth / 2} y={y - 18} width={markWidth} height={13} rx={3} className={styles.label} />
      <text x={x} y={y - 10}>
        {label}
      </text>
    </>
  );
}
