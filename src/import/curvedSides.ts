import { extentDiagonal, type PlanePoint, sidesOf } from '../core/geometry/ring';
import type { CadDrawing, CadPolyline } from './cadRecords';
import type { ImportIssue } from './results';

/** How near the end of a curve lies to the corner where it ends, as a share of the boundary's diagonal. */
const sameCornerShare = 0.0001;

/** Warns of curved sides: an imported boundary runs straight from vertex to vertex. */
export function findCurvedSides(
  vertices: readonly PlanePoint[],
  { polylines, arcs = [], splines = [] }: CadDrawing,
): ImportIssue[] {
  const reach = extentDiagonal(vertices) * sameCornerShare;
  const isNear = (a: PlanePoint, b: PlanePoint) =>
    Math.abs(a.x - b.x) <= reach && Math.abs(a.y - b.y) <= reach;
  const sides = sidesOf(vertices);
  const isSide = (from: PlanePoint, to: PlanePoint) =>
    sides.some(([a, b]) => (isNear(a, from) && isNear(b, to)) || (isNear(a, to) && isNear(b, from)));
  const isCurved = [...polylines, ...arcs].some(({ vertices: outline, closed }) =>
    outline.some((from, i) => {
      const to = outline[i + 1] ?? (closed ? outline[0] : undefined);
      return from.bulge && to && isSide(from, to);
    }),
  );
  const runsAlong = ({ vertices: places }: CadPolyline) => {
    const areOnSpline = vertices.map((vertex) => places.some((place) => isNear(place, vertex)));
    return sidesOf(areOnSpline).some(([from, to]) => from && to);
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
