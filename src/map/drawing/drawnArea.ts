import { computePointSegmentDistance } from '../../core/geometry/segment';
import type { PublicFeature } from '../../core/publicFeature';
import type { LatLon } from '../../core/records';
import { nameCorners, type RingVertex } from '../../core/surveyFromRing';
import type { Pixel } from '../../surface/view';

export type AreaVertex = RingVertex;

/** The polygon that is being drawn; from three vertices on it is closed. */
export interface AreaDrawing {
  vertices: readonly AreaVertex[];
  selected?: number;
  /** "Limpar" was pressed once; the second press clears. */
  isClearing: boolean;
  /** The vertices as they were before each step since the map was opened, the latest last. */
  former?: readonly (readonly AreaVertex[])[];
  /** Whose outline it was before it was corrected. */
  takenFrom?: PublicFeature;
}

export const noDrawing: AreaDrawing = { vertices: [], isClearing: false };

const mostSteps = 100;

/** The drawing after a step that can be undone. A vertex that goes with a finger is one step, however often it moves. */
function takeStep(
  drawing: AreaDrawing,
  change: Pick<AreaDrawing, 'vertices' | 'selected'>,
  before = drawing.vertices,
): AreaDrawing {
  const { former = [] } = drawing;
  const isSameStep = former.at(-1) === before;
  return { ...drawing, ...change, former: isSameStep ? former : [...former, before].slice(-mostSteps) };
}

export function nameOfVertex(vertices: readonly AreaVertex[], index: number): string {
  return nameCorners(vertices)[index] ?? `P${index + 1}`;
}

/**
 * A tap adds a vertex at the end or, while one is selected, on the nearer one of its two sides; the new one is
 * selected then, so that further taps go on from it.
 */
export function addVertex(
  drawing: AreaDrawing,
  place: LatLon,
  pixelOf: (place: LatLon) => Pixel,
): AreaDrawing {
  const { vertices, selected } = drawing;
  const count = vertices.length;
  if (selected === undefined || count < 2) return takeStep(drawing, { vertices: [...vertices, place] });
  const tap = pixelOf(place);
  const corner = pixelOf(vertices[selected]!);
  const distanceToSide = (neighbour: number) => {
    const end = pixelOf(vertices[(neighbour + count) % count]!);
    return computePointSegmentDistance(tap.x, tap.y, corner.x, corner.y, end.x, end.y);
  };
  const index = distanceToSide(selected + 1) <= distanceToSide(selected - 1) ? selected + 1 : selected;
  return takeStep(drawing, { vertices: vertices.toSpliced(index, 0, place), selected: index });
}

/** Puts a vertex on the nearest side of a finished outline, and selects it. */
export function insertVertex(
  drawing: AreaDrawing,
  place: LatLon,
  pixelOf: (place: LatLon) => Pixel,
): AreaDrawing {
  const { vertices } = drawing;
  const corners = vertices.map(pixelOf);
  const tap = pixelOf(place);
  const distances = corners.map((corner, index) => {
    const end = corners[(index + 1) % corners.length]!;
    return computePointSegmentDistance(tap.x, tap.y, corner.x, corner.y, end.x, end.y);
  });
  const selected = distances.indexOf(Math.min(...distances)) + 1;
  return takeStep(drawing, { vertices: vertices.toSpliced(selected, 0, place), selected });
}

/**
 * A vertex that was moved by hand is no longer the point whose name it had: it is traced now, in the outline's zone.
 * `before` are the vertices at the start of the drag.
 */
export function moveVertex(
  drawing: AreaDrawing,
  index: number,
  { lat, lon }: LatLon,
  before = drawing.vertices,
): AreaDrawing {
  // The other hand deleted or took back a step meanwhile: the index may be another vertex by now.
  const isMoving = drawing.former?.at(-1) === before && drawing.vertices.length === before.length;
  if (drawing.vertices !== before && !isMoving) return drawing;
  const { zone } = drawing.vertices[index]!;
  const vertices = drawing.vertices.with(index, { lat, lon, ...(zone && { zone }) });
  return takeStep(drawing, { vertices }, before);
}

/** Takes the last step back: a vertex that was put, moved or deleted. Of a drawing from before a reload the last vertex goes. */
export function undoStep({ vertices, former = [], takenFrom }: AreaDrawing): AreaDrawing {
  return {
    vertices: former.at(-1) ?? vertices.slice(0, -1),
    isClearing: false,
    former: former.slice(0, -1),
    takenFrom,
  };
}

export function removeSelectedVertex(drawing: AreaDrawing): AreaDrawing {
  const { vertices, selected } = drawing;
  if (selected === undefined) return drawing;
  return takeStep(drawing, { vertices: vertices.toSpliced(selected, 1), selected: undefined });
}

/** The vertex nearest to a pixel, if a finger there can mean it. */
export function findVertexAt(
  vertices: readonly AreaVertex[],
  at: Pixel,
  pixelOf: (place: LatLon) => Pixel,
): number | undefined {
  let nearest: number | undefined;
  let nearestPx = 22;
  for (const [index, vertex] of vertices.entries()) {
    const { x, y } = pixelOf(vertex);
    const distancePx = Math.hypot(x - at.x, y - at.y);
    if (distancePx <= nearestPx) [nearest, nearestPx] = [index, distancePx];
  }
  return nearest;
}
