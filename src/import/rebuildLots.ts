import { isSurveyedPlace } from '../core/drawingUnits';
import { extentDiagonal, findBox, type PlaneBox, sidesOf } from '../core/geometry/ring';
import { distanceBetween } from '../core/geometry/segment';
import { type CadLotReconstruction, reconstructCadLots } from './cadLots';
import { markerShare } from './cadMarkers';
import type { CadDrawing, CadPoint, CadPolyline } from './cadRecords';
import { isLargerArea } from './compareAreas';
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

/** The smallest step between lines that run one beside the other. */
function findStep(positions: readonly number[]): number {
  const neighbours = sidesOf(positions.toSorted((a, b) => a - b));
  return Math.min(...neighbours.map(([from, to]) => to - from).filter((step) => step > writtenM));
}

/**
 * The lines of a coordinate grid, which cross each other and form squares. Walls between lots in round numbers end at
 * one another.
 */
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
  const areSquares = Math.abs(eastwardStep - northwardStep) < writtenM;
  return new Set(areSquares ? [...northOfGrid, ...eastOfGrid].map(({ line }) => line) : []);
}

const largestArea = ({ parcels }: CadLotReconstruction) =>
  parcels.reduce((largest, { area }) => Math.max(largest, area), 0);

/** The lots that the drawing's lines close, with its curves where only they do. */
export function rebuildLots(drawing: CadDrawing): CadLotReconstruction {
  const grid = listGridLines(drawing.polylines);
  if (grid.size === 0) return closeWithCurves(drawing);
  const polylines = drawing.polylines.filter((line) => !grid.has(line));
  const lots = closeWithCurves({ ...drawing, polylines });
  // Where nothing is left without them, these lines were no grid but the lots of a plan in round numbers.
  return lots.parcels.length > 0 ? lots : closeWithCurves(drawing);
}

function closeWithCurves(drawing: CadDrawing): CadLotReconstruction {
  const { polylines, arcs = [], splines = [] } = drawing;
  const lots = reconstructCadLots(drawing);
  const tryWith = (curves: readonly CadPolyline[]) =>
    reconstructCadLots({ ...drawing, polylines: [...polylines, ...curves] });
  const closedByArcs = arcs.length > 0 ? tryWith(arcs) : lots;
  const best = closedByArcs.parcels.length > lots.parcels.length ? closedByArcs : lots;
  if (splines.length === 0) return best;
  // Splines may also be contour lines, which would only cut up lots that are closed without them.
  const closedBySplines = tryWith([...arcs, ...splines.map((spline) => keepMarkedPlaces(spline, drawing))]);
  return isLargerArea(largestArea(closedBySplines), largestArea(best)) ? closedBySplines : best;
}

/** The spline with its ends and the places where markers stand: between them it was drawn by eye. */
function keepMarkedPlaces(spline: CadPolyline, { inserts, polylines }: CadDrawing): CadPolyline {
  const reach = extentDiagonal(polylines.flatMap(({ vertices }) => vertices)) * markerShare;
  const markers = inserts.filter(({ name }) => name);
  const isMarked = (place: CadPoint) => markers.some((marker) => distanceBetween(marker, place) <= reach);
  const { vertices } = spline;
  const inner = vertices.slice(1, -1).filter(isMarked);
  return inner.length > 0
    ? { ...spline, vertices: [...vertices.slice(0, 1), ...inner, ...vertices.slice(-1)] }
    : spline;
}
