import { measureText } from '../../print/measureText';
import { renderText } from '../../print/sheetText';
import { planSheetPalette as palette } from '../planColors';
import { computePointsCentroid, computeUnitDirection, type PagePoint } from '../planGeometry';
import { areaOfBox } from '../sheetArea';
import type { Backdrop } from '../sheetBackground';
import { drawingBox } from '../sheetFit';
import { renderArea, renderPageLine } from '../sheetShapes';
import { isUnmistakable } from './isUnmistakable';
import {
  boxAround,
  crossesLine,
  growBox,
  isCrossedByAny,
  isWithin,
  joinBoxes,
  type LabelBox,
  listSides,
  middleOfBox,
  overlaps,
  overlapsAnyBox,
  type PageLine,
} from './labelBoxes';
import {
  buildColumn,
  columnFont,
  listCrowdedRuns,
  type NamedVertex,
  nameAt,
  singleFont,
  thinOut,
  type VertexName,
} from './vertexNameColumns';
import { labelDirections } from './vertexNamePlaces';

/** From a vertex to the middle of its name, and how much farther out each further ring of places lies. */
const usualDistance = 16;
const ringStep = 9;
/** Beyond these rings a name may stand on the outline. */
const tidyRings = 5;
const mostRings = 16;
/** Kept free around a vertex. */
const markHalfSize = 4;
const namesFrame = growBox(drawingBox, -2);

/** What names are placed on. */
interface Ground {
  points: readonly PagePoint[];
  middle: PagePoint;
  outline: readonly PageLine[];
  /** What was there before any name. */
  obstacles: readonly LabelBox[];
}

/**
 * Names for the vertices, none on another. Neighbouring vertices on short sides are named in a column beside them;
 * where even that has no room, every second, third, … one is named and the others follow in order.
 */
export function placeVertexNames(
  points: readonly PagePoint[],
  labels: readonly string[],
  furniture: readonly LabelBox[],
): VertexName[] {
  const marks = points.map((point) => boxAround(point, markHalfSize, markHalfSize));
  const ground = {
    points,
    middle: computePointsCentroid(points),
    outline: listSides(points),
    obstacles: [...furniture, ...marks],
  };
  const names: VertexName[] = [];
  const single: NamedVertex[] = [];
  for (const run of listCrowdedRuns(points.map((vertex, i) => ({ text: labels[i]!, vertex })))) {
    const column = run.length > 1 ? buildColumn(run, ground.middle) : [];
    if (column.length > 0 && isColumnFree(column, names, ground)) names.push(...column);
    else single.push(...thinOut(run));
  }
  for (const vertex of single) {
    const name = placeSingleName(vertex, names, ground);
    if (name) names.push(name);
  }
  return names;
}

function isFree(name: VertexName, names: readonly VertexName[], { points, obstacles }: Ground): boolean {
  return (
    isWithin(name.box, namesFrame) &&
    !overlapsAnyBox(name.box, obstacles) &&
    !names.some(({ box }) => overlaps(name.box, box)) &&
    isUnmistakable(name, names, points, markHalfSize / 2)
  );
}

/** The outline must not pass between two names of a column either. */
function isColumnFree(column: readonly VertexName[], names: readonly VertexName[], ground: Ground): boolean {
  const whole = joinBoxes(column.map(({ box }) => box));
  return column.every((name) => isFree(name, names, ground)) && !isCrossedByAny(whole, ground.outline);
}

/** Straight away from the property's middle or in another direction, as near to the vertex as there is room. */
function placeSingleName(
  named: NamedVertex,
  names: readonly VertexName[],
  ground: Ground,
): VertexName | undefined {
  const { vertex } = named;
  const { outline, middle } = ground;
  const halves = { x: measureText(named.text, singleFont) / 2 + 4, y: 5.5 };
  const directions = [computeUnitDirection(vertex.x, vertex.y, middle.x, middle.y), ...labelDirections];
  const places = Array.from({ length: mostRings }, (_, ring) =>
    directions.map((direction) => nameAt(named, boxInDirection(vertex, direction, halves, ring), false)),
  ).flat();
  const nearPlaces = places.slice(0, tidyRings * directions.length);

  const touches = (x: number, y: number) => x === vertex.x && y === vertex.y;
  const otherSides = outline.filter(({ x1, y1, x2, y2 }) => !touches(x1, y1) && !touches(x2, y2));
  // Placed across a narrow strip, a name would seem to belong to a vertex on the other side.
  const isAcross = ({ leaders }: VertexName) =>
    leaders.some((leader) => otherSides.some((side) => crossesLine(leader, side)));
  const isTidy = (name: VertexName) => isFree(name, names, ground) && !isCrossedByAny(name.box, outline);
  return (
    nearPlaces.find((name) => isTidy(name) && !isAcross(name)) ??
    nearPlaces.find(isTidy) ??
    places.find((name) => isFree(name, names, ground))
  );
}

/** Near enough to belong to the vertex, far enough not to cover its mark. */
function boxInDirection(vertex: PagePoint, { x, y }: PagePoint, halves: PagePoint, ring: number): LabelBox {
  const clear = Math.min(
    (halves.x + markHalfSize + 1) / Math.abs(x),
    (halves.y + markHalfSize + 1) / Math.abs(y),
  );
  const distance = Math.max(usualDistance, clear) + ringStep * ring;
  return boxAround({ x: vertex.x + x * distance, y: vertex.y + y * distance }, halves.x, halves.y);
}

/** All leaders below all names: one that passes a name must not strike it out. */
export function renderVertexNames(names: readonly VertexName[], backdrop: Backdrop): string {
  const stroke = backdrop === 'picture' ? palette.white : palette.soft;
  const lines = names.flatMap(({ leaders, inColumn }) =>
    leaders.map((leader) =>
      renderPageLine(leader, { stroke, strokeWidth: 0.35, opacity: inColumn ? 0.75 : 0.6 }),
    ),
  );
  const plate = { fill: palette.white, stroke: palette.line, radius: 1.5 };
  const style = { anchor: 'middle', central: true, fill: palette.ink } as const;
  const plates = names.map(({ text, box, inColumn }) => {
    const { x, y } = middleOfBox(box);
    return (
      renderArea(areaOfBox(box), { ...plate, strokeWidth: inColumn ? 0.3 : 0.4 }) +
      renderText(x, y, text, { ...style, ...(inColumn ? columnFont : singleFont) })
    );
  });
  return [...lines, ...plates].join('');
}
