import { valueAround } from '../core/geometry/ring';
import { measureText } from '../print/measureText';
import { renderText } from '../print/sheetText';
import {
  boxAround,
  crossesLine,
  growBox,
  isCrossedByAny,
  isUnmistakable,
  isWithin,
  type LabelBox,
  lineBetween,
  listSides,
  type NamedPlace,
  overlapsAnyBox,
  type PageLine,
} from './labelBoxes';
import {
  computePointsCentroid,
  measureSides,
  type PagePoint,
  planSheetPalette as palette,
} from './planGeometry';
import type { Backdrop } from './sheetBackground';
import { drawingBox } from './sheetFit';
import { renderBox, renderLine } from './sheetShapes';
import { labelDirections } from './vertexNamePlaces';
import { namedSteps } from './vertexSpacing';

interface NamedVertex {
  text: string;
  vertex: PagePoint;
}

/** The name of one vertex on an upright sheet. */
interface VertexName extends NamedVertex {
  box: LabelBox;
  inColumn: boolean;
}

const crowdedSide = 26;
const columnDistance = 58;
const columnPitch = 11;
const usualDistance = 16;
const ringStep = 9;
const tidyRings = 5;
const mostRings = 16;
const markHalfSize = 4;
const namesFrame = growBox(drawingBox, -2);
const singleFont = { size: 6.5, bold: true };
const columnFont = { size: 6 };

/**
 * Names for the vertices, none on another. Neighbouring vertices on short sides are named in a column beside them;
 * where even that has no room, every second, third, … one is named and the others follow in order.
 */
export function placeVertexNames(
  points: readonly PagePoint[],
  labels: readonly string[],
  furniture: readonly LabelBox[],
): VertexName[] {
  const middle = computePointsCentroid(points);
  const sides = listSides(points);
  const marks = points.map((point) => boxAround(point, markHalfSize, markHalfSize));
  const occupied = [...furniture, ...marks];
  const names: VertexName[] = [];
  const places: NamedPlace[] = [];
  const accept = (accepted: readonly VertexName[]) => {
    names.push(...accepted);
    places.push(...accepted.map(toPlace));
    occupied.push(...accepted.map(({ box }) => box));
  };
  const isFree = (name: VertexName) =>
    isWithin(name.box, namesFrame) &&
    !overlapsAnyBox(name.box, occupied) &&
    isUnmistakable(toPlace(name), places, points, markHalfSize / 2);
  const single: NamedVertex[] = [];
  const vertices = points.map((vertex, i): NamedVertex => ({ text: labels[i]!, vertex }));
  for (const run of listCrowdedRuns(vertices)) {
    const column = run.length > 1 ? buildColumn(run, middle) : [];
    if (column.length > 0 && column.every(isFree) && !isCrossedByAny(surround(column), sides)) accept(column);
    else single.push(...thinOut(run));
  }
  for (const named of single) {
    const name = placeSingleName(named, middle, sides, isFree);
    if (name) accept([name]);
  }
  return names;
}

/** The outline must not pass between two names of a column either. */
function surround(column: readonly VertexName[]): LabelBox {
  return {
    x0: Math.min(...column.map(({ box }) => box.x0)),
    y0: Math.min(...column.map(({ box }) => box.y0)),
    x1: Math.max(...column.map(({ box }) => box.x1)),
    y1: Math.max(...column.map(({ box }) => box.y1)),
  };
}

/** Where the leader ends: at the edge of a name in a column, else in the middle of the name. */
export function findLeaderEnd({ vertex, box, inColumn }: VertexName): PagePoint {
  const x = inColumn ? (box.x0 > vertex.x ? box.x0 : box.x1) : (box.x0 + box.x1) / 2;
  return { x, y: (box.y0 + box.y1) / 2 };
}

function toPlace(name: VertexName): NamedPlace {
  return { box: name.box, leaders: [lineBetween(name.vertex, findLeaderEnd(name))] };
}

type VertexRun = [NamedVertex, ...NamedVertex[]];

const measureRun = (run: readonly NamedVertex[]) => measureSides(run.map(({ vertex }) => vertex));

