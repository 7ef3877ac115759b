import { findBox, sidesOf } from '../../core/geometry/ring';
import { squaredDistanceToSegment } from '../../core/geometry/segment';
import type { MemorialSegment } from '../../core/records';
import { bottomOf, type PagePoint, rightOf, type SheetArea } from '../plans/planGeometry';

/** An axis-aligned area in page units. */
export interface LabelBox {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

/** A side of an outline, or the leader from a vertex to its name. */
export interface PageLine {
  x1: number;
  y1: number;
  x2: number;
  y2: number;
}

export function boxAround({ x, y }: PagePoint, halfWidth: number, halfHeight: number): LabelBox {
  return { x0: x - halfWidth, y0: y - halfHeight, x1: x + halfWidth, y1: y + halfHeight };
}

export function boxOfPoints(points: readonly PagePoint[]): LabelBox {
  const { minX, minY, maxX, maxY } = findBox(points);
  return { x0: minX, y0: minY, x1: maxX, y1: maxY };
}

/** Around them all. */
export function joinBoxes(boxes: readonly LabelBox[]): LabelBox {
  return boxOfPoints(
    boxes.flatMap(({ x0, y0, x1, y1 }) => [
      { x: x0, y: y0 },
      { x: x1, y: y1 },
    ]),
  );
}

/** The same rectangle as labels keep clear of it. */
export function boxOfArea(area: SheetArea): LabelBox {
  return { x0: area.x, y0: area.y, x1: rightOf(area), y1: bottomOf(area) };
}

export function areaOfBox({ x0, y0, x1, y1 }: LabelBox): SheetArea {
  return { x: x0, y: y0, width: x1 - x0, height: y1 - y0 };
}

export function middleOfBox({ x0, y0, x1, y1 }: LabelBox): PagePoint {
  return { x: (x0 + x1) / 2, y: (y0 + y1) / 2 };
}

export function growBox({ x0, y0, x1, y1 }: LabelBox, margin: number): LabelBox {
  return { x0: x0 - margin, y0: y0 - margin, x1: x1 + margin, y1: y1 + margin };
}

/** Boxes that only touch do not overlap. */
export function overlaps(box: LabelBox, other: LabelBox): boolean {
  return box.x0 < other.x1 && box.x1 > other.x0 && box.y0 < other.y1 && box.y1 > other.y0;
}

export function overlapsAnyBox(box: LabelBox, boxes: readonly LabelBox[]): boolean {
  return boxes.some((other) => overlaps(box, other));
}

export function isWithin(box: LabelBox, frame: LabelBox): boolean {
  return box.x0 > frame.x0 && box.x1 < frame.x1 && box.y0 > frame.y0 && box.y1 < frame.y1;
}

export function listSides(ring: readonly PagePoint[]): PageLine[] {
  return sidesOf(ring).map(([from, to]) => lineBetween(from, to));
}

export function isCrossedByAny(box: LabelBox, lines: readonly PageLine[]): boolean {
  return lines.some((line) => crossesBox(line, box));
}

export function isLineNear({ x1, y1, x2, y2 }: PageLine, area: LabelBox): boolean {
  return (
    Math.max(x1, x2) >= area.x0 &&
    Math.min(x1, x2) <= area.x1 &&
    Math.max(y1, y2) >= area.y0 &&
    Math.min(y1, y2) <= area.y1
  );
}

export function boxOfLine({ x1, y1, x2, y2 }: PageLine): LabelBox {
  return { x0: Math.min(x1, x2), y0: Math.min(y1, y2), x1: Math.max(x1, x2), y1: Math.max(y1, y2) };
}

export function lineBetween(from: PagePoint, to: PagePoint): PageLine {
  return { x1: from.x, y1: from.y, x2: to.x, y2: to.y };
}

export function squaredDistanceToLine({ x, y }: PagePoint, { x1, y1, x2, y2 }: PageLine): number {
  return squaredDistanceToSegment(x, y, { x: x1, y: y1 }, { x: x2, y: y2 });
}

/** Whether the box's corners lie on both sides of the line, and the line comes that far. */
export function crossesBox(line: PageLine, box: LabelBox): boolean {
  const { x1, y1, x2, y2 } = line;
  if (Math.max(x1, x2) < box.x0 || Math.min(x1, x2) > box.x1) return false;
  if (Math.max(y1, y2) < box.y0 || Math.min(y1, y2) > box.y1) return false;
  const first = isLeftOf(line, box.x0, box.y0);
  return (
    isLeftOf(line, box.x1, box.y0) !== first ||
    isLeftOf(line, box.x0, box.y1) !== first ||
    isLeftOf(line, box.x1, box.y1) !== first
  );
}

/** Whether each line parts the ends of the other. */
export function crossesLine(a: PageLine, b: PageLine): boolean {
  return (
    isLeftOf(a, b.x1, b.y1) !== isLeftOf(a, b.x2, b.y2) && isLeftOf(b, a.x1, a.y1) !== isLeftOf(b, a.x2, a.y2)
  );
}

/** By the sign of the cross product; "left" as on paper with y upwards. */
function isLeftOf({ x1, y1, x2, y2 }: PageLine, x: number, y: number): boolean {
  return (x2 - x1) * (y - y1) - (y2 - y1) * (x - x1) > 0;
}

/** The room of texts and markers on a landscape plan is reckoned from their number of letters. */
export const minLabelWidth = 22;
export const vertexLabelHeight = 13;
export const minHalfWidth = minLabelWidth / 2;
export const labelMargin = 2;
const markerHalfSize = 7;
/** Of a letter and of a line, as shares of the font size. */
const letterWidth = 0.55;
const lineHeight = 1.15;

export function computeLabelBox(
  x: number,
  y: number,
  halfWidth = minHalfWidth,
  margin = labelMargin,
  height = vertexLabelHeight,
): LabelBox {
  return growBox(boxAround({ x, y }, halfWidth, height / 2), margin);
}

const toRadians = (degrees: number) => (degrees * Math.PI) / 180;

/** Around a text turned about its middle. */
export function computeRotatedTextBox(
  x: number,
  y: number,
  text: string,
  fontSize: number,
  angleDeg: number,
  margin = 1.5,
): LabelBox {
  const halfLength = (text.length * fontSize * letterWidth) / 2;
  const halfHeight = (fontSize * lineHeight) / 2;
  const cos = Math.abs(Math.cos(toRadians(angleDeg)));
  const sin = Math.abs(Math.sin(toRadians(angleDeg)));
  const halfX = halfLength * cos + halfHeight * sin + margin;
  const halfY = halfLength * sin + halfHeight * cos + margin;
  return { x0: x - halfX, y0: y - halfY, x1: x + halfX, y1: y + halfY };
}

/** A slanted text as a row of small boxes: one box around it would claim the empty corners too. */
export function computeSlantedTextBoxes(
  { x, y }: PagePoint,
  text: string,
  fontSize: number,
  angleDeg: number,
): LabelBox[] {
  const whole = computeRotatedTextBox(x, y, text, fontSize, angleDeg);
  const slant = Math.abs(Math.sin(toRadians(2 * angleDeg)));
  const pieces = slant < 0.1 ? 1 : Math.ceil(text.length / 2);
  if (pieces === 1) return [whole];
  const radians = toRadians(angleDeg);
  const step = (text.length * fontSize * letterWidth) / pieces;
  const part = text.slice(0, Math.ceil(text.length / pieces));
  return Array.from({ length: pieces }, (_, index) => {
    const along = (index - (pieces - 1) / 2) * step;
    return computeRotatedTextBox(
      x + along * Math.cos(radians),
      y + along * Math.sin(radians),
      part,
      fontSize,
      angleDeg,
    );
  });
}

export function computeVertexObstacle(x: number, y: number): LabelBox {
  return boxAround({ x, y }, markerHalfSize, markerHalfSize);
}

/** What the names and measures of a landscape plan are placed by. */
export interface PlanLabelInput {
  /** Page position of every perimeter vertex. */
  pts: readonly PagePoint[];
  segments: readonly MemorialSegment[];
  labels: readonly string[];
  /** Second line under each label; empty texts have none. */
  codes?: readonly string[];
  /** Left edge of the side panel; labels stay left of it. */
  sideX: number;
  /** Areas that labels keep free. */
  obstacles: readonly LabelBox[];
  /** Where the neighbours' names may stand, outside the perimeter. */
  frame: LabelBox;
}
