import { beginRingAt, sidesOf } from '../core/geometry/ring';
import type { ImportedBoundary, SurveyPoint } from '../core/records';
import { carryConfrontantes } from '../core/survey/confrontantes';
import type { OpenProject } from './openProject';

/** What the user changes in the open project's perimeter, and in the points that it is chosen from. */

/** Neighbour texts follow their sides when the perimeter changes; those of a side that returns come back with it. */
export function changeVertexOrder(project: OpenProject, vertices: SurveyPoint[]): OpenProject {
  const { orderedVertices, confrontantes, parsedData } = project;
  const sides = rememberSides(project);
  const known = [...(parsedData?.boundaries ?? []), ...sides.values()];
  const left = project.past.order.length > 0 ? project.past.order : orderedVertices.map(({ id }) => id);
  const present = new Set(vertices.map(({ id }) => id));
  return {
    ...project,
    orderedVertices: vertices,
    confrontantes: carryConfrontantes(orderedVertices, vertices, confrontantes, known),
    past: {
      sides,
      order: insertAsBefore(
        vertices.map(({ id }) => id),
        left,
        (id) => !present.has(id),
      ),
    },
  };
}

function rememberSides({ orderedVertices, confrontantes, past }: OpenProject): Map<string, ImportedBoundary> {
  const sides = new Map(past.sides);
  sidesOf(orderedVertices).forEach(([{ id: fromPointId }, { id: toPointId }], index) => {
    const key = JSON.stringify([fromPointId, toPointId].sort());
    const confrontante = confrontantes[index];
    // An empty text is noted too, or the file's neighbour would come back with its side.
    if (confrontante !== undefined) sides.set(key, { fromPointId, toPointId, confrontante });
  });
  return sides;
}

/** The ring with returning vertices where they stood: behind the nearest one before them that is still there. */
function insertAsBefore(
  ring: readonly string[],
  past: readonly string[],
  isReturning: (id: string) => boolean,
): string[] {
  const place = new Map(past.map((id, index) => [id, index]));
  const places = ring.flatMap((id) => place.get(id) ?? []);
  const forward = sidesOf(places).filter(([position, next]) => next > position).length;
  // The user may have turned the perimeter round since; it still begins at the same vertex.
  const isTurned = forward < places.length / 2;
  const order = isTurned ? beginAt(past.toReversed(), ring[0]!) : past;
  const here = new Set(ring);
  /** The returning vertices by the one that they stand behind; without any, they begin the ring. */
  const behind = new Map<string | undefined, string[]>();
  let anchor: string | undefined;
  for (const id of order) {
    if (here.has(id)) anchor = id;
    else if (isReturning(id)) behind.set(anchor, [...(behind.get(anchor) ?? []), id]);
  }
  return [...(behind.get(undefined) ?? []), ...ring.flatMap((id) => [id, ...(behind.get(id) ?? [])])];
}

function beginAt(ring: readonly string[], first: string): string[] {
  return beginRingAt(ring, Math.max(0, ring.indexOf(first)));
}

/**
 * Points ticked one by one follow in the order of the taps. Several that were chosen together, such as those that a
 * search shows, find their places between the others while these still stand as they were surveyed.
 */
function joinPoints(
  ring: readonly string[],
  added: readonly string[],
  surveyed: readonly string[],
): string[] {
  const place = new Map(surveyed.map((id, index) => [id, index]));
  const places = ring.map((id) => place.get(id) ?? -1);
  const isAsSurveyed = places.every((position, index) => position > (places[index - 1] ?? -1));
  if (added.length < 2 || !isAsSurveyed) return [...ring, ...added];
  const all = new Set([...ring, ...added]);
  return surveyed.filter((id) => all.has(id));
}

/** Vertices already ordered keep their order, and those that come back take the place they had. */
export function changePerimeterSelection(project: OpenProject, ids: ReadonlySet<string>): OpenProject {
  if (!project.parsedData) return { ...project, selectedIds: ids };
  const { points } = project.parsedData;
  const vertexById = new Map([...points, ...project.orderedVertices].map((vertex) => [vertex.id, vertex]));
  const kept = project.orderedVertices.flatMap(({ id }) => (ids.has(id) ? id : []));
  const ring = insertAsBefore(kept, project.past.order, (id) => ids.has(id) && vertexById.has(id));
  const placed = new Set(ring);
  const added = points.flatMap(({ id }) => (ids.has(id) && !placed.has(id) ? id : []));
  const surveyed = points.map(({ id }) => id);
  const vertices = joinPoints(ring, added, surveyed).map((id) => vertexById.get(id)!);
  return { ...changeVertexOrder(project, vertices), selectedIds: ids };
}

/** Both ends of a side without length, by their places in the ring. The first vertex always stays. */
export function findRepeatedVertex(side: number, vertexCount: number): { kept: number; repeated: number } {
  return side === vertexCount - 1 ? { kept: 0, repeated: side } : { kept: side, repeated: side + 1 };
}

/**
 * Takes the vertex that makes this side one without length out of the perimeter. The side goes with it, and the others
 * keep their neighbours.
 */
export function dropRepeatedVertex(project: OpenProject, side: number): OpenProject {
  const { orderedVertices, confrontantes, selectedIds } = project;
  const { repeated } = findRepeatedVertex(side, orderedVertices.length);
  const ids = new Set(selectedIds);
  ids.delete(orderedVertices[repeated]!.id);
  return { ...changePerimeterSelection(project, ids), confrontantes: confrontantes.toSpliced(side, 1) };
}

/** One neighbour text a side before the neighbours are filled in. */
export function matchConfrontantesToRing(project: OpenProject): OpenProject {
  const sides = project.orderedVertices.length;
  if (project.confrontantes.length === sides) return project;
  return { ...project, confrontantes: Array(sides).fill('') };
}

/**
 * Renamed points reach the perimeter as well; its other vertices keep the names they were given there. A point is taken
 * for renamed when its record is another one.
 */
export function changePoints(project: OpenProject, points: SurveyPoint[]): OpenProject {
  if (!project.parsedData) return project;
  const before = new Set(project.parsedData.points);
  const changed = new Map(points.filter((point) => !before.has(point)).map((point) => [point.id, point]));
  return {
    ...project,
    parsedData: { ...project.parsedData, points },
    orderedVertices: project.orderedVertices.map((vertex) => changed.get(vertex.id) ?? vertex),
  };
}

/** The points keep their numbers: only what these mean was a guess. */
export function nameSystem(project: OpenProject, coordinateSystem: string): OpenProject {
  if (!project.parsedData) return project;
  const { isZoneGuessed: _, ...info } = project.parsedData.info;
  return { ...project, parsedData: { ...project.parsedData, info: { ...info, coordinateSystem } } };
}
