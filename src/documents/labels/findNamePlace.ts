import type { PagePoint } from '../planGeometry';
import { isUnmistakable, type NamedPlace } from './isUnmistakable';
import {
  boxAround,
  crossesLine,
  isCrossedByAny,
  isLineNear,
  type LabelBox,
  lineBetween,
  overlapsAnyBox,
  type PageLine,
} from './labelBoxes';
import { computeLabelBox } from './textBoxes';
import {
  type LabelSize,
  listNearbyPlaces,
  listOutwardPlaces,
  measureReach,
  type NamePlace,
  type Outward,
} from './vertexNamePlaces';

/** A vertex whose name looks for a place. */
export interface NamedCorner {
  point: PagePoint;
  size: LabelSize;
  /** Kept free around the name. */
  margin: number;
  /** The two sides that meet at the vertex. */
  ownSides: readonly PageLine[];
  outward: Outward;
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
  const { point, ownSides } = corner;
  const isFree = ({ place }: NamePlace) => {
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
  const isTidy = (candidate: NamePlace) =>
    isFree(candidate) &&
    !isCrossedByAny(boxOfName(corner, candidate.place), around.outline) &&
    !isAcross(candidate.place);
  return { isFree, isTidy };
}
