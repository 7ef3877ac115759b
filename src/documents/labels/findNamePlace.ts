import { clampValue } from '../../core/numbers';
import { bottomOf, type PagePoint } from '../plans/planGeometry';
import { classicPlanAreas } from '../plans/planLayout';
import {
  boxAround,
  boxOfLine,
  computeLabelBox,
  crossesBox,
  crossesLine,
  growBox,
  isCrossedByAny,
  isLineNear,
  type LabelBox,
  lineBetween,
  minHalfWidth,
  overlapsAnyBox,
  type PageLine,
} from './labelBoxes';

/** A vertex whose name looks for a place. */
export interface NamedCorner {
  point: PagePoint;
  size: LabelSize;
  /** Kept free around the name. */
  margin: number;
  outward: Outward;
}

export interface LabelSize {
  width: number;
  height: number;
}

/** The unit vector away from the property's middle, and how far a name stands when it follows it. */
export interface Outward {
  direction: PagePoint;
  distance: number;
}

/** What names are placed on. */
interface NameGround {
  points: readonly PagePoint[];
  outline: readonly PageLine[];
  taken: readonly LabelBox[];
  named: readonly NamedPlace[];
  /** Left edge of the side panel. */
  sideX: number;
  /** On a dense plan every name has a line to its vertex. */
  isDense: boolean;
}

/** A name on the plan with the lines that lead there from its vertices. */
export interface NamedPlace {
  box: LabelBox;
  leaders: readonly PageLine[];
}

export interface NamePlace {
  place: PagePoint;
  /** Whether a line leads there from the vertex. */
  useLeader: boolean;
}

/** `outward`: straight away from the property's middle, if it is tidy there. Else the nearest tidy place, or free one. */
export function findNamePlace(
  corner: NamedCorner,
  ground: NameGround,
  preferred: 'outward' | 'nearest',
): NamePlace | undefined {
  const { point: vertex, size, outward } = corner;
  const { sideX, isDense } = ground;
  const { isFree, isTidy } = judgePlaces(corner, lookAround(vertex, measureReach(size), ground));
  if (preferred === 'outward') {
    const places = listOutwardPlaces({ vertex, outward, halfWidth: size.width / 2, sideX, isDense });
    const tidy = places.find(isTidy);
    if (tidy) return tidy;
  }
  const places = listNearbyPlaces(vertex, size, sideX);
  return places.find(isTidy) ?? places.find(isFree);
}

/** What lies near a point. Its many possible places are compared with this, not with the whole plan. */
function lookAround(point: PagePoint, reach: number, ground: NameGround): NameGround {
  const area = boxAround(point, reach, reach);
  const isNear = (box: LabelBox) => overlapsAnyBox(box, [area]);
  return {
    ...ground,
    points: ground.points.filter((other) => isNear(boxAround(other, 0, 0))),
    outline: ground.outline.filter((side) => isLineNear(side, area)),
    taken: ground.taken.filter(isNear),
    named: ground.named.filter(
      ({ box, leaders }) => isNear(box) || leaders.some((leader) => isLineNear(leader, area)),
    ),
  };
}

/** Whether a vertex's name may stand at a place at all, and whether it also keeps off the outline there. */
function judgePlaces(corner: NamedCorner, around: NameGround) {
  const { point } = corner;
  const isFree = ({ place }: NamePlace) => {
    const box = boxOfName(corner, place);
    return (
      !overlapsAnyBox(box, around.taken) &&
      isUnmistakable({ box, leaders: [lineBetween(point, place)] }, around.named, around.points)
    );
  };
  const isTidy = (candidate: NamePlace) =>
    isFree(candidate) &&
    !isCrossedByAny(boxOfName(corner, candidate.place), around.outline) &&
    !isAcross(lineBetween(point, candidate.place), around.outline);
  return { isFree, isTidy };
}

/** The room that a corner's name takes at a place. */
export function boxOfName({ size, margin }: NamedCorner, { x, y }: PagePoint): LabelBox {
  return computeLabelBox(x, y, size.width / 2, margin, size.height);
}

interface OutwardSearch {
  vertex: PagePoint;
  outward: Outward;
  halfWidth: number;
  /** Left edge of the side panel. */
  sideX: number;
  /** On a dense plan every name has a line to its vertex. */
  isDense: boolean;
}

const ringStep = 10;
/** A name farther away has a line to its vertex. */
const farthestWithoutLeader = 27;

