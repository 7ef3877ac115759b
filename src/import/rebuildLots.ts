import { extentDiagonal, findBox, type PlaneBox } from '../core/geometry/ring';
import { type CadLot, type CadLotReconstruction, reconstructCadLots } from './cadLots';
import { markerShare } from './cadMarkers';
import type { CadDrawing, CadPolyline } from './cadRecords';
import { isWithin } from './closedOutlines';
import { isLargerArea } from './compareAreas';
import { listGridLines } from './gridLines';
import { matchNearest } from './nearestMatches';

/** The lots that the drawing's lines close, with its curves where only they do. */
export function rebuildLots(drawing: CadDrawing): CadLotReconstruction {
  const lots = closeWithCurves(drawing);
  const grid = listGridLines(drawing.polylines);
  if (grid.size === 0) return lots;
  const polylines = drawing.polylines.filter((line) => !grid.has(line));
  const lotsWithout = closeWithCurves({ ...drawing, polylines });
  return areWalls(grid, lotsWithout) ? lots : lotsWithout;
}

/** Walls part the land that is left without them. A grid reaches beyond it, though not beyond the sheet's frame. */
function areWalls(lines: ReadonlySet<CadPolyline>, { parcels }: CadLotReconstruction): boolean {
  if (parcels.length === 0) return true;
  const boxes = [...lines].map(({ vertices }) => findBox(vertices));
  const isParted = ({ vertices }: CadLot) => boxes.some((line) => overlap(line, findBox(vertices)));
  // Without the houses on single lots.
  const parted = parcels.filter(isParted);
  const isFrame = (lot: CadLot) =>
    parted.some((other) => other !== lot && isWithin(other.vertices, lot.vertices));
  const land = parted.filter((lot) => !isFrame(lot)).flatMap(({ vertices }) => vertices);
  const ends = [...lines].flatMap(({ vertices }) => vertices);
  return isWithin(ends, land);
}

const overlap = (a: PlaneBox, b: PlaneBox) =>
  a.minX < b.maxX && b.minX < a.maxX && a.minY < b.maxY && b.minY < a.maxY;

const largestArea = ({ parcels }: CadLotReconstruction) =>
  parcels.reduce((largest, { area }) => Math.max(largest, area), 0);

function closeWithCurves(drawing: CadDrawing): CadLotReconstruction {
  const { polylines, arcs = [], splines = [] } = drawing;
  const lots = reconstructCadLots(drawing);
  // Curves would only add to them.
  if (lots.skipReason === 'too_many_segments') return lots;
  const tryWith = (curves: readonly CadPolyline[]) =>
    reconstructCadLots({ ...drawing, polylines: [...polylines, ...curves] });
  const closedByArcs = arcs.length > 0 ? tryWith(arcs) : lots;
  const best = closedByArcs.parcels.length > lots.parcels.length ? closedByArcs : lots;
  if (splines.length === 0) return best;
  // Splines may also be contour lines, which would only cut up lots that are closed without them.
  const closedBySplines = tryWith([...arcs, ...keepMarkedPlaces(drawing, splines)]);
  return isLargerArea(largestArea(closedBySplines), largestArea(best)) ? closedBySplines : best;
}

/** The splines with their ends and the places where markers stand: between them they were drawn by eye. */
function keepMarkedPlaces(
  { inserts, polylines }: CadDrawing,
  splines: readonly CadPolyline[],
): readonly CadPolyline[] {
  const reach = extentDiagonal(polylines.flatMap(({ vertices }) => vertices)) * markerShare;
  const markers = inserts.filter(({ name }) => name);
  return splines.map((spline) => {
    const { vertices } = spline;
    const inner = vertices.slice(1, -1);
    const markerAt = matchNearest(inner, markers, reach);
    const marked = inner.filter((_, i) => markerAt[i]);
    return marked.length > 0
      ? { ...spline, vertices: [...vertices.slice(0, 1), ...marked, ...vertices.slice(-1)] }
      : spline;
  });
}
