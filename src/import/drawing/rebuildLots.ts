import { isSurveyedPlace } from '../../core/drawingUnits';
import { extentDiagonal } from '../../core/geometry/ring';
import { type CadLotReconstruction, reconstructCadLots } from './cadLots';
import { markerShare } from './cadMarkers';
import type { CadDrawing, CadPolyline } from './cadRecords';
import { isLargerArea } from './compareAreas';
import { matchNearest } from './nearestMatches';
import { isUpright } from './uprightRings';

/** The lots that the drawing's lines close. Those of the UTM grid count only where nothing else closes any. */
export function rebuildLots(drawing: CadDrawing): CadLotReconstruction {
  const grid = listGridLines(drawing.polylines);
  if (grid.size === 0) return closeWithCurves(drawing);
  const polylines = drawing.polylines.filter((line) => !grid.has(line));
  const lots = closeWithCurves({ ...drawing, polylines });
  return lots.parcels.length > 0 ? lots : closeWithCurves(drawing);
}

/** Metres between the lines of the closest grid that a plan has. */
const gridStepM = 10;
/** How exactly drawings have their coordinates. */
const writtenM = 0.001;

const isRound = (metres: number) => Math.abs(metres - Math.round(metres / gridStepM) * gridStepM) < writtenM;

/**
 * The lines of the UTM grid, at least two each way. They run due north at a round easting, or due east at a round
 * northing, as no side of a property does.
 */
function listGridLines(polylines: readonly CadPolyline[]): ReadonlySet<CadPolyline> {
  const [northward, eastward]: [CadPolyline[], CadPolyline[]] = [[], []];
  for (const line of polylines) {
    const [a, b] = line.vertices;
    if (!a || !b || line.vertices.length !== 2 || line.closed || !isUpright(a, b)) continue;
    if (!isSurveyedPlace(a) || !isSurveyedPlace(b)) continue;
    const runsNorth = Math.abs(b.x - a.x) < Math.abs(b.y - a.y);
    const isOnGrid = runsNorth ? isRound(a.x) && isRound(b.x) : isRound(a.y) && isRound(b.y);
    if (isOnGrid) (runsNorth ? northward : eastward).push(line);
  }
  return new Set(northward.length >= 2 && eastward.length >= 2 ? [...northward, ...eastward] : []);
}

const largestArea = ({ parcels }: CadLotReconstruction) =>
  parcels.reduce((largest, { area }) => Math.max(largest, area), 0);

/** The lots that lines close, with the drawing's curves where only they do. */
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
