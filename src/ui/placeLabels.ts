import { valueAround } from '../core/geometry/ring';

export interface DrawnPoint {
  x: number;
  y: number;
}

/** Lines of text standing one under the other, centred on x; y is the first baseline. */
interface DrawnLabel extends DrawnPoint {
  lines: string[];
}

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const lineHeight = 10;
const characterWidth = 5.4;
const markerRadius = 5;
const nameDistance = 13;
const sideDistance = 13;
const longestName = 16;

function overlaps(a: Box, b: Box): boolean {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

/**
 * Places each label at the first of its spots that is free, and takes that from the labels after it; one without a free
 * spot is left out.
 */
function createPlacer(frame: { width: number; height: number }, marks: readonly Box[]) {
  const taken = [...marks];
  return (lines: string[], spots: DrawnPoint[]): DrawnLabel | undefined => {
    const halfWidth = (Math.max(...lines.map((line) => line.length)) * characterWidth) / 2;
    for (const spot of spots) {
      const x = Math.min(Math.max(spot.x, halfWidth + 2), frame.width - halfWidth - 2);
      const top = spot.y - (lines.length * lineHeight) / 2;
      const box = { left: x - halfWidth, right: x + halfWidth, top, bottom: top + lines.length * lineHeight };
      const isInside = box.top >= 0 && box.bottom <= frame.height;
      if (!isInside || taken.some((other) => overlaps(box, other))) continue;
      taken.push(box);
      return { x, y: top + lineHeight - 2, lines };
    }
    return undefined;
  };
}

interface LabelledDrawing {
  frame: { width: number; height: number };
  /** Where the drawing's own marks stand. */
  taken: Box[];
  points: DrawnPoint[];
  names: string[];
  /** The texts of side i, from point i to the next. */
  sides: string[][];
}

/** Names beside their points, side texts outside the ring at the sides' middles, the longest sides first. */
export function placeLabels({ frame, taken, points, names, sides }: LabelledDrawing): DrawnLabel[] {
  const markers = points.map(({ x, y }) => ({
    left: x - markerRadius,
    top: y - markerRadius,
    right: x + markerRadius,
    bottom: y + markerRadius,
  }));
  const place = createPlacer(frame, [...taken, ...markers]);
  const centre = {
    x: points.reduce((sum, { x }) => sum + x, 0) / points.length,
    y: points.reduce((sum, { y }) => sum + y, 0) / points.length,
  };
  const nameLabels = points.map((point, index) => {
    const name = names[index]!;
    const text = name.length > longestName ? `${name.slice(0, longestName - 1)}…` : name;
    return place([text], listNameSpots(point, text, centre));
  });
  const sideLabels = sides
    .map((lines, index) => {
      const [from, to] = [valueAround(points, index), valueAround(points, index + 1)];
      return { lines, from, to, length: Math.hypot(to.x - from.x, to.y - from.y) };
    })
    .sort((a, b) => b.length - a.length)
    .map(({ lines, from, to, length }) => place(lines, listSideSpots(from, to, length, centre)));
  return [...nameLabels, ...sideLabels].filter((label) => label !== undefined);
}

/** Above the point, below it, and beside it, first on the side away from the centre. */
function listNameSpots({ x, y }: DrawnPoint, text: string, centre: DrawnPoint): DrawnPoint[] {
  const beside = markerRadius + 2 + (text.length * characterWidth) / 2;
  return [
    { x, y: y - nameDistance },
    { x, y: y + nameDistance },
    { x: x < centre.x ? x - beside : x + beside, y },
    { x: x < centre.x ? x + beside : x - beside, y },
  ];
}

/** At right angles to the side's middle, first away from the centre. */
function listSideSpots(from: DrawnPoint, to: DrawnPoint, length: number, centre: DrawnPoint): DrawnPoint[] {
  const middle = { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 };
  const normal = { x: (to.y - from.y) / (length || 1), y: (from.x - to.x) / (length || 1) };
  const isInward = normal.x * (middle.x - centre.x) + normal.y * (middle.y - centre.y) < 0;
  const outward = isInward ? -sideDistance : sideDistance;
  return [outward, -outward].map((distance) => ({
    x: middle.x + normal.x * distance,
    y: middle.y + normal.y * distance,
  }));
}
