import { type DrawingUnit, findDrawingUnit, isSurveyedPlace } from '../core/drawingUnits';
import { extentDiagonal, type PlanePoint } from '../core/geometry/ring';
import { leastEasting } from '../core/utmRanges';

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
  /** Each as the straight lines between places on it. */
  splines?: CadPolyline[];
  /** Of the file's header ($INSUNITS). */
  headerUnit?: number;
  /** Filled areas, whose outlines are not read. */
  hasHatches?: boolean;
  /** Part of the file could not be read: entities may be missing. */
  incomplete?: boolean;
}

/** What one entity of a file adds to the drawing. */
export type CadPart = Partial<Omit<CadDrawing, 'headerUnit' | 'incomplete'>>;

export const joinParts = (parts: readonly CadPart[]): CadDrawing => ({
  polylines: parts.flatMap((part) => part.polylines ?? []),
  points: parts.flatMap((part) => part.points ?? []),
  texts: parts.flatMap((part) => part.texts ?? []),
  inserts: parts.flatMap((part) => part.inserts ?? []),
  arcs: parts.flatMap((part) => part.arcs ?? []),
  splines: parts.flatMap((part) => part.splines ?? []),
  ...(parts.some((part) => part.hasHatches) && { hasHatches: true }),
});

export interface CadPoint {
  x: number;
  y: number;
  z?: number;
  /** Not 0 when the side that begins here is an arc. */
  bulge?: number;
}

/** A corner of a lot or of the property. */
export interface BoundaryVertex extends CadPoint {
  name?: string;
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
  /** Roughly where the text begins and ends, if its height is known: many texts end at what they name. */
  body?: readonly [PlanePoint, PlanePoint];
}

/** Letters differ in width, and fonts even more. */
const letterWidthShare = 0.75;

interface TextLook {
  height?: number;
  /** Radians. */
  angle?: number;
  /** How much of the text stands before its place: 0, half or 1. */
  before?: number;
}

export function placeText(
  { x, y }: PlanePoint,
  content: string,
  { height = 0, angle = 0, before = 0 }: TextLook,
): CadText {
  if (!(height > 0) || !Number.isFinite(angle)) return { x, y, content };
  const width = content.length * height * letterWidthShare;
  const at = (distance: number) => ({ x: x + distance * Math.cos(angle), y: y + distance * Math.sin(angle) });
  return { x, y, content, body: [at(-before * width), at((1 - before) * width)] };
}

export interface CadInsert extends CadPoint {
  /** Vertex name from the attributes. */
  name?: string;
  /** The height stands in an attribute: in metres, whatever the drawing's unit. */
  hasWrittenHeight?: true;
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
    splines: drawing.splines?.filter(({ vertices }) => vertices.every(hasFinitePosition)),
  };
}

/** Degrees: no property spans more, and few drawings in metres span less. */
const largestGeographicExtent = 2;

/** Longitude and latitude in degrees, not metres. */
export function isGeographicVertexSet(vertices: readonly PlanePoint[]): boolean {
  return (
    vertices.length > 0 &&
    vertices.every(({ x, y }) => Math.abs(x) <= 180 && Math.abs(y) <= 90) &&
    extentDiagonal(vertices) <= largestGeographicExtent
  );
}

interface MetricDrawing {
  drawing: CadDrawing;
  /** The unit that it had, or that only its header names: then nothing is converted. */
  otherUnit?: { unit: DrawingUnit; isConverted: boolean };
}

export function convertToMetres(drawing: CadDrawing): MetricDrawing {
  const { polylines, points, texts, inserts, arcs, splines } = drawing;
  const corners = polylines.flatMap(({ vertices }) => vertices);
  const found = findDrawingUnit(corners.length > 0 ? corners : [...points, ...inserts], drawing.headerUnit);
  if (!found) return { drawing };
  const { unit, isCertain } = found;
  if (!isCertain) return { drawing, otherUnit: { unit, isConverted: false } };
  const { metres } = unit;
  const scale = <Place extends CadPoint>(place: Place): Place => ({
    ...place,
    x: place.x * metres,
    y: place.y * metres,
    ...(place.z !== undefined && { z: place.z * metres }),
  });
  const scaleLines = (lines: readonly CadPolyline[]) =>
    lines.map((line) => ({ ...line, vertices: line.vertices.map(scale) }));
  const converted = {
    ...drawing,
    polylines: scaleLines(polylines),
    points: points.map(scale),
    texts: texts.map((text) => ({
      ...scale(text),
      ...(text.body && { body: [scale(text.body[0]), scale(text.body[1])] as const }),
    })),
    inserts: inserts.map((insert) =>
      insert.hasWrittenHeight ? { ...scale(insert), z: insert.z } : scale(insert),
    ),
    arcs: arcs && scaleLines(arcs),
    splines: splines && scaleLines(splines),
  };
  return { drawing: converted, otherUnit: { unit, isConverted: true } };
}

/**
 * Beside a survey in UTM many drawings keep a frame, a legend or a forgotten line at their origin. Thousands of
 * kilometres away, these would make every tolerance and comparison by the drawing's extent meaningless.
 */
export function dropWhatLiesAtOrigin(drawing: CadDrawing): CadDrawing {
  const corners = drawing.polylines.flatMap(({ vertices }) =>
    vertices.every((vertex) => isSurveyedPlace(vertex)) ? vertices : [],
  );
  // A single line with large coordinates may be the leftover, and the survey lie at the origin.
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
    splines: drawing.splines && keepElsewhere(drawing.splines),
  };
}
