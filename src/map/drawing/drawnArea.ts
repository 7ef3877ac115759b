import type { PublicFeature } from '../../core/earth/publicFeature';
import { sidesOf, valueAround } from '../../core/geometry/ring';
import { nearestOnSegment } from '../../core/geometry/segment';
import type { LatLon } from '../../core/records';
import { nameCorners, type RingVertex } from '../../core/survey/ringVertex';
import { type Pixel, type PixelOf, pixelDistance } from '../../surface/view';

/** The polygon that is being drawn; from three vertices on it is closed. */
export interface AreaDrawing {
  vertices: readonly RingVertex[];
  selected?: number;
  /** "Limpar" was pressed once; the second press clears. */
  isClearing: boolean;
  /** The vertices as they were before each step since the map was opened, the latest last. */
  former?: readonly (readonly RingVertex[])[];
  /** The property whose outline is being corrected. */
  takenFrom?: PublicFeature;
}

export const noDrawing: AreaDrawing = { vertices: [], isClearing: false };

export function nameOfVertex(vertices: readonly RingVertex[], index: number): string {
  return nameCorners(vertices)[index] ?? `P${index + 1}`;
}

const distanceToSide = (tap: Pixel, from: Pixel, to: Pixel) =>
  pixelDistance(tap, nearestOnSegment(tap, from, to));

/**
 * Adds a vertex at the end or, while one is selected, on the nearer of its two sides. There the new one is selected, so
 * that the next tap goes on from it.
 */
export function addVertex(drawing: AreaDrawing, place: LatLon, pixelOf: PixelOf): AreaDrawing {
  const { vertices, selected } = drawing;
  if (selected === undefined || vertices.length < 2) {
    return takeStep(drawing, { vertices: [...vertices, place] });
  }
  const tap = pixelOf(place);
  const corner = pixelOf(valueAround(vertices, selected));
  const distanceTo = (neighbour: number) =>
    distanceToSide(tap, corner, pixelOf(valueAround(vertices, neighbour)));
  const index = distanceTo(selected + 1) <= distanceTo(selected - 1) ? selected + 1 : selected;
  return takeStep(drawing, { vertices: vertices.toSpliced(index, 0, place), selected: index });
}

const mostUndoSteps = 100;

/** The drawing after a step that can be undone. */
function takeStep(drawing: AreaDrawing, change: Pick<AreaDrawing, 'vertices' | 'selected'>): AreaDrawing {
  const { former = [], vertices } = drawing;
  return { ...drawing, ...change, former: [...former, vertices].slice(-mostUndoSteps) };
}

/** Puts a vertex on the nearest side of a finished outline, and selects it. */
export function insertVertex(drawing: AreaDrawing, place: LatLon, pixelOf: PixelOf): AreaDrawing {
  const { vertices } = drawing;
  const tap = pixelOf(place);
  const distances = sidesOf(vertices.map(pixelOf)).map(([from, to]) => distanceToSide(tap, from, to));
  const selected = distances.indexOf(Math.min(...distances)) + 1;
  return takeStep(drawing, { vertices: vertices.toSpliced(selected, 0, place), selected });
}

/**
 * A vertex that was moved by hand is no longer the point whose name it had: it is traced now, in the outline's zone.
 * `before` are the vertices at the start of the drag, which is one step, however often the vertex moves.
 */
export function moveVertex(
  drawing: AreaDrawing,
  index: number,
  { lat, lon }: LatLon,
  before = drawing.vertices,
): AreaDrawing {
  const hasBegun = drawing.former?.at(-1) === before && drawing.vertices.length === before.length;
  // If a vertex was deleted or a step undone during the drag, the index may mean another vertex.
  if (!hasBegun && drawing.vertices !== before) return drawing;
  const zone = before[index]?.zone;
  const vertices = drawing.vertices.with(index, { lat, lon, ...(zone && { zone }) });
  return hasBegun ? { ...drawing, vertices } : takeStep(drawing, { vertices });
}

/**
 * Undoes the last step. A drawing from before a reload has no steps: it loses its last vertex, but not if it is the
 * outline of a property, which nobody drew here.
 */
export function undoStep({ vertices, former = [], takenFrom }: AreaDrawing): AreaDrawing {
  return {
    vertices: former.at(-1) ?? (takenFrom ? vertices : vertices.slice(0, -1)),
    isClearing: false,
    former: former.slice(0, -1),
    takenFrom,
  };
}

/** Whether undoing would change anything. */
export const canUndo = (drawing: AreaDrawing) =>
  drawing.vertices.length > 0 && undoStep(drawing).vertices !== drawing.vertices;

export function removeSelectedVertex(drawing: AreaDrawing): AreaDrawing {
  const { vertices, selected } = drawing;
  if (selected === undefined) return drawing;
  return takeStep(drawing, { vertices: vertices.toSpliced(selected, 1), selected: undefined });
}

/** A tap this near to a vertex means it. */
const vertexReachPx = 22;

/** The vertex nearest to a pixel, if it is within a finger's reach. */
export function findVertexAt(
  vertices: readonly RingVertex[],
  at: Pixel,
  pixelOf: PixelOf,
): number | undefined {
  let nearest: number | undefined;
  let nearestPx = vertexReachPx;
  for (const [index, vertex] of vertices.entries()) {
    const distancePx = pixelDistance(pixelOf(vertex), at);
    if (distancePx <= nearestPx) [nearest, nearestPx] = [index, distancePx];
  }
  return nearest;
}
