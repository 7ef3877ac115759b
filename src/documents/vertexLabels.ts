import { valueAround } from '../core/geometry/ring';
import {
  computeLabelBox,
  computeRotatedTextBox,
  crossesLine,
  isCrossedByAny,
  isLineNear,
  isUnmistakable,
  type LabelBox,
  lineBetween,
  listSides,
  minHalfWidth,
  minLabelWidth,
  type NamedPlace,
  overlapsAnyBox,
  type PageLine,
  vertexLabelHeight,
} from './labelBoxes';
import type { PlanLabelInput } from './labelLayout';
import { measureSides, type PagePoint } from './planGeometry';

export interface VertexLabelPlacement {
  /** The vertex's name; empty on a plan that names none. */
  text: string;
  cx: number;
  cy: number;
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

const ringStep = 10;
/** The survey's own name for a vertex, below the plan's. */
export const codeLine = { below: 11, fontSize: 6 };
const crowdedFontSize = 6;
const crowdedLabelHeight = 9;

export const labelDirections: readonly PagePoint[] = [
  { x: 0, y: -1 },
  { x: Math.SQRT1_2, y: -Math.SQRT1_2 },
  { x: 1, y: 0 },
  { x: Math.SQRT1_2, y: Math.SQRT1_2 },
  { x: 0, y: 1 },
  { x: -Math.SQRT1_2, y: Math.SQRT1_2 },
  { x: -1, y: 0 },
  { x: -Math.SQRT1_2, y: -Math.SQRT1_2 },
];

interface LabelSize {
  width: number;
  height: number;
}

/** The box around a vertex's name; it has no padding where vertices stand close together. */
export function estimateVertexLabelSize(text: string, fontSize: number): LabelSize {
  if (fontSize <= crowdedFontSize) {
    return { width: text.length * fontSize * 0.62 + 4, height: crowdedLabelHeight };
  }
  return { width: Math.max(minLabelWidth, text.length * fontSize * 0.62 + 8), height: vertexLabelHeight };
}

function clampLabelPosition(x: number, y: number, sideX: number, halfWidth = minHalfWidth): PagePoint {
  return {
    x: Math.max(12 + halfWidth + 3, Math.min(sideX - halfWidth - 7, x)),
    y: Math.max(76, Math.min(698, y)),
  };
}

/** Unit vector pointing from the second point to the first. */
export function computeUnitDirection(x: number, y: number, fromX: number, fromY: number): PagePoint {
  const length = Math.hypot(x - fromX, y - fromY) || 1;
  return { x: (x - fromX) / length, y: (y - fromY) / length };
}

interface OutwardPlace {
  lx: number;
  ly: number;
  useLeader: boolean;
}

/**
 * The place of one vertex label: the given direction first, then the eight others, ring by ring outward. When
 * nothing is free it answers the first place tried.
 */
export function placeVertexLabel(
  vertex: PagePoint,
  dx: number,
  dy: number,
  baseDistance: number,
  obstacles: readonly LabelBox[],
  sideX: number,
  dense: boolean,
  halfWidth: number = minHalfWidth,
  isTidy: (place: PagePoint, box: LabelBox) => boolean = () => true,
): OutwardPlace {
  const given = { x: dx, y: dy };
  const rings = 3 + Math.min(4, Math.round(Math.max(0, halfWidth - minHalfWidth) / 10));
  const placeAt = (direction: PagePoint, distance: number) =>
    clampLabelPosition(
      vertex.x + direction.x * distance,
      vertex.y + direction.y * distance,
      sideX,
      halfWidth,
    );
  for (let ring = 0; ring < rings; ring++) {
    for (const direction of [given, ...labelDirections]) {
      const place = placeAt(direction, baseDistance + ringStep * ring);
      const box = computeLabelBox(place.x, place.y, halfWidth);
      if (overlapsAnyBox(box, obstacles) || !isTidy(place, box)) continue;
      const isUsualPlace = ring === 0 && direction === given && !dense && baseDistance <= 27;
      return { lx: place.x, ly: place.y, useLeader: !isUsualPlace };
    }
  }
  const first = placeAt(given, baseDistance);
  return { lx: first.x, ly: first.y, useLeader: true };
}

const searchedRings = 14;
const searchStep = 8;

interface NearbyPlace extends PagePoint {
  distance: number;
}

/** Places around a point where a text of this size clears the point's marker, the nearest first. */
function listNearbyPlaces(halfWidth: number, halfHeight: number): NearbyPlace[] {
  const places = Array.from({ length: 24 }, (_, turn) => {
    const angle = (turn * Math.PI) / 12;
    const [x, y] = [Math.sin(angle), -Math.cos(angle)];
    const nearest = Math.min((halfWidth + 10) / Math.abs(x), (halfHeight + 11) / Math.abs(y));
    return Array.from({ length: searchedRings }, (_, ring) => {
      const distance = nearest + searchStep * ring;
      return { x: x * distance, y: y * distance, distance };
    });
  }).flat();
  return places.sort((a, b) => a.distance - b.distance);
}

/** What lies near a point. Its many possible places are compared with this, not with the whole plan. */
interface Surroundings {
  obstacles: LabelBox[];
  named: NamedPlace[];
  vertices: PagePoint[];
  sides: PageLine[];
}

interface Ground {
  pts: readonly PagePoint[];
  sides: readonly PageLine[];
  obstacles: readonly LabelBox[];
  named: readonly NamedPlace[];
}

function lookAround({ x, y }: PagePoint, reach: number, ground: Ground): Surroundings {
  const area = { x0: x - reach, y0: y - reach, x1: x + reach, y1: y + reach };
  return {
    obstacles: ground.obstacles.filter((box) => overlapsAnyBox(box, [area])),
    named: ground.named.filter(
      ({ box, leaders }) => overlapsAnyBox(box, [area]) || leaders.some((leader) => isLineNear(leader, area)),
    ),
    vertices: ground.pts.filter((point) => Math.max(Math.abs(point.x - x), Math.abs(point.y - y)) < reach),
    sides: ground.sides.filter((side) => isLineNear(side, area)),
  };
}

interface NamedCorner {
  point: PagePoint;
  /** Of its name. */
  halfWidth: number;
  /** The two that meet there. */
  ownSides: readonly PageLine[];
  /** The room that its name takes at a place. */
  boxAt: (place: PagePoint) => LabelBox;
}

/** Whether a vertex's name may stand at a place at all, and whether it also keeps off the outline there. */
function judgePlaces({ point, ownSides, boxAt }: NamedCorner, around: Surroundings) {
  const isFree = (place: PagePoint) => {
    const box = boxAt(place);
    return (
      !overlapsAnyBox(box, around.obstacles) &&
      isUnmistakable({ box, leaders: [lineBetween(point, place)] }, around.named, around.vertices)
    );
  };
  const otherSides = around.sides.filter((side) => !ownSides.includes(side));
  // Placed across a narrow strip, a name would seem to belong to a vertex on the other side.
  const isAcross = (place: PagePoint) =>
    otherSides.some((side) => crossesLine(lineBetween(point, place), side));
  const isTidy = (place: PagePoint) =>
    isFree(place) && !isCrossedByAny(boxAt(place), around.sides) && !isAcross(place);
  return { isFree, isTidy };
}

/** The place straight outward from a vertex, if it is tidy; else the nearest tidy one; else the nearest free one. */
function findNamePlace(
  corner: NamedCorner,
  ground: Ground,
  nearbyPlaces: readonly NearbyPlace[],
  sideX: number,
  tryOutward?: (obstacles: readonly LabelBox[], isTidy: (place: PagePoint) => boolean) => OutwardPlace,
): { place: PagePoint; useLeader: boolean } | undefined {
  const { point, halfWidth } = corner;
  const around = lookAround(point, 2 * halfWidth + 30 + searchStep * searchedRings, ground);
  const { isFree, isTidy } = judgePlaces(corner, around);
  const outward = tryOutward?.(around.obstacles, isTidy);
  if (outward) {
    const place = { x: outward.lx, y: outward.ly };
    if (isTidy(place)) return { place, useLeader: outward.useLeader };
  }
  const places = nearbyPlaces.map(({ x, y }) =>
    clampLabelPosition(point.x + x, point.y + y, sideX, halfWidth),
  );
  const place = places.find(isTidy) ?? places.find(isFree);
  return place && { place, useLeader: true };
}

/** Whether the second line of a name has room below it, which it then takes. */
function takeRoomForCode(code: string | undefined, { x, y }: PagePoint, obstacles: LabelBox[]): boolean {
  if (!code) return true;
  const box = computeRotatedTextBox(x, y + codeLine.below, code, codeLine.fontSize, 0);
  if (overlapsAnyBox(box, obstacles)) return false;
  obstacles.push(box);
  return true;
}

/**
 * Names the vertices, each where it has room, and adds what it places to `obstacles`. `usualFirst` tries the place
 * straight outward before the nearest.
 */
export function nameVertices(
  input: PlanLabelInput,
  usualFirst: boolean,
  obstacles: LabelBox[],
): VertexLabelPlacement[] {
  const { pts, labels, codes, centX, centY, sideX } = input;
  const count = pts.length;
  const lengths = measureSides(pts);
  const meanLength = lengths.reduce((sum, length) => sum + length, 0) / (count || 1);
  const dense = count > 11 || meanLength < 70;
  const isCrowded = (index: number) => measureSpacing(lengths, index) < crowdedSpacing;
  // Where most vertices are crowded all names are small: a few large ones among them would seem to mean something.
  const isMostlyCrowded = pts.filter((_, i) => isCrowded(i)).length > count / 2;
  const named: NamedPlace[] = [];
  const ground = { pts, sides: listSides(pts), obstacles, named };
  const placesBySize = new Map<string, NearbyPlace[]>();
  const placesFor = ({ width, height }: LabelSize) => {
    const key = `${width} ${height}`;
    const places = placesBySize.get(key) ?? listNearbyPlaces(width / 2, height / 2);
    placesBySize.set(key, places);
    return places;
  };

  return pts.map((point, i): VertexLabelPlacement => {
    const away = computeUnitDirection(point.x, point.y, centX, centY);
    const crowded = isMostlyCrowded || isCrowded(i);
    const labelFs = crowded ? crowdedFontSize : dense ? 7.5 : 8.5;
    const text = labels?.[i] ?? '';
    const size = estimateVertexLabelSize(text, labelFs);
    const halfWidth = size.width / 2;
    const placement = { text, cx: point.x, cy: point.y, labelFs, showCode: false, useLeader: false };
    const unlabelled = { ...placement, lx: point.x, ly: point.y, dx: away.x, dy: away.y, showLabel: false };
    if (!isNamedOnDrawing(lengths, i, halfWidth)) return unlabelled;

    const boxAt = ({ x, y }: PagePoint) =>
      computeLabelBox(x, y, halfWidth, crowded ? 1 : undefined, size.height);
    const ownSides = [valueAround(ground.sides, i), valueAround(ground.sides, i - 1)];
    const shortestSide = Math.min(valueAround(lengths, i - 1), valueAround(lengths, i));
    const distance = Math.round(Math.max(24, Math.min(40, 26 + Math.max(0, 64 - shortestSide) / 4.5)));
    const found = findNamePlace(
      { point, halfWidth, ownSides, boxAt },
      ground,
      placesFor(size),
      sideX,
      usualFirst && !crowded
        ? (near, isTidy) =>
            placeVertexLabel(point, away.x, away.y, distance, near, sideX, dense, halfWidth, isTidy)
        : undefined,
    );
    // The vertex is still named by the table; a label over another text would make both unreadable.
    if (!found) return unlabelled;
    const { place, useLeader } = found;
    const showCode = !dense && shortestSide > 58 && takeRoomForCode(codes?.[i], place, obstacles);
    obstacles.push(boxAt(place));
    named.push({ box: boxAt(place), leaders: [lineBetween(point, place)] });
    const { x: dx, y: dy } = computeUnitDirection(place.x, place.y, point.x, point.y);
    return { ...placement, lx: place.x, ly: place.y, dx, dy, useLeader, showCode, showLabel: true };
  });
}

/** Below this many page units from vertex to vertex names need small letters. */
const crowdedSpacing = 26;

/** The mean length of the sides around a vertex. */
function measureSpacing(lengths: readonly number[], index: number): number {
  const count = lengths.length;
  const reach = Math.min(3, Math.floor(count / 2));
  let sum = 0;
  for (let step = -reach; step < reach; step++) sum += valueAround(lengths, index + step);
  return sum / (2 * reach || 1);
}

/** Where not every vertex can be named, every second, fifth, … is. */
export const namedSteps = [1, 2, 5, 10, 20, 50, 100];

/**
 * Where vertices stand too close for all their names, every second, fifth, tenth, … has one and the others follow in
 * order. The ends of long sides are always named.
 */
function isNamedOnDrawing(lengths: readonly number[], index: number, halfWidth: number): boolean {
  const wanted = 4 + 0.35 * halfWidth;
  const longest = Math.max(valueAround(lengths, index), valueAround(lengths, index - 1));
  if (longest >= 3 * wanted) return true;
  const spacing = measureSpacing(lengths, index);
  const step = namedSteps.find((candidate) => candidate * spacing >= wanted) ?? lengths.length;
  return (index + 1) % step === 0;
}
