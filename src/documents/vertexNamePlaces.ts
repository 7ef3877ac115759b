import {
  crossesLine,
  isCrossedByAny,
  isLineNear,
  isUnmistakable,
  type LabelBox,
  lineBetween,
  type NamedPlace,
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

const ringStep = 10;

/** Within the drawing, whose side panel begins at `sideX`. */
function clampLabelPosition(x: number, y: number, sideX: number, halfWidth = minHalfWidth): PagePoint {
  return {
    x: clampValue(x, 12 + halfWidth + 3, sideX - halfWidth - 7),
    y: clampValue(y, 76, 698),
  };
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
  /** The unit vector away from the property's middle, and how far the name stands when it follows it. */
  outward: { direction: PagePoint; distance: number };
}

/** What names are placed on. */
export interface NameGround {
  points: readonly PagePoint[];
  outline: readonly PageLine[];
  taken: readonly LabelBox[];
  named: readonly NamedPlace[];
  /** Left edge of the side panel. */
  sideX: number;
  /** On a dense plan every name has a line to its vertex. */
  isDense: boolean;
}

export interface NamePlace {
  place: PagePoint;
  useLeader: boolean;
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
  const { point, size, outward } = corner;
  const halfWidth = size.width / 2;
  const around = lookAround(point, 2 * halfWidth + 30 + searchStep * searchedRings, ground);
  const { isFree, isTidy } = judgePlaces(corner, around);
  if (preferred === 'outward') {
    const { direction, distance } = outward;
    const { lx, ly, useLeader } = placeVertexLabel(
      point,
      direction.x,
      direction.y,
      distance,
      around.taken,
      ground.sideX,
      ground.isDense,
      halfWidth,
      isTidy,
    );
    const place = { x: lx, y: ly };
    if (isTidy(place)) return { place, useLeader };
  }
  const places = listNearbyPlaces(size).map(({ x, y }) =>
    clampLabelPosition(point.x + x, point.y + y, ground.sideX, halfWidth),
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
