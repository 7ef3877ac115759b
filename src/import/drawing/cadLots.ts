import { isSurveyedPlace } from '../../core/drawing/drawingUnits';
import {
  extentDiagonal,
  findBox,
  isPointInRing,
  type PlanePoint,
  signedRingArea,
} from '../../core/geometry/ring';
import { isLargerOutline } from './cadBoundary';
import { markerShare, matchNearest } from './cadMarkers';
import type { BoundaryVertex, CadDrawing, CadLot, CadPolyline } from './cadRecords';
import { isLotName, type LabelledFace, labelFaces, labelNumberedFaces } from './faceLabels';
import { type CadLotSkipReason, closeFaces } from './lineNetwork';
import { describeCorners, restoreOwnCorners } from './lotCorners';
import {
  choosePropertyOutline,
  isLargerArea,
  isLotSized,
  isUpright,
  isUprightRectangle,
  isUprightRing,
  isWithin,
  listClosedOutlines,
  representativeShare,
} from './outlines';
import { findWholeRing } from './wholeRing';

export interface CadLotReconstruction {
  parcels: CadLot[];
  /** Why the reconstruction gave up. */
  skipReason?: CadLotSkipReason;
  /** Number of lots found, when only the first are listed. */
  totalFound?: number;
  /** The boundary around the lots that touch each other: around the largest block of them, where streets lie between. */
  whole?: BoundaryVertex[];
  /** How many of all lots found lie within that boundary. */
  enclosedCount?: number;
}

const cadMaxListedLots = 100;

/** How near line ends lie that belong together, as a share of the drawing's diagonal. */
const snapShare = 0.00005;
const heightReachInSnaps = 3;
/** Metres. A corner written in centimetres may stand so far beside the line that it lies on. */
const roundingReachM = 0.02;

/** Rebuilds the closed lots of a plan drawn as one network of lines. Every position is finite. Never throws. */
export function reconstructCadLots(drawing: CadDrawing): CadLotReconstruction {
  const vertices = drawing.polylines.flatMap((polyline) => polyline.vertices);
  const diagonal = extentDiagonal(vertices);
  const tolerance = diagonal * snapShare;
  const { faces, nodeAt, skipReason } = closeFaces(drawing.polylines, tolerance);
  if (skipReason) return { parcels: [], skipReason };
  const { texts } = drawing;
  const ground = labelNumberedFaces(dropSheetFaces(labelFaces(faces, texts), diagonal), texts);
  const lots = sortLots(keepLotSizedFaces(ground));

  const reach = { marker: diagonal * markerShare, height: tolerance * heightReachInSnaps };
  const describe = (ring: readonly PlanePoint[]) => describeCorners(ring, drawing, reach);
  const cornerReach = Math.max(tolerance, Math.min(reach.marker, roundingReachM));
  const parcels = lots.slice(0, cadMaxListedLots).map((face, k): CadLot => {
    const ring = restoreOwnCorners(face.vertices, drawing.polylines, cornerReach);
    return { id: `p${k}`, name: face.label, vertices: describe(ring), area: Math.abs(signedRingArea(ring)) };
  });
  const rings = ground.map((face) => face.vertices);
  const whole = findWholeRing(rings, drawing.polylines, { tolerance, nodeAt, isOfSheet });
  const enclosedCount = whole ? lots.filter(({ interior }) => isPointInRing(interior, whole)).length : 0;
  return {
    parcels,
    ...(lots.length > cadMaxListedLots && { totalFound: lots.length }),
    ...(whole && enclosedCount >= 2 && { whole: describe(whole), enclosedCount }),
  };
}

/**
 * Leaves out what belongs to the sheet and not to the ground: frames, fields of a title block, squares of a grid. Their
 * sides run along the sheet's edges. Where nothing large is left, they are lots.
 */
function dropSheetFaces(faces: readonly LabelledFace[], diagonal: number): readonly LabelledFace[] {
  const ground = faces.filter(({ vertices, label }) => !isOfSheet(vertices) || isLotName(label));
  const extent = extentDiagonal(ground.flatMap(({ vertices }) => vertices));
  return extent >= representativeShare * diagonal ? ground : faces;
}

