import { isUnmistakable, type NamedPlace } from './isUnmistakable';
import {
  crossesLine,
  isCrossedByAny,
  isLineNear,
  type LabelBox,
  lineBetween,
  overlapsAnyBox,
  type PageLine,
} from './labelBoxes';
import { clampValue, type PagePoint } from './planGeometry';
import { computeLabelBox, minHalfWidth } from './textBoxes';

/** Where the name of a vertex stands on a landscape plan. */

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

/** The drawing's edges on both landscape plans, as far as names keep off them. */
const edges = { left: 15, top: 76, bottom: 698 };

/** The nearest place within the drawing, whose side panel begins at `sideX`. */
function keepOnDrawing({ x, y }: PagePoint, sideX: number, halfWidth: number): PagePoint {
  return {
    x: clampValue(x, edges.left + halfWidth, sideX - halfWidth - 7),
    y: clampValue(y, edges.top, edges.bottom),
  };
}

export interface NamePlace {
  place: PagePoint;
  /** Whether a line leads there from the vertex. */
  useLeader: boolean;
}

interface OutwardSearch {
  vertex: PagePoint;
  /** The unit vector away from the property's middle, and how far the name stands when it follows it. */
  outward: { direction: PagePoint; distance: number };
  halfWidth: number;
  /** Left edge of the side panel. */
  sideX: number;
  /** On a dense plan every name has a line to its vertex. */
  isDense: boolean;
}

const ringStep = 10;

/** The given direction first, then the eight others, ring by ring outward. */
function listOutwardPlaces({ vertex, outward, halfWidth, sideX, isDense }: OutwardSearch): NamePlace[] {
  const rings = 3 + Math.min(4, Math.round(Math.max(0, halfWidth - minHalfWidth) / 10));
  return Array.from({ length: rings }, (_, ring) => {
    const distance = outward.distance + ringStep * ring;
    return [outward.direction, ...labelDirections].map(({ x, y }, i) => {
      const place = { x: vertex.x + x * distance, y: vertex.y + y * distance };
      const isUsualPlace = ring === 0 && i === 0 && !isDense && distance <= 27;
      return { place: keepOnDrawing(place, sideX, halfWidth), useLeader: !isUsualPlace };
    });
  }).flat();
}

/** The place of one vertex label. When nothing is free it answers the first place tried. */
export function placeVertexLabel(
  vertex: PagePoint,
  dx: number,
  dy: number,
  baseDistance: number,
  obstacles: readonly LabelBox[],
  sideX: number,
  dense: boolean,
  halfWidth: number = minHalfWidth,
): { lx: number; ly: number; useLeader: boolean } {
  const outward = { direction: { x: dx, y: dy }, distance: baseDistance };
  const places = listOutwardPlaces({ vertex, outward, halfWidth, sideX, isDense: dense });
  const free = places.find(
    ({ place }) => !overlapsAnyBox(computeLabelBox(place.x, place.y, halfWidth), obstacles),
  );
  const { place, useLeader } = free ?? { ...places[0]!, useLeader: true };
  return { lx: place.x, ly: place.y, useLeader };
}

export interface LabelSize {
  width: number;
  height: number;
}

/** A vertex whose name looks for a place. */
export interface NamedCorner {
  point: PagePoint;
  size: LabelSize;
  /** Kept free around the name. */
  margin: number;
  /** The two sides that meet at the vertex. */
  ownSides: readonly PageLine[];
  outward: OutwardSearch['outward'];
}

/** What names are placed on. */
export interface NameGround extends Pick<OutwardSearch, 'sideX' | 'isDense'> {
  points: readonly PagePoint[];
  outline: readonly PageLine[];
  taken: readonly LabelBox[];
  named: readonly NamedPlace[];
}

/** The room that a corner's name takes at a place. */
export function boxOfName({ size, margin }: NamedCorner, { x, y }: PagePoint): LabelBox {
  return computeLabelBox(x, y, size.width / 2, margin, size.height);
}

/** `outward`: straight away from the property's middle, if it is tidy there. Else the nearest tidy place, or free one. */
export function findNamePlace(
  corner: NamedCorner,
  ground: NameGround,
  preferred: 'outward' | 'nearest',
): NamePlace | undefined {
  const { point: vertex, size, outward } = corner;
  const { sideX, isDense } = ground;
  const halfWidth = size.width / 2;
  const around = lookAround(vertex, size.width + 30 + searchStep * searchedRings, ground);
  const { isFree, isTidy } = judgePlaces(corner, around);
  if (preferred === 'outward') {
    const places = listOutwardPlaces({ vertex, outward, halfWidth, sideX, isDense });
    const tidy = places.find(({ place }) => isTidy(place));
    if (tidy) return tidy;
  }
  const places = listNearbyPlaces(size).map(({ x, y }) =>
    keepOnDrawing({ x: vertex.x + x, y: vertex.y + y }, sideX, halfWidth),
  );
  const place = places.find(isTidy) ?? places.find(isFree);
  return place && { place, useLeader: true };
}

/** What lies near a point. Its many possible places are compared with this, not with the whole plan. */
function lookAround({ x, y }: PagePoint, reach: number, ground: NameGround): NameGround {
  const area = { x0: x - reach, y0: y - reach, x1: x + reach, y1: y + reach };
  return {
    ...ground,
    points: ground.points.filter((point) => Math.max(Math.abs(point.x - x), Math.abs(point.y - y)) < reach),
    outline: ground.outline.filter((side) => isLineNear(side, area)),
    taken: ground.taken.filter((box) => overlapsAnyBox(box, [area])),
    named: ground.named.filter(
      ({ box, leaders }) => overlapsAnyBox(box, [area]) || leaders.some((leader) => isLineNear(leader, area)),
    ),
  };
}

/** Whether a vertex's name may stand at a place at all, and whether it also keeps off the outline there. */
function judgePlaces(corner: NamedCorner, around: NameGround) {
  const { point, ownSides } = corner;
  const isFree = (place: PagePoint) => {
    const box = boxOfName(corner, place);
    return (
      !overlapsAnyBox(box, around.taken) &&
      isUnmistakable({ box, leaders: [lineBetween(point, place)] }, around.named, around.points)
    );
  };
  const otherSides = around.outline.filter((side) => !ownSides.includes(side));
  // Placed across a narrow strip, a name would seem to belong to a vertex on the other side.
  const isAcross = (place: PagePoint) =>
    otherSides.some((side) => crossesLine(lineBetween(point, place), side));
  const isTidy = (place: PagePoint) =>
    isFree(place) && !isCrossedByAny(boxOfName(corner, place), around.outline) && !isAcross(place);
  return { isFree, isTidy };
}

const searchedRings = 14;
const searchStep = 8;

/** Where a name of this size clears the marker of a vertex at 0, 0, the nearest place first. */
function listNearbyPlaces({ width, height }: LabelSize): PagePoint[] {
  const places = Array.from({ length: 24 }, (_, turn) => {
    const angle = (turn * Math.PI) / 12;
    const [x, y] = [Math.sin(angle), -Math.cos(angle)];
    const nearest = Math.min((width / 2 + 10) / Math.abs(x), (height / 2 + 11) / Math.abs(y));
    return Array.from({ length: searchedRings }, (_, ring) => {
      const distance = nearest + searchStep * ring;
      return { x: x * distance, y: y * distance, distance };
    });
  }).flat();
  return places.sort((a, b) => a.distance - b.distance);
}
