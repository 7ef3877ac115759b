import { meanPoint, type PlanePoint, sidesOf } from '../../core/geometry/ring';
import { distanceBetween } from '../../core/geometry/segment';
import { shortVertexName } from './shortLabel';

interface NamedPoint extends PlanePoint {
  name: string;
}

/** Lines of text standing one under the other, centred on x; y is the first baseline. */
interface DrawnLabel extends PlanePoint {
  lines: string[];
}

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Of bold letters, 10 units high. */
export const lineHeight = 10;
const characterWidth = 5.4;
/** Of the largest mark at a point. */
export const markerRadius = 5;
const nameDistance = 13;
const sideDistance = 13;
/** Between a text and what is beside it. */
const gap = 2;

function overlaps(a: Box, b: Box): boolean {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

interface LabelledDrawing {
  frame: { width: number; height: number };
  points: readonly NamedPoint[];
  /** The texts of side i, from point i to the next. */
  sides?: readonly string[][];
  /** Where the drawing's own marks stand. */
  taken?: readonly Box[];
}

/**
 * Names beside their points, side texts outside the ring at the sides' middles, the longest sides first. Each label
 * stands at the first of its spots that is free, and takes that from the labels after it; one without a free spot is
 * left out.
 */
export function placeLabels({ frame, points, sides = [], taken = [] }: LabelledDrawing): DrawnLabel[] {
  const boxes = [...taken, ...points.map(boxOfMarker)];
  const isFree = ({ box }: PlacedLabel) =>
    box.top >= 0 && box.bottom <= frame.height && !boxes.some((other) => overlaps(box, other));
  const centre = meanPoint(points);
  return [...listNames(points, centre), ...listSides(points, sides, centre)].flatMap(({ lines, spots }) => {
    const placed = spots.map((spot) => placeAt(spot, lines, frame.width)).find(isFree);
    if (!placed) return [];
    boxes.push(placed.box);
    return placed.label;
  });
}

const boxOfMarker = ({ x, y }: PlanePoint): Box => ({
  left: x - markerRadius,
  top: y - markerRadius,
  right: x + markerRadius,
  bottom: y + markerRadius,
});

interface PlacedLabel {
  label: DrawnLabel;
  box: Box;
}

/** A label about this spot, moved inwards where it would reach beyond the drawing's edge. */
function placeAt(spot: PlanePoint, lines: string[], frameWidth: number): PlacedLabel {
  const halfWidth = (Math.max(...lines.map((line) => line.length)) * characterWidth) / 2;
  const x = Math.min(Math.max(spot.x, halfWidth + gap), frameWidth - halfWidth - gap);
  const top = spot.y - (lines.length * lineHeight) / 2;
  return {
    label: { x, y: top + lineHeight - gap, lines },
    box: { left: x - halfWidth, right: x + halfWidth, top, bottom: top + lines.length * lineHeight },
  };
}

/** A label with the places where it may stand, the best first. */
interface WantedLabel {
  lines: string[];
  spots: PlanePoint[];
}

function listNames(points: readonly NamedPoint[], centre: PlanePoint): WantedLabel[] {
  return points.map((point) => {
    const text = shortVertexName(point.name);
    return { lines: [text], spots: listNameSpots(point, text, centre) };
  });
}

function listSides(
  points: readonly PlanePoint[],
  texts: readonly string[][],
  centre: PlanePoint,
): WantedLabel[] {
  return sidesOf(points)
    .slice(0, texts.length)
    .map(([from, to], index) => ({ lines: texts[index]!, from, to, length: distanceBetween(from, to) }))
    .sort((a, b) => b.length - a.length)
    .map(({ lines, from, to, length }) => ({ lines, spots: listSideSpots(from, to, length, centre) }));
}

/** Above the point, below it, and beside it, first on the side away from the centre. */
function listNameSpots({ x, y }: PlanePoint, text: string, centre: PlanePoint): PlanePoint[] {
  const beside = markerRadius + gap + (text.length * characterWidth) / 2;
  return [
    { x, y: y - nameDistance },
    { x, y: y + nameDistance },
    { x: x < centre.x ? x - beside : x + beside, y },
    { x: x < centre.x ? x + beside : x - beside, y },
  ];
}

/** At right angles to the side's middle, first away from the centre. */
function listSideSpots(from: PlanePoint, to: PlanePoint, length: number, centre: PlanePoint): PlanePoint[] {
  const middle = { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 };
  const normal = { x: (to.y - from.y) / (length || 1), y: (from.x - to.x) / (length || 1) };
  const isInward = normal.x * (middle.x - centre.x) + normal.y * (middle.y - centre.y) < 0;
  const outward = isInward ? -sideDistance : sideDistance;
  return [outward, -outward].map((distance) => ({
    x: middle.x + normal.x * distance,
    y: middle.y + normal.y * distance,
  }));
}
