import type { PlanePoint } from '../../core/geometry/ring';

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
  /** Arrows from a place to the text about it. */
  leaders?: CadPolyline[];
  /** Of its sheets and title blocks: what may name the coordinate system. */
  remarks?: string[];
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
  ...(parts.some((part) => part.leaders) && { leaders: parts.flatMap((part) => part.leaders ?? []) }),
  ...(parts.some((part) => part.remarks) && { remarks: parts.flatMap((part) => part.remarks ?? []) }),
  ...(parts.some((part) => part.hasHatches) && { hasHatches: true }),
});

/** What an entity on a layer that is frozen or off adds. */
export function hidePart(part: CadPart): CadPart {
  const hide = <Entity extends Hideable>(entities: readonly Entity[] | undefined) =>
    entities?.map((entity) => ({ ...entity, isHidden: true as const }));
  return {
    polylines: hide(part.polylines),
    points: hide(part.points),
    texts: hide(part.texts),
    inserts: hide(part.inserts),
    arcs: hide(part.arcs),
    splines: hide(part.splines),
    leaders: hide(part.leaders),
  };
}

/** What the drawing shows, and what lies on its hidden layers. */
export function partByLayer(drawing: CadDrawing): { shown: CadDrawing; hidden: CadDrawing } {
  const keep = (isWanted: (entity: Hideable) => boolean): CadDrawing => ({
    ...drawing,
    polylines: drawing.polylines.filter(isWanted),
    points: drawing.points.filter(isWanted),
    texts: drawing.texts.filter(isWanted),
    inserts: drawing.inserts.filter(isWanted),
    arcs: drawing.arcs?.filter(isWanted),
    splines: drawing.splines?.filter(isWanted),
    leaders: drawing.leaders?.filter(isWanted),
  });
  return { shown: keep(({ isHidden }) => !isHidden), hidden: keep(({ isHidden }) => isHidden === true) };
}

interface Hideable {
  /** It lies on a layer that is frozen or off. */
  isHidden?: true;
}

export interface CadPoint extends Hideable {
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

export interface CadPolyline extends Hideable {
  /** At least one. */
  vertices: CadPoint[];
  closed: boolean;
}

export interface CadText extends Hideable {
  x: number;
  y: number;
  content: string;
  /** Of its letters, if it is known. */
  height?: number;
  /** Roughly the line through the middle of its letters: many texts end at what they name. */
  body?: readonly [PlanePoint, PlanePoint];
}

/** Letters differ in width, and fonts even more. */
const letterWidthShare = 0.75;

export interface TextLook {
  height?: number;
  /** Radians. */
  angle?: number;
  /** How much of the text stands before its place: 0, half or 1. */
  before?: number;
  /** How much of its letters stands below: 0, half or 1. */
  below?: number;
}

export function placeText(
  { x, y }: PlanePoint,
  content: string,
  { height = 0, angle = 0, before = 0, below = 0 }: TextLook,
): CadText {
  if (!(height > 0) || !Number.isFinite(angle)) return { x, y, content };
  const width = content.length * height * letterWidthShare;
  const rise = (0.5 - below) * height;
  const at = (distance: number) => ({
    x: x + distance * Math.cos(angle) - rise * Math.sin(angle),
    y: y + distance * Math.sin(angle) + rise * Math.cos(angle),
  });
  return { x, y, content, height, body: [at(-before * width), at((1 - before) * width)] };
}

/**
 * The same shares of a multi-line text. Its attachment points count from 1, row by row from the top: left, centre,
 * right.
 */
export function readAttachment(attachmentPoint = 1): Pick<TextLook, 'before' | 'below'> {
  const place = attachmentPoint >= 1 && attachmentPoint <= 9 ? attachmentPoint - 1 : 0;
  return { before: (place % 3) / 2, below: 1 - Math.floor(place / 3) / 2 };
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