/** Whether a ring of surveyed ground runs along the sheet's edges all around. */
export function isOfSheet(ring: readonly PlanePoint[]): boolean {
  const [first] = ring;
  const isSurveyed = first !== undefined && isSurveyedPlace(first);
  return isSurveyed && isUprightRing(ring);
}

/** How many times the largest labelled lot another lot may be, when it has no label. */
const areaBand = 1.2;

function keepLotSizedFaces(faces: readonly LabelledFace[]): LabelledFace[] {
  const largestArea = faces.reduce((area, face) => Math.max(area, face.area), 0);
  const lotSized = faces.filter(({ area }) => isLotSized(area, largestArea));
  // A house may have its name written into it, too.
  const labelled = faces.filter((face) => face.label && (lotSized.includes(face) || isLotName(face.label)));
  if (labelled.length < 2) return lotSized;
  const areas = labelled.map((face) => face.area);
  const smallest = Math.min(...areas);
  const largest = Math.max(...areas) * areaBand;
  const others = faces.filter((face) => !face.label && face.area >= smallest && face.area <= largest);
  return [...labelled, ...others];
}

const labelOrder = new Intl.Collator('pt-BR', { numeric: true });

/** Labelled lots by label, then the others, the largest first. */
function sortLots(faces: readonly LabelledFace[]): LabelledFace[] {
  const labelled = faces.filter((face) => face.label);
  if (labelled.length < 2) return [...faces].sort((a, b) => b.area - a.area);
  const others = faces.filter((face) => !face.label);
  return [
    ...labelled.sort((a, b) => labelOrder.compare(a.label ?? '', b.label ?? '')),
    ...others.sort((a, b) => b.area - a.area),
  ];
}

// --- Lots of a whole drawing ---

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
export function listGridLines(polylines: readonly CadPolyline[]): ReadonlySet<CadPolyline> {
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

/** Whether lines close more than what belongs to the sheet: a frame, a title block, a grid or an arrow to the north. */
export function closesLand(drawing: CadDrawing): boolean {
  const box = findBox(drawing.polylines.flatMap(({ vertices }) => vertices));
  const isLand = (area: number) => isLotSized(area, (box.maxX - box.minX) * (box.maxY - box.minY));
  const polylines = drawing.polylines.filter(({ vertices }) => !isUprightRing(vertices));
  const [largest] = listClosedOutlines(polylines);
  if (largest && isLand(largest.area)) return true;
  const { parcels } = rebuildLots({ ...drawing, polylines });
  return parcels.length > 0 && isLand(parcels.reduce((sum, { area }) => sum + area, 0));
}

// --- The boundary around them ---

export interface LotsOutline {
  vertices?: readonly BoundaryVertex[];
  /** Says so where it leaves out lots, as beyond a street. */
  name: string;
  /**
   * The drawing's own closed line may be the property, and the lots something within it. A rectangle may as well be a
   * frame or one of the lots.
   */
  isDrawn: boolean;
}

/** The boundary around a drawing's lots: its own closed line where it has one, else what the lots make up together. */
export function findLotsOutline(drawing: CadDrawing, lots: CadLotReconstruction): LotsOutline {
  const { parcels, whole, enclosedCount, totalFound = parcels.length } = lots;
  const property = choosePropertyOutline(listClosedOutlines(drawing.polylines));
  const isDrawn =
    property !== undefined &&
    !isUprightRectangle(property.vertices) &&
    !parcels.some((lot) => isLargerOutline(lot, property));
  const isAround = isDrawn && parcels.every(({ vertices }) => isWithin(vertices, property.vertices));
  const isWhole = isAround || enclosedCount === totalFound;
  return {
    vertices: isAround ? property.vertices : whole,
    name: isWhole ? 'Perímetro completo' : `Perímetro de ${enclosedCount} dos ${totalFound} lotes`,
    isDrawn,
  };
}
