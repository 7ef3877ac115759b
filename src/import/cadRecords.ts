import { isEasting, isNorthing, leastEasting } from '../core/utmCoordinates';

/** What the survey import uses of a CAD drawing, in the drawing's own numbers and units. */
export interface CadDrawing {
  /** Lines are polylines of two vertices. */
  polylines: CadPolyline[];
  points: CadPoint[];
  texts: CadText[];
  /** Block references: the markers of a survey. */
  inserts: CadInsert[];
  /** Lone arcs, each as the straight line between its ends. */
  arcs?: CadPolyline[];
  /** Filled areas, whose outlines are not read. */
  hasHatches?: boolean;
  /** Part of the file could not be read: entities may be missing. */
  incomplete?: boolean;
}

export interface CadPoint {
  x: number;
  y: number;
  z?: number;
  /** Not 0 when the side that begins here is an arc. */
  bulge?: number;
}

export interface CadPolyline {
  /** At least one. */
  vertices: CadPoint[];
  closed: boolean;
}

export interface CadText {
  x: number;
  y: number;
  content: string;
}

export interface CadInsert extends CadPoint {
  /** Vertex name from the attributes. */
  name?: string;
}

/** An arc whose angles are in radians, counter-clockwise. */
export function straightenArc(
  center: CadPoint,
  radius: number,
  startAngle: number,
  endAngle: number,
): CadPolyline {
  const at = (angle: number) => ({
    x: center.x + radius * Math.cos(angle),
    y: center.y + radius * Math.sin(angle),
    z: center.z,
  });
  return { vertices: [{ ...at(startAngle), bulge: 1 }, at(endAngle)], closed: false };
}

const hasFinitePosition = ({ x, y }: { x: number; y: number }) => Number.isFinite(x) && Number.isFinite(y);

/** The drawing without what stands nowhere: a coordinate counts only when it is a finite number. */
export function keepFinitePositions(drawing: CadDrawing): CadDrawing {
  return {
    ...drawing,
    polylines: drawing.polylines.map((polyline) =>
      polyline.vertices.every(hasFinitePosition)
        ? polyline
        : { ...polyline, vertices: polyline.vertices.filter(hasFinitePosition) },
    ),
    points: drawing.points.filter(hasFinitePosition),
    texts: drawing.texts.filter(hasFinitePosition),
    inserts: drawing.inserts.filter(hasFinitePosition),
    arcs: drawing.arcs?.filter(({ vertices }) => vertices.every(hasFinitePosition)),
  };
}

/** Metres; Brazil's northings south of the equator are greater. */
const surveyedNorthing = 6_000_000;

/**
 * Beside a survey in UTM many drawings keep a frame, a legend or a forgotten line at their origin. Thousands of
 * kilometres away, these would make every tolerance and comparison by the drawing's extent meaningless.
 */
export function dropWhatLiesAtOrigin(drawing: CadDrawing): CadDrawing {
  const isSurveyed = ({ x, y }: CadPoint) => isEasting(x) && isNorthing(y) && y > surveyedNorthing;
  const corners = drawing.polylines.flatMap(({ vertices }) => (vertices.every(isSurveyed) ? vertices : []));
  // A single line may itself be what was left behind.
  if (corners.length < 3) return drawing;
  const isAtOrigin = ({ x, y }: CadPoint) => Math.abs(x) < leastEasting && Math.abs(y) < leastEasting;
  const isElsewhere = (place: CadPoint) => !isAtOrigin(place);
  const keepElsewhere = (polylines: CadPolyline[]) =>
    polylines.filter(({ vertices }) => !vertices.every(isAtOrigin));
  return {
    ...drawing,
    polylines: keepElsewhere(drawing.polylines),
    points: drawing.points.filter(isElsewhere),
    texts: drawing.texts.filter(isElsewhere),
    inserts: drawing.inserts.filter(isElsewhere),
    arcs: drawing.arcs && keepElsewhere(drawing.arcs),
  };
}
