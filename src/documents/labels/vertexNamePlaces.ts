import { clampValue } from '../../core/clampValue';
import type { PagePoint } from '../planGeometry';
import { classicPlanAreas } from '../planLayout';
import { bottomOf } from '../sheetArea';
import { type LabelBox, overlapsAnyBox } from './labelBoxes';
import { computeLabelBox, minHalfWidth } from './textBoxes';

/** Where the name of a vertex may stand on a landscape plan, in the order in which its places are tried. */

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

export interface NamePlace {
  place: PagePoint;
  /** Whether a line leads there from the vertex. */
  useLeader: boolean;
}

/** The unit vector away from the property's middle, and how far a name stands when it follows it. */
export interface Outward {
  direction: PagePoint;
  distance: number;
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

export interface LabelSize {
  width: number;
  height: number;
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
