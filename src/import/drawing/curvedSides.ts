import { extentDiagonal, type PlanePoint } from '../../core/geometry/ring';
import { lowerBound } from '../../core/lowerBound';
import type { ImportIssue } from '../results';
import type { CadDrawing, CadPolyline } from './cadRecords';

/** How near the end of a curve lies to the corner where it ends, as a share of the boundary's diagonal. */
const sameCornerShare = 0.0001;

/** Warns of curved sides: an imported boundary runs straight from vertex to vertex. */
export function findCurvedSides(
  vertices: readonly PlanePoint[],
  { polylines, arcs = [], splines = [] }: CadDrawing,
): ImportIssue[] {
  const findCorners = createCornerFinder(vertices, extentDiagonal(vertices) * sameCornerShare);
  const areNeighbours = (i: number, j: number) => [1, vertices.length - 1].includes(Math.abs(i - j));
  const isSide = (from: PlanePoint, to: PlanePoint) => {
    const starts = findCorners(from);
    return starts.length > 0 && findCorners(to).some((end) => starts.some((i) => areNeighbours(i, end)));
  };
  const isCurved = [...polylines, ...arcs].some(({ vertices: outline, closed }) =>
    outline.some((from, i) => {
      const to = outline[i + 1] ?? (closed ? outline[0] : undefined);
      return from.bulge && to && isSide(from, to);
    }),
  );
  const runsAlong = ({ vertices: places }: CadPolyline) => {
    const passed = new Set(places.flatMap(findCorners));
    return [...passed].some((i) => passed.has((i + 1) % vertices.length));
  };
  if (!isCurved && !splines.some(runsAlong)) return [];
  return [
    {
      code: 'CAD_CURVES_STRAIGHTENED',
      message:
        'Há lados curvos no desenho, importados como retas: a área e o perímetro mudam. Divida as curvas em vértices no CAD e importe de novo.',
    },
  ];
}

/** Finds the corners of a boundary at a place, by their index. Plans have contour lines of many thousand places. */
export function createCornerFinder(
  vertices: readonly PlanePoint[],
  reach: number,
): (place: PlanePoint) => number[] {
  const fromWest = vertices.map(({ x, y }, index) => ({ x, y, index })).sort((a, b) => a.x - b.x);
  const eastings = fromWest.map(({ x }) => x);
  return ({ x, y }) => {
    const found: number[] = [];
    for (let i = lowerBound(eastings, x - reach); i < fromWest.length; i++) {
      const corner = fromWest[i]!;
      if (corner.x > x + reach) break;
      if (Math.abs(corner.y - y) <= reach) found.push(corner.index);
    }
    return found;
  };
}
