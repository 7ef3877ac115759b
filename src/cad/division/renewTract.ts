import { sidesOf, valueAround } from '../../core/geometry/ring';
import type { SurveyPoint } from '../../core/records';
import { signedRingAreaEn } from '../../core/ringGeometry';
import { joinWords } from '../../core/texts';
import type { SavedProject } from '../../project/savedProject';
import { describeGround, isAmong, isSameCorner } from './lotGround';
import { asEdit } from './lotRecords';
import { identifyCorner, type Perimeter } from './renewPerimeter';
import { hasOwnName } from './tractCorners';

/** Whether a tract's project has the outline of the latest division, and no perimeter that was changed in the project. */
export const hasDividedOutline = ({ subdivision, snapshot }: SavedProject): boolean =>
  subdivision?.ground === describeGround(snapshot.orderedVertices);

/**
 * The tract's project in which the user worked, with the outline that its lots have now. A perimeter that was changed in
 * the project stays: the list of lots says that they differ, and the user decides which of the two holds.
 */
export function renewTract(kept: SavedProject, outline: readonly SurveyPoint[]): SavedProject {
  if (!hasDividedOutline(kept) || kept.subdivision?.ground === describeGround(outline)) return asEdit(kept);
  const snapshot = { ...kept.snapshot, ...renewOutline(kept.snapshot, outline) };
  return asEdit({ ...kept, pointCount: snapshot.orderedVertices.length, snapshot });
}

function renewOutline(kept: Perimeter, outline: readonly SurveyPoint[]): Perimeter {
  const { parsedData, orderedVertices, confrontantes } = kept;
  const places = findPlaces(orderedVertices, outline);
  const points = [...parsedData.points];
  const vertices = places.map((place) => {
    const vertex = toVertex(place, points);
    const index = points.findIndex(({ id }) => id === vertex.id);
    points.splice(index < 0 ? points.length : index, 1, vertex);
    return vertex;
  });
  const ids = new Set(vertices.map(({ id }) => id));
  const formerIds = new Set(orderedVertices.map(({ id }) => id));
  const isLeftOver = (point: SurveyPoint) =>
    formerIds.has(point.id) && !ids.has(point.id) && !hasOwnName(point);
  const neighbours = orderedVertices.map((_, side) => confrontantes[side] ?? '');
  return {
    parsedData: { ...parsedData, points: points.filter((point) => !isLeftOver(point)) },
    selectedIds: [...ids],
    orderedVertices: vertices,
    confrontantes: sidesOf(places).map(([from, to]) => joinNeighbours(neighbours, from.index, to.index)),
  };
}

/** A corner of the outline, and where it belongs in the perimeter that the user has. */
interface Place {
  corner: SurveyPoint;
  /** Of the vertex that it was, or, for one that was added, of the vertex before it. */
  index: number;
  /** The vertex that it was, which may have been pulled elsewhere. */
  vertex?: SurveyPoint;
}

/** The outline's corners, running and beginning as the user's perimeter does. */
function findPlaces(vertices: readonly SurveyPoint[], outline: readonly SurveyPoint[]): Place[] {
  const isTurned = signedRingAreaEn(vertices) * signedRingAreaEn(outline) < 0;
  const ring = isTurned ? outline.toReversed() : outline;
  // A tract is known again by corners that stayed, so there is one.
  const stayed = vertices.findIndex((vertex) => isAmong(ring, vertex));
  const start = ring.findIndex((corner) => isSameCorner(corner, vertices[stayed]!)) - stayed;
  let index = -1;
  return ring.map((_, i) => {
    const corner = valueAround(ring, start + i);
    const same = vertices.findIndex((vertex) => isSameCorner(vertex, corner));
    const next = vertices[index + 1];
    const isPulled = same < 0 && next !== undefined && !isAmong(ring, next);
    if (same < 0 && !isPulled) return { corner, index };
    index = isPulled ? index + 1 : same;
    return { corner, index, vertex: vertices[index] };
  });
}

/** What has a name of its own was surveyed where it stands, and stays there when the perimeter no longer does. */
function toVertex({ corner, vertex }: Place, points: readonly SurveyPoint[]): SurveyPoint {
  if (vertex && isSameCorner(vertex, corner)) return { ...vertex, e: corner.e, n: corner.n };
  if (vertex && !hasOwnName(vertex)) return { ...corner, id: vertex.id, name: vertex.name };
  return identifyCorner(corner, points);
}

/** Who lives beyond the sides from one vertex to another, or beyond the one side on which both ends stand. */
function joinNeighbours(neighbours: readonly string[], from: number, to: number): string {
  const count = Math.max(1, (to - from + neighbours.length) % neighbours.length);
  const names = Array.from({ length: count }, (_, i) => valueAround(neighbours, from + i));
  return joinWords([...new Set(names.filter(Boolean))]);
}
