import { isSurveyedPlace } from '../core/drawingUnits';
import { findBox, type PlaneBox } from '../core/geometry/ring';
import type { CadPolyline } from './cadRecords';
import { isUpright } from './uprightRings';

/** Metres between the lines of the closest grid that a plan has. */
const gridStepM = 10;
/** How exactly drawings have their coordinates. */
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

interface BoxedLine {
  line: CadPolyline;
  box: PlaneBox;
}

/** The lines that may be a coordinate grid: they cross each other and form squares. */
export function listGridLines(polylines: readonly CadPolyline[]): ReadonlySet<CadPolyline> {
  const lines = polylines.filter(isLikeGridLine).map((line) => ({ line, box: findBox(line.vertices) }));
  const north = lines.filter(({ box }) => runsNorth(box));
  const east = lines.filter(({ box }) => !runsNorth(box));
  const crosses = ({ box: a }: BoxedLine, { box: b }: BoxedLine) =>
    b.minX < a.minX && a.maxX < b.maxX && a.minY < b.minY && b.maxY < a.maxY;
  const northOfGrid = north.filter((line) => east.filter((other) => crosses(line, other)).length >= 2);
  const eastOfGrid = east.filter((line) => north.filter((other) => crosses(other, line)).length >= 2);
  const eastwardStep = findStep(northOfGrid.map(({ box }) => box.minX));
  const northwardStep = findStep(eastOfGrid.map(({ box }) => box.minY));
  const areSquares = Number.isFinite(eastwardStep) && Math.abs(eastwardStep - northwardStep) < writtenM;
  return new Set(areSquares ? [...northOfGrid, ...eastOfGrid].map(({ line }) => line) : []);
}
