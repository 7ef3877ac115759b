import { isSurveyedPlace } from '../core/drawingUnits';
import { extentDiagonal, findBox, type PlaneBox } from '../core/geometry/ring';
import { type CadLot, type CadLotReconstruction, reconstructCadLots } from './cadLots';
import { markerShare } from './cadMarkers';
import type { CadDrawing, CadPolyline } from './cadRecords';
import { isWithin } from './closedOutlines';
import { isLargerArea } from './compareAreas';
import { matchNearest } from './nearestMatches';
import { isUpright } from './uprightRings';

/** Metres between the lines of the closest grid that a plan has. */
const gridStepM = 10;
const writtenM = 0.001;

const isRound = (metres: number) => Math.abs(metres - Math.round(metres / gridStepM) * gridStepM) < writtenM;

/**
 * Whether a line belongs to the UTM grid: it runs due north at a round easting, or due east at a round northing. No
 * side of a property does.
 */
function isLikeGridLine({ vertices, closed }: CadPolyline): boolean {
  const [a, b] = vertices;
  if (vertices.length !== 2 || closed || !a || !b || !isUpright(a, b)) return false;
  if (!isSurveyedPlace(a) || !isSurveyedPlace(b)) return false;
  return runsNorth(findBox(vertices)) ? isRound(a.x) && isRound(b.x) : isRound(a.y) && isRound(b.y);
}

const runsNorth = ({ minX, minY, maxX, maxY }: PlaneBox) => maxX - minX < maxY - minY;

/** The smallest step between lines that run one beside the other; infinite where none do. */
function findStep(positions: readonly number[]): number {
  const sorted = positions.toSorted((a, b) => a - b);
  const steps = sorted.slice(1).map((position, i) => position - sorted[i]!);
  return Math.min(...steps.filter((step) => step > writtenM));
}

/** The lines that may be a coordinate grid: they cross each other and form squares. */
function listGridLines(polylines: readonly CadPolyline[]): ReadonlySet<CadPolyline> {
  const lines = polylines.filter(isLikeGridLine).map((line) => ({ line, box: findBox(line.vertices) }));
  const north = lines.filter(({ box }) => runsNorth(box));
  const east = lines.filter(({ box }) => !runsNorth(box));
  const crosses = ({ box: a }: (typeof lines)[number], { box: b }: (typeof lines)[number]) =>
    b.minX < a.minX && a.maxX < b.maxX && a.minY < b.minY && b.maxY < a.maxY;
  const northOfGrid = north.filter((line) => east.filter((other) => crosses(line, other)).length >= 2);
  const eastOfGrid = east.filter((line) => north.filter((other) => crosses(other, line)).length >= 2);
  const eastwardStep = findStep(northOfGrid.map(({ box }) => box.minX));
  const northwardStep = findStep(eastOfGrid.map(({ box }) => box.minY));
  const areSquares = Number.isFinite(eastwardStep) && Math.abs(eastwardStep - northwardStep) < writtenM;
  return new Set(areSquares ? [...northOfGrid, ...eastOfGrid].map(({ line }) => line) : []);
}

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
