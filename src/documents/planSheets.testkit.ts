/*
 * Turns sheet markup back into measured texts and filled plates, then checks how they lie on the
 * page. The reader walks the tags in drawing order and keeps a stack of group transforms, so that
 * corners from different groups end up in the same page units. The checks work on that result:
 * texts on each other, texts under a later plate, and texts outside their frames. One further
 * check works on name boxes and leaders handed in directly.
 */
import { sidesOf } from '../core/geometry/ring';
import { capHeight, measureText } from '../print/measureText';
import { type LabelBox, overlapsAnyBox } from './labels/labelBoxes';
import type { PagePoint } from './plans/planGeometry';

/** Reads a sheet's SVG back, for tests that look at the paper as its reader does. */

export interface SheetText {
  text: string;
  /** Corners of the printed letters, in page units. */
  corners: PagePoint[];
  /**
   * The position as written in the tag, before any transform; only the corners are in page units.
   */
  x: number;
  y: number;
  size: number;
  bold: boolean;
}

interface SheetPlate {
  corners: PagePoint[];
  /** Number of texts drawn before it. */
  after: number;
}

type Matrix = (point: PagePoint) => PagePoint;

const entities: Record<string, string> = {
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&#39;': "'",
  '&amp;': '&',
};

export function decodeMarkup(markup: string): string {
  // One pass over the markup, so each entity is decoded once: "&amp;lt;" becomes "&lt;" and not
  // "<".
  return markup.replace(/&(?:lt|gt|quot|amp|#39);/g, (entity) => entities[entity]!);
}

function readAttributes(tag: string): Record<string, string> {
  return Object.fromEntries(
    [...tag.matchAll(/([\w:-]+)="([^"]*)"/g)].map(([, name, value]) => [name, value]),
  );
}

/**
 * Reads only the first function of the attribute. Numbers left out count as 0, so translate(5)
 * moves by 5 and 0, and anything other than translate or rotate leaves points where they are.
 */
function readTransform(transform: string | undefined): Matrix {
  const [, kind, list] = /^(\w+)\(([^)]*)\)/.exec(transform ?? '') ?? [];
  const [a = 0, b = 0, c = 0] = (list ?? '').split(/[\s,]+/).map(Number);
  if (kind === 'translate') return ({ x, y }) => ({ x: x + a, y: y + b });
  if (kind !== 'rotate') return (point) => point;
  const cos = Math.cos((a * Math.PI) / 180);
  const sin = Math.sin((a * Math.PI) / 180);
  // Turns about the centre (b, c). With rotate(90 10 10) the point (20, 10) goes to (10, 20),
  // which is clockwise on a page whose y grows downwards.
  return ({ x, y }) => ({
    x: b + (x - b) * cos - (y - c) * sin,
    y: c + (x - b) * sin + (y - c) * cos,
  });
}

function boxCorners(x0: number, y0: number, x1: number, y1: number): PagePoint[] {
  return [
    { x: x0, y: y0 },
    { x: x1, y: y0 },
    { x: x1, y: y1 },
    { x: x0, y: y1 },
  ];
}

export interface SheetContent {
  texts: SheetText[];
  plates: SheetPlate[];
}

export function readSheet(svg: string): SheetContent {
  const texts: SheetText[] = [];
  const plates: SheetPlate[] = [];
  const groups: Matrix[] = [];
  // The element's own transform comes first, then the groups from the innermost outwards, as SVG
  // nests them. The stack is read at the moment of the call, so a shape must be placed before its
  // group is closed.
  const place = (corners: PagePoint[], own: Matrix) =>
    corners.map((corner) => groups.reduceRight((point, matrix) => matrix(point), own(corner)));
  // The content runs up to the next tag, so text inside nested elements is not picked up.
  for (const [tag, name, content = ''] of svg.matchAll(/<(\/g|g|rect|text)\b[^>]*>([^<]*)/g)) {
    if (name === '/g') {
      groups.pop();
      continue;
    }
    // The match also holds the content; cutting at the first ">" keeps anything there from being
    // read as an attribute.
    const attributes = readAttributes(tag.slice(0, tag.indexOf('>')));
    const own = readTransform(attributes.transform);
    if (name === 'g') {
      groups.push(own);
      continue;
    }
    const x = Number(attributes.x ?? 0);
    const y = Number(attributes.y ?? 0);
    if (name === 'rect') {
      const opacity = Number(attributes.opacity ?? 1) * Number(attributes['fill-opacity'] ?? 1);
      // Faint plates do not hide a text. The two opacities multiply, so 0.7 and 0.7 give 0.49 and
      // the plate is skipped.
      if (attributes.fill === 'none' || opacity < 0.5) continue;
      const corners = boxCorners(x, y, x + Number(attributes.width), y + Number(attributes.height));
      plates.push({ corners: place(corners, own), after: texts.length });
      continue;
    }
    // The outline of a text is drawn as the same text below it.
    if (attributes.stroke) continue;
    const text = decodeMarkup(content);
    const size = Number(attributes['font-size']);
    const bold = attributes['font-weight'] === '700';
    const mono = attributes['font-family'] === 'Courier';
    const letterSpacing = Number(attributes['letter-spacing'] ?? 0);
    const width = measureText(text, { size, bold, mono, letterSpacing });
    // A start anchor has no entry in the table and falls through to x. With x = 100 and a width of
    // 40, middle gives 80 and end gives 60.
    const left = { middle: x - width / 2, end: x - width }[attributes['text-anchor'] ?? 'start'] ?? x;
    const baseline = attributes['dominant-baseline'] === 'central' ? y + (capHeight * size) / 2 : y;
    const corners = boxCorners(left, baseline - capHeight * size, left + width, baseline);
    texts.push({ text, corners: place(corners, own), x, y, size, bold });
  }
  return { texts, plates };
}

/** How deep two convex shapes lie in each other; 0 or less when they are apart. */
function overlapDepth(a: readonly PagePoint[], b: readonly PagePoint[]): number {
  let depth = Number.POSITIVE_INFINITY;
  for (const shape of [a, b]) {
    // Two sides are enough because the shapes are rectangles, moved or turned: the opposite sides
    // would give the same axes. Shapes with other angles would need all their sides.
    for (const [from, to] of sidesOf(shape).slice(0, 2)) {
      // A side without length gives a zero axis, on which the depth is 0, so an empty text counts
      // as apart from everything.
      const length = Math.hypot(to.x - from.x, to.y - from.y) || 1;
      const axis = { x: (to.x - from.x) / length, y: (to.y - from.y) / length };
      const project = (points: readonly PagePoint[]): [least: number, most: number] => {
        const values = points.map(({ x, y }) => x * axis.x + y * axis.y);
        return [Math.min(...values), Math.max(...values)];
      };
      const [minA, maxA] = project(a);
      const [minB, maxB] = project(b);
      // On one axis, spans 0 to 10 and 8 to 20 give 10 - 8 = 2 and 20 - 0 = 20, so the depth is 2.
      // The least value over the axes decides, since one axis with a gap proves the shapes apart.
      depth = Math.min(depth, maxA - minB, maxB - minA);
    }
  }
  return depth;
}

const allowedDepth = 0.4;

/** Pairs of texts that lie on each other, and texts hidden by something drawn later. */
export function listCollisions({ texts, plates }: SheetContent): string[] {
  const collisions: string[] = [];
  const visible = texts.filter(({ text }) => text.trim() !== '');
  for (const [i, one] of visible.entries()) {
    for (const other of visible.slice(i + 1)) {
      if (overlapDepth(one.corners, other.corners) > allowedDepth) {
        collisions.push(`"${one.text}" on "${other.text}"`);
      }
    }
  }
  for (const { corners, after } of plates) {
    // The plate's count refers to the full list, so the list without blank texts would cut at the
    // wrong place here.
    for (const one of texts.slice(0, after)) {
      if (overlapDepth(one.corners, corners) > allowedDepth) collisions.push(`"${one.text}" is covered`);
    }
  }
  return collisions;
}

/** Names that the leader of another vertex runs into. */
export function listMistakableNames(
  names: readonly { vertex: PagePoint; end: PagePoint; box: LabelBox }[],
): LabelBox[] {
  return names.flatMap(({ vertex, end, box }) => {
    // Twenty points from the vertex towards the leader's end, the end itself left out: a leader 40
    // long is tested every 2 units. Each point is then tested as a box without size.
    const steps = Array.from({ length: 20 }, (_, k) => ({
      x: vertex.x + ((end.x - vertex.x) * k) / 20,
      y: vertex.y + ((end.y - vertex.y) * k) / 20,
    }));
    // A name's own box is told apart by identity, so callers must not pass copies. A box met by
    // several leaders is listed once for each.
    return names
      .map((other) => other.box)
      .filter(
        (other) =>
          other !== box && steps.some(({ x, y }) => overlapsAnyBox({ x0: x, y0: y, x1: x, y1: y }, [other])),
      );
  });
}

export type Frame = readonly [x: number, y: number, width: number, height: number];

/** Texts that no frame of the sheet holds whole. */
export function listTextsOutside({ texts }: SheetContent, frames: readonly Frame[]): string[] {
  // One frame has to hold all four corners, edges included. A text that straddles two adjoining
  // frames counts as outside.
  const isInside = ({ corners }: SheetText) =>
    frames.some(([x, y, width, height]) =>
      corners.every(
        (corner) => corner.x >= x && corner.x <= x + width && corner.y >= y && corner.y <= y + height,
      ),
    );
  return texts.filter((text) => text.text.trim() !== '' && !isInside(text)).map(({ text }) => text);
}
