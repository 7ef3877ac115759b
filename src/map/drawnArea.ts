import { computePointSegmentDistance } from '../core/geometry/segment';
import type { LatLon } from '../core/records';
import type { RingVertex } from '../core/surveyFromRing';
import type { Pixel } from '../surface/view';

export type AreaVertex = RingVertex;

/** The polygon that is being drawn; from three vertices on it is closed. */
export interface AreaDrawing {
  vertices: readonly AreaVertex[];
  selected?: number;
  /** "Limpar" was pressed once; the second press clears. */
  isClearing: boolean;
}

export const noDrawing: AreaDrawing = { vertices: [], isClearing: false };

export function nameOfVertex(vertices: readonly AreaVertex[], index: number): string {
  return vertices[index]?.name || `P${index + 1}`;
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
  if (selected === undefined || count < 2) return { ...drawing, vertices: [...vertices, place] };
  const tap = pixelOf(place);
  const corner = pixelOf(vertices[selected]!);
  const distanceToSide = (neighbour: number) => {
    const end = pixelOf(vertices[(neighbour + count) % count]!);
    return computePointSegmentDistance(tap.x, tap.y, corner.x, corner.y, end.x, end.y);
  };
  const index = distanceToSide(selected + 1) <= distanceToSide(selected - 1) ? selected + 1 : selected;
  return { ...drawing, vertices: vertices.toSpliced(index, 0, place), selected: index };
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
  return { ...drawing, vertices: vertices.toSpliced(selected, 0, place), selected };
}

/** A vertex that was moved by hand is no longer the point whose name it had: it is traced now, in the outline's zone. */
export function moveVertex(drawing: AreaDrawing, index: number, { lat, lon }: LatLon): AreaDrawing {
  const { zone } = drawing.vertices[index]!;
  return { ...drawing, vertices: drawing.vertices.with(index, { lat, lon, ...(zone && { zone }) }) };
}

export function removeLastVertex({ vertices }: AreaDrawing): AreaDrawing {
  return { vertices: vertices.slice(0, -1), isClearing: false };
}

export function removeSelectedVertex(drawing: AreaDrawing): AreaDrawing {
  const { vertices, selected } = drawing;
  if (selected === undefined) return drawing;
  return { ...drawing, vertices: vertices.toSpliced(selected, 1), selected: undefined };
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
