import { isSurveyedPlace } from '../../core/drawingUnits';
import { extentDiagonal, isPointInRing, type PlanePoint, signedRingArea } from '../../core/geometry/ring';
import { markerShare } from './cadMarkers';
import type { BoundaryVertex, CadDrawing } from './cadRecords';
import { representativeShare } from './closedOutlines';
import { isLotSized } from './compareAreas';
import { isLotName, type LabelledFace, labelFaces, labelNumberedFaces } from './faceLabels';
import { type CadLotSkipReason, closeFaces } from './lineNetwork';
import { describeCorners, restoreOwnCorners } from './lotCorners';
import { isUprightRing } from './uprightRings';
import { findWholeRing } from './wholeRing';

/** A closed area of a drawing's line network, in drawing units. */
export interface CadLot {
  /** "p0", "p1", …: the same drawing always gives the same ids. */
  id: string;
  /** The text that labels the lot. */
  name?: string;
  /** Clockwise from the northernmost vertex. */
  vertices: BoundaryVertex[];
  area: number;
}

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
  const isLarge = ({ vertices }: LabelledFace) => extentDiagonal(vertices) >= representativeShare * diagonal;
  return ground.some(isLarge) ? ground : faces;
}

/** Whether a ring of surveyed ground runs along the sheet's edges all around. */
function isOfSheet(ring: readonly PlanePoint[]): boolean {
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