/** The given direction first, then the eight others, ring by ring outward. */
export function listOutwardPlaces(search: OutwardSearch): NamePlace[] {
  const { vertex, outward, halfWidth, sideX, isDense } = search;
  // A wide name finds its room farther out.
  const rings = 3 + Math.min(4, Math.round(Math.max(0, halfWidth - minHalfWidth) / 10));
  return Array.from({ length: rings }, (_, ring) => {
    const distance = outward.distance + ringStep * ring;
    return [outward.direction, ...labelDirections].map(({ x, y }, i) => {
      const place = { x: vertex.x + x * distance, y: vertex.y + y * distance };
      const isUsualPlace = ring === 0 && i === 0 && !isDense && distance <= farthestWithoutLeader;
      return { place: keepOnDrawing(place, sideX, halfWidth), useLeader: !isUsualPlace };
    });
  }).flat();
}

/** Clockwise from above the vertex, in the order in which places are tried. */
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

const { drawing } = classicPlanAreas;
/** As far as names may go on the classic plan, whose drawing is the larger one. */
const edges = { left: drawing.x + 3, top: drawing.y + 8, bottom: bottomOf(drawing) - 8 };

/** The nearest place within the drawing, whose side panel begins at `sideX`. */
function keepOnDrawing({ x, y }: PagePoint, sideX: number, halfWidth: number): PagePoint {
  return {
    x: clampValue(x, edges.left + halfWidth, sideX - halfWidth - 7),
    y: clampValue(y, edges.top, edges.bottom),
  };
}

/** The first place outward that is free; when none is, the first one tried. */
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

const nearby = { directions: 24, rings: 14, step: 8 };

/** No nearby place of such a name, with the room that the name takes there, reaches farther from its vertex. */
export const measureReach = ({ width }: LabelSize) => width + 30 + nearby.step * nearby.rings;

/** All around the vertex, clear of its marker: the nearest place first. */
export function listNearbyPlaces(vertex: PagePoint, size: LabelSize, sideX: number): NamePlace[] {
  const key = `${size.width} × ${size.height}`;
  const offsets = knownOffsets.get(key) ?? listOffsets(size);
  knownOffsets.set(key, offsets);
  return offsets.map(({ x, y }) => ({
    place: keepOnDrawing({ x: vertex.x + x, y: vertex.y + y }, sideX, size.width / 2),
    useLeader: true,
  }));
}

/** By the size of the name. A plan with thousands of names has few sizes. */
const knownOffsets = new Map<string, PagePoint[]>();

function listOffsets({ width, height }: LabelSize): PagePoint[] {
  const offsets = Array.from({ length: nearby.directions }, (_, turn) => {
    const angle = (2 * Math.PI * turn) / nearby.directions;
    const [x, y] = [Math.sin(angle), -Math.cos(angle)];
    const nearest = Math.min((width / 2 + 10) / Math.abs(x), (height / 2 + 11) / Math.abs(y));
    return Array.from({ length: nearby.rings }, (_, ring) => {
      const distance = nearest + nearby.step * ring;
      return { x: x * distance, y: y * distance, distance };
    });
  }).flat();
  return offsets.sort((a, b) => a.distance - b.distance);
}

/** Vertices closer together than this have marks that touch. */
const touchingMarks = 10;

/** A leader that runs into another name or vertex, or under a name, would name the wrong vertex. */
export function isUnmistakable(
  { box, leaders }: NamedPlace,
  others: readonly NamedPlace[],
  vertices: readonly PagePoint[],
  markHalfSize = 5,
): boolean {
  const isClear = (leader: PageLine) => {
    const reach = growBox(boxOfLine(leader), markHalfSize);
    const isPassed = ({ x, y }: PagePoint) =>
      x > reach.x0 &&
      x < reach.x1 &&
      y > reach.y0 &&
      y < reach.y1 &&
      // No leader could avoid a mark that touches its own vertex's.
      Math.hypot(x - leader.x1, y - leader.y1) >= touchingMarks &&
      crossesBox(leader, boxAround({ x, y }, markHalfSize, markHalfSize));
    return (
      !vertices.some(isPassed) &&
      others.every(
        (other) =>
          !crossesBox(leader, other.box) &&
          !other.leaders.some((otherLeader) => crossesLine(leader, otherLeader)),
      )
    );
  };
  return (
    leaders.every(isClear) && !others.some((other) => other.leaders.some((leader) => crossesBox(leader, box)))
  );
}

/** Placed across a narrow strip, a name would seem to belong to a vertex on the other side. */
export function isAcross(leader: PageLine, outline: readonly PageLine[]): boolean {
  const { x1, y1 } = leader;
  const isOwn = (side: PageLine) => (side.x1 === x1 && side.y1 === y1) || (side.x2 === x1 && side.y2 === y1);
  return outline.some((side) => !isOwn(side) && crossesLine(leader, side));
}
