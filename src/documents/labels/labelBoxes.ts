import { findBox, sidesOf } from '../../core/geometry/ring';
import { squaredDistanceToSegment } from '../../core/geometry/segment';
import type { PagePoint } from '../planGeometry';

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
