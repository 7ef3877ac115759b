import { valueAround } from '../../core/geometry/ring';
import {
  computePointsCentroid,
  computeUnitDirection,
  measureSides,
  type PagePoint,
} from '../plans/planGeometry';
import {
  boxOfName,
  findNamePlace,
  type LabelSize,
  type NamedCorner,
  type NamedPlace,
  type NamePlace,
} from './findNamePlace';
import {
  computeRotatedTextBox,
  type LabelBox,
  labelMargin,
  lineBetween,
  listSides,
  minLabelWidth,
  overlapsAnyBox,
  type PageLine,
  type PlanLabelInput,
  vertexLabelHeight,
} from './labelBoxes';
import { isCrowded, isNamedOnDrawing } from './vertexSpacing';

export interface VertexLabelPlacement {
  text: string;
  /** The vertex. */
  cx: number;
  cy: number;
  /** The middle of its name. */
  lx: number;
  ly: number;
  /** Unit vector from the vertex towards its label. */
  dx: number;
  dy: number;
  useLeader: boolean;
  showCode: boolean;
  showLabel: boolean;
  labelFs: number;
}

/** The survey's own name for a vertex, below the plan's. */
export const codeLine = { below: 11, fontSize: 6 };

const fontSizes = { usual: 8.5, dense: 7.5, crowded: 6 };
/** A plan with more vertices, or with shorter sides, is dense. */
const mostRoomyVertices = 11;
const shortestRoomySide = 70;
/** A vertex beside a shorter side has no room for a second line. */
const shortestSideForCode = 58;

/** The box around a vertex's name; it has no padding where vertices stand close together. */
export function estimateVertexLabelSize(text: string, fontSize: number): LabelSize {
  const textWidth = text.length * fontSize * 0.62;
  return fontSize <= fontSizes.crowded
    ? { width: textWidth + 4, height: 9 }
    : { width: Math.max(minLabelWidth, textWidth + 8), height: vertexLabelHeight };
}

/** The outline as the names find it. */
interface Perimeter {
  points: readonly PagePoint[];
  outline: readonly PageLine[];
  sideLengths: readonly number[];
  isDense: boolean;
}

/** All that is known of a vertex's name before it has a place. */
interface LabelledCorner extends NamedCorner {
  text: string;
  fontSize: number;
  isNamed: boolean;
  /** Set in small letters, since vertices stand close together. */
  isSmall: boolean;
  /** The survey's own name; empty when there is none. */
  code: string;
  hasRoomForCode: boolean;
}

export interface NamedVertices {
  labels: VertexLabelPlacement[];
  /** By these names, and by what was there before. */
  taken: LabelBox[];
}

/** Names the vertices one after the other, each where it has room. */
export function nameVertices(
  input: PlanLabelInput,
  obstacles: readonly LabelBox[],
  preferred: 'outward' | 'nearest',
): NamedVertices {
  const perimeter = describePerimeter(input.pts);
  const taken = [...obstacles];
  const named: NamedPlace[] = [];
  const ground = { ...perimeter, taken, named, sideX: input.sideX };
  const labels = describeCorners(input, perimeter).map((corner) => {
    // A vertex without a name is still named by the table; a label over another text would make both unreadable.
    const found = corner.isNamed
      ? findNamePlace(corner, ground, corner.isSmall ? 'nearest' : preferred)
      : undefined;
    if (!found) return describeLabel(corner, undefined, false);
    const codeBoxes = corner.code ? [boxOfCode(corner.code, found.place)] : [];
    const showCode = corner.hasRoomForCode && !codeBoxes.some((box) => overlapsAnyBox(box, taken));
    const box = boxOfName(corner, found.place);
    taken.push(box, ...(showCode ? codeBoxes : []));
    named.push({ box, leaders: [lineBetween(corner.point, found.place)] });
    return describeLabel(corner, found, showCode);
  });
  return { labels, taken };
}

function describePerimeter(points: readonly PagePoint[]): Perimeter {
  const sideLengths = measureSides(points);
  const meanLength = sideLengths.reduce((sum, length) => sum + length, 0) / (points.length || 1);
  const isDense = points.length > mostRoomyVertices || meanLength < shortestRoomySide;
  return { points, outline: listSides(points), sideLengths, isDense };
}

function describeCorners(
  { labels, codes }: PlanLabelInput,
  { points, sideLengths, isDense }: Perimeter,
): LabelledCorner[] {
  const middle = computePointsCentroid(points);
  const crowded = points.map((_, i) => isCrowded(sideLengths, i));
  // Where most vertices are crowded all names are small: a few large ones among them would seem to mean something.
  const isMostlyCrowded = crowded.filter(Boolean).length > points.length / 2;
  return points.map((point, i) => {
    const isSmall = isMostlyCrowded || crowded[i]!;
    const text = labels[i]!;
    const fontSize = isSmall ? fontSizes.crowded : fontSizes[isDense ? 'dense' : 'usual'];
    const size = estimateVertexLabelSize(text, fontSize);
    const shortestSide = Math.min(valueAround(sideLengths, i - 1), valueAround(sideLengths, i));
    return {
      point,
      text,
      fontSize,
      size,
      margin: isSmall ? 1 : labelMargin,
      outward: {
        direction: computeUnitDirection(point.x, point.y, middle.x, middle.y),
        distance: chooseNameDistance(shortestSide),
      },
      isNamed: isNamedOnDrawing(sideLengths, i, size.width),
      isSmall,
      code: codes?.[i] ?? '',
      hasRoomForCode: !isDense && shortestSide > shortestSideForCode,
    };
  });
}

const nameDistances = { usual: 26, longest: 40 };
/** Beside a shorter side a name stands farther from its vertex, by a part of what the side lacks. */
const shortSide = { length: 64, lackPerUnit: 4.5 };

/** From a vertex straight outward to its name. */
function chooseNameDistance(shortestSide: number): number {
  const distance = nameDistances.usual + Math.max(0, shortSide.length - shortestSide) / shortSide.lackPerUnit;
  return Math.round(Math.min(distance, nameDistances.longest));
}

function boxOfCode(code: string, { x, y }: PagePoint): LabelBox {
  return computeRotatedTextBox(x, y + codeLine.below, code, codeLine.fontSize, 0);
}

/** A label without a place is hidden at its vertex. */
function describeLabel(
  { text, point, fontSize }: LabelledCorner,
  found: NamePlace | undefined,
  showCode: boolean,
): VertexLabelPlacement {
  const { place, useLeader } = found ?? { place: point, useLeader: false };
  const direction = computeUnitDirection(place.x, place.y, point.x, point.y);
  return {
    text,
    cx: point.x,
    cy: point.y,
    lx: place.x,
    ly: place.y,
    dx: direction.x,
    dy: direction.y,
    useLeader,
    showCode,
    showLabel: found !== undefined,
    labelFs: fontSize,
  };
}

/** The labels that stand at the end of a line. */
export function pickLedLabels(labels: readonly VertexLabelPlacement[]): VertexLabelPlacement[] {
  return labels.filter(({ useLeader, showLabel }) => useLeader && showLabel);
}