/** Consecutive vertices beside short sides; every other vertex is a run of its own. */
function listCrowdedRuns(vertices: readonly NamedVertex[]): VertexRun[] {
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
function buildColumn(run: VertexRun, middle: PagePoint): VertexName[] {
  const center = computePointsCentroid(run.map(({ vertex }) => vertex));
  const isRight = center.x >= middle.x;
  const top = center.y - (columnPitch * run.length) / 2;
  const byHeight = [...run].sort((a, b) => a.vertex.y - b.vertex.y);
  return byHeight.map(({ text, vertex }, row) => {
    const width = measureText(text, columnFont) + 6;
    const x0 = isRight ? center.x + columnDistance : center.x - columnDistance - width;
    const y0 = top + columnPitch * row;
    return {
      text,
      vertex,
      box: { x0, y0, x1: x0 + width, y1: y0 + columnPitch - 1 },
      inColumn: true,
    };
  });
}

/** As many of the run's vertices as names have room along the outline. */
function thinOut(run: VertexRun): NamedVertex[] {
  // Without the side from the last vertex back to the first.
  const length = measureRun(run)
    .slice(0, -1)
    .reduce((sum, side) => sum + side, 0);
  const nameWidth = measureText(run[0].text, singleFont) + 8;
  const wantedSpacing = 14 + nameWidth * 0.35;
  const wantedStep = (wantedSpacing * (run.length - 1)) / (length || 1);
  const step = namedSteps.find((candidate) => candidate >= wantedStep - 0.5) ?? run.length;
  return run.filter((_, i) => i % step === 0);
}

function placeSingleName(
  { text, vertex }: NamedVertex,
  middle: PagePoint,
  sides: readonly PageLine[],
  isFree: (name: VertexName) => boolean,
): VertexName | undefined {
  const halfWidth = measureText(text, singleFont) / 2 + 4;
  const halfHeight = 5.5;
  const away = { x: vertex.x - middle.x, y: vertex.y - middle.y };
  const length = Math.hypot(away.x, away.y) || 1;
  const directions = [{ x: away.x / length, y: away.y / length }, ...labelDirections];
  const touches = (x: number, y: number) => x === vertex.x && y === vertex.y;
  const otherSides = sides.filter(({ x1, y1, x2, y2 }) => !touches(x1, y1) && !touches(x2, y2));
  for (const { rings, outline, barriers } of [
    // Placed across a narrow strip, a name would seem to belong to a vertex on the other side.
    { rings: tidyRings, outline: sides, barriers: otherSides },
    { rings: tidyRings, outline: sides, barriers: [] },
    { rings: mostRings, outline: [], barriers: [] },
  ]) {
    for (let ring = 0; ring < rings; ring++) {
      for (const { x, y } of directions) {
        // Near enough to belong to the vertex, far enough not to cover its mark.
        const clear = Math.min(
          (halfWidth + markHalfSize + 1) / Math.abs(x),
          (halfHeight + markHalfSize + 1) / Math.abs(y),
        );
        const distance = Math.max(usualDistance, clear) + ringStep * ring;
        const box = boxAround(
          { x: vertex.x + x * distance, y: vertex.y + y * distance },
          halfWidth,
          halfHeight,
        );
        const name = { text, vertex, box, inColumn: false };
        if (!isFree(name) || isCrossedByAny(box, outline)) continue;
        const leader = lineBetween(vertex, findLeaderEnd(name));
        if (!barriers.some((side) => crossesLine(leader, side))) return name;
      }
    }
  }
  return undefined;
}

/** All leaders below all names: one that passes a name must not strike it out. */
export function renderVertexNames(names: readonly VertexName[], backdrop: Backdrop): string {
  const stroke = backdrop === 'picture' ? palette.white : palette.soft;
  const leaders = names.map((name) => {
    const { x, y } = findLeaderEnd(name);
    const paint = { stroke, strokeWidth: 0.35, opacity: name.inColumn ? 0.75 : 0.6 };
    return renderLine(name.vertex.x, name.vertex.y, x, y, paint);
  });
  const boxes = names.map(({ text, box, inColumn }) => {
    const { x0, y0, x1, y1 } = box;
    const font = inColumn ? columnFont : singleFont;
    return [
      renderBox(x0, y0, x1 - x0, y1 - y0, {
        fill: palette.white,
        stroke: palette.line,
        strokeWidth: inColumn ? 0.3 : 0.4,
        radius: 1.5,
      }),
      renderText((x0 + x1) / 2, (y0 + y1) / 2, text, {
        ...font,
        anchor: 'middle',
        central: true,
        fill: palette.ink,
      }),
    ].join('');
  });
  return [...leaders, ...boxes].join('');
}
