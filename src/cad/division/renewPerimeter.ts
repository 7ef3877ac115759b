import { sidesOf, valueAround } from '../../core/geometry/ring';
import type { SurveyPoint } from '../../core/records';
import { computeSideDistance } from '../../core/ringGeometry';
import type { ProjectSnapshot } from '../../project/savedProject';
import { findSideOf, isAmong, isSameCorner, type PlaneCorner } from './lotGround';

export type Perimeter = Pick<
  ProjectSnapshot,
  'parsedData' | 'selectedIds' | 'orderedVertices' | 'confrontantes'
>;

/** A corner with who lives beyond the side that begins there. */
interface Side {
  from: SurveyPoint;
  neighbour: string;
}

/** Whether a division wrote who lives beyond a side, and no user. */
export type IsWritten = (neighbour: string, ends: readonly [from: PlaneCorner, to: PlaneCorner]) => boolean;

/** The points of a survey, and the perimeter that runs through some of them. */
interface Outline {
  points: readonly SurveyPoint[];
  sides: readonly Side[];
}

/**
 * The perimeter of a lot that the user worked on, with the corners and neighbours that a later division gave it. `former`
 * are the corners that it had from the division before: those that the user moved or took away since stay so.
 */
export function renewPerimeter(
  kept: Perimeter,
  former: readonly PlaneCorner[],
  fresh: Perimeter,
  isWritten: IsWritten,
): Perimeter {
  if (kept.orderedVertices.length < 3) return kept;
  const gone = findGoneCorners(kept.orderedVertices, former, fresh.orderedVertices);
  const moved = moveCorners(kept, former, fresh.orderedVertices);
  const added = fresh.orderedVertices.filter((corner) => !isAmong(former, corner));
  const grown = added.reduce((outline, corner) => addCorner(outline, corner, gone), moved);
  const sides = [...gone].reduce((left, id) => dropCorner(left, id, isWritten), grown.sides);

  const vertices = sides.map(({ from }) => from);
  // One that could not be dropped is still a vertex.
  const isLeftOut = (id: string) => gone.has(id) && !vertices.some((vertex) => vertex.id === id);
  const selected = new Set([...kept.selectedIds, ...vertices.map(({ id }) => id)]);
  return {
    parsedData: { ...kept.parsedData, points: grown.points.filter(({ id }) => !isLeftOut(id)) },
    selectedIds: [...selected].filter((id) => !isLeftOut(id)),
    orderedVertices: vertices,
    confrontantes: sidesOf(sides).map(([{ from, neighbour }, next]) => {
      const ends = [from, next.from] as const;
      return (isWritten(neighbour, ends) && findNeighbour(fresh, ends)) || neighbour;
    }),
  };
}

/** Whether a point still stands exactly where the former division put it. */
const isUnmoved = (point: PlaneCorner, former: readonly PlaneCorner[]) =>
  former.some(({ e, n }) => e === point.e && n === point.n);

/** The ids of corners that came from the former division, and that the lot no longer has. */
function findGoneCorners(
  vertices: readonly SurveyPoint[],
  former: readonly PlaneCorner[],
  now: readonly PlaneCorner[],
): ReadonlySet<string> {
  const gone = vertices.filter((vertex) => isUnmoved(vertex, former) && !isAmong(now, vertex));
  return new Set(gone.map(({ id }) => id));
}

/** The outline with the corners that the user didn't move where the division has them now. */
function moveCorners(
  { parsedData, orderedVertices, confrontantes }: Perimeter,
  former: readonly PlaneCorner[],
  now: readonly SurveyPoint[],
): Outline {
  const move = (point: SurveyPoint): SurveyPoint => {
    const corner = isUnmoved(point, former) && now.find((other) => isSameCorner(other, point));
    return corner ? { ...point, e: corner.e, n: corner.n, name: renewName(point.name, corner.name) } : point;
  };
  return {
    points: parsedData.points.map(move),
    sides: orderedVertices.map((vertex, i) => ({ from: move(vertex), neighbour: confrontantes[i] ?? '' })),
  };
}

/** The numbers that a division gives its corners are the same in all lots. */
const renewName = (name: string, now: string) => (/^D\d+$/.test(name) ? now : name);

/** Puts a new corner on the side on which it stands, if it does; the same neighbour lives on both sides of it. */
function addCorner(outline: Outline, corner: SurveyPoint, gone: ReadonlySet<string>): Outline {
  const { points, sides } = outline;
  const ring = sides.map(({ from }) => from);
  const index = isAmong(ring, corner) ? -1 : findSideOf(ring, corner);
  const side = sides[index];
  if (!side) return outline;
  const point = identifyCorner(corner, points, gone);
  return {
    points: [...points, point],
    sides: sides.toSpliced(index + 1, 0, { from: point, neighbour: side.neighbour }),
  };
}

/** Joins the sides before and behind a corner, unless the user wrote that other people live beyond each. */
function dropCorner(sides: readonly Side[], id: string, isWritten: IsWritten): Side[] {
  const index = sides.findIndex(({ from }) => from.id === id);
  const [before, behind] = [valueAround(sides, index - 1), valueAround(sides, index)];
  const next = valueAround(sides, index + 1);
  const isTyped = ({ from, neighbour }: Side, to: Side) =>
    neighbour !== '' && !isWritten(neighbour, [from, to.from]);
  const areOthers = before.neighbour !== behind.neighbour && isTyped(before, behind) && isTyped(behind, next);
  if (sides.length <= 3 || areOthers) return [...sides];
  const isLonger =
    computeSideDistance(before.from, behind.from) > computeSideDistance(behind.from, next.from);
  const { neighbour } = isLonger ? before : behind;
  return sides
    .map((side) => (side === before ? { ...side, neighbour } : side))
    .filter((side) => side !== behind);
}

/**
 * The corner with an id and a name that no point of the survey has. Names of points that are taken away are free
 * again.
 */
export function identifyCorner(
  corner: SurveyPoint,
  points: readonly SurveyPoint[],
  gone: ReadonlySet<string> = new Set(),
): SurveyPoint {
  const ids = new Set(points.map(({ id }) => id));
  const names = new Set(points.flatMap(({ id, name }) => (gone.has(id) ? [] : name)));
  let number = points.length;
  while (ids.has(`sat_${number}`)) number += 1;
  let name = corner.name;
  for (let next = points.length + 1; names.has(name); next++) name = `P${next}`;
  return { ...corner, id: `sat_${number}`, name };
}

/** Who lives beyond the side between two corners, whichever comes first. */
function findNeighbour(
  { orderedVertices, confrontantes }: Perimeter,
  ends: readonly PlaneCorner[],
): string | undefined {
  const side = sidesOf(orderedVertices).findIndex(([from, to]) => isAmong(ends, from) && isAmong(ends, to));
  return confrontantes[side];
}
