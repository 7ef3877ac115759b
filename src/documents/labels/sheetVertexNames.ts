import { valueAround } from '../../core/geometry/ring';
import { measureText } from '../../print/measureText';
import { renderText } from '../../print/sheetText';
import { type Backdrop, planSheetPalette as palette } from '../plans/planColors';
import {
  computePointsCentroid,
  computeUnitDirection,
  measureSides,
  type PagePoint,
} from '../plans/planGeometry';
import { renderArea, renderPageLine } from '../plans/sheetShapes';
import { drawingBox } from '../plans/upright/sheetFit';
import { isAcross, isUnmistakable, labelDirections, type NamedPlace } from './findNamePlace';
import {
  areaOfBox,
  boxAround,
  growBox,
  isCrossedByAny,
  isWithin,
  joinBoxes,
  type LabelBox,
  lineBetween,
  listSides,
  middleOfBox,
  overlaps,
  overlapsAnyBox,
  type PageLine,
} from './labelBoxes';
import { namedSteps } from './vertexSpacing';

/** From a vertex to the middle of its name, and how much farther out each further ring of places lies. */
const usualDistance = 16;
const ringStep = 9;
/** Beyond these rings a name may stand on the outline. */
const tidyRings = 5;
const mostRings = 16;
/** Kept free around a vertex. */
const markHalfSize = 4;
const namesFrame = growBox(drawingBox, -2);

export interface NamedVertex {
  text: string;
  vertex: PagePoint;
}

/** The name of one vertex on an upright sheet. */
export interface VertexName extends NamedVertex, NamedPlace {
  inColumn: boolean;
}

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

/** The outline must not pass between two names of a column either. */
function isColumnFree(column: readonly VertexName[], names: readonly VertexName[], ground: Ground): boolean {
  const whole = joinBoxes(column.map(({ box }) => box));
  return column.every((name) => isFree(name, names, ground)) && !isCrossedByAny(whole, ground.outline);
}

function isFree(name: VertexName, names: readonly VertexName[], { points, obstacles }: Ground): boolean {
  return (
    isWithin(name.box, namesFrame) &&
    !overlapsAnyBox(name.box, obstacles) &&
    !names.some(({ box }) => overlaps(name.box, box)) &&
    isUnmistakable(name, names, points, markHalfSize / 2)
  );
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

  const isTidy = (name: VertexName) => isFree(name, names, ground) && !isCrossedByAny(name.box, outline);
  return (
    nearPlaces.find((name) => isTidy(name) && !name.leaders.some((leader) => isAcross(leader, outline))) ??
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

export const singleFont = { size: 6.5, bold: true };
export const columnFont = { size: 6 };
/** On shorter sides names stand in a column, or only some vertices have one. */
const crowdedSide = 26;
const columnDistance = 58;
const columnPitch = 11;

/** The leader ends at the edge of a name in a column, else in the middle of the name. */
export function nameAt({ text, vertex }: NamedVertex, box: LabelBox, inColumn: boolean): VertexName {
  const edge = box.x0 > vertex.x ? box.x0 : box.x1;
  const middle = middleOfBox(box);
  const end = inColumn ? { ...middle, x: edge } : middle;
  return { text, vertex, box, leaders: [lineBetween(vertex, end)], inColumn };
}

type VertexRun = [NamedVertex, ...NamedVertex[]];

const measureRun = (run: readonly NamedVertex[]) => measureSides(run.map(({ vertex }) => vertex));

/** Consecutive vertices beside short sides; every other vertex is a run of its own. */
export function listCrowdedRuns(vertices: readonly NamedVertex[]): VertexRun[] {
  const lengths = measureRun(vertices);
  const runs: VertexRun[] = [];
  let crowded: VertexRun | undefined;
  vertices.forEach((vertex, i) => {
    const isCrowded = Math.min(valueAround(lengths, i - 1), valueAround(lengths, i)) < crowdedSide;
    if (isCrowded && crowded) {
      crowded.push(vertex);
      return;
    }
    const run: VertexRun = [vertex];
    runs.push(run);
    crowded = isCrowded ? run : undefined;
  });
  return runs;
}

/** On the outer side of the run, in the order of height, so that no leader crosses another. */
export function buildColumn(run: VertexRun, middle: PagePoint): VertexName[] {
  const center = computePointsCentroid(run.map(({ vertex }) => vertex));
  const isRight = center.x >= middle.x;
  const top = center.y - (columnPitch * run.length) / 2;
  const byHeight = [...run].sort((a, b) => a.vertex.y - b.vertex.y);
  return byHeight.map((named, row) => {
    const width = measureText(named.text, columnFont) + 6;
    const x0 = isRight ? center.x + columnDistance : center.x - columnDistance - width;
    const y0 = top + columnPitch * row;
    return nameAt(named, { x0, y0, x1: x0 + width, y1: y0 + columnPitch - 1 }, true);
  });
}

/** As many of the run's vertices as names have room along the outline. */
export function thinOut(run: VertexRun): NamedVertex[] {
  // Without the side from the last vertex back to the first.
  const length = measureRun(run)
    .slice(0, -1)
    .reduce((sum, side) => sum + side, 0);
  const nameWidth = measureText(run[0].text, singleFont) + 8;
  // Not its whole width: such names stand at different distances from the outline.
  const wantedSpacing = 14 + 0.35 * nameWidth;
  const wantedStep = (wantedSpacing * (run.length - 1)) / (length || 1);
  const step = namedSteps.find((candidate) => candidate >= wantedStep - 0.5) ?? run.length;
  return run.filter((_, i) => i % step === 0);
}
