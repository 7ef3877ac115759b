import { formatDecimal } from '../../../core/format/format';
import { computeNiceStep } from '../../../core/numbers';
import type { PlanTheme } from '../../../print/planThemes';
import { type LabelBox, overlapsAnyBox, type PageLine } from '../../labels/labelBoxes';
import { bottomOf, computeScaleBarStep, listGridTicks, type PagePoint, rightOf } from '../planGeometry';
import { premiumPlanAreas as areas } from '../planLayout';
import { haloText, measureHalo, renderPageLine, type TextAnchor } from '../sheetShapes';
import type { PlanFit } from './planPremiumFit';

/** Where a grid line may have its name. */
interface LineNamePlace extends PagePoint {
  anchor: TextAnchor;
}

/** The lines of equal easting or those of equal northing. */
interface GridAxis {
  /** Of the perimeter, in metres. */
  from: number;
  to: number;
  span: number;
  /** The drawing's length in this direction, in page units. */
  length: number;
  /** Where a coordinate's line meets the axis, in page units. */
  positionOf: (metres: number) => number;
  lineAt: (position: number) => PageLine;
  /** Both ends of a line, the usual one first. */
  namePlacesAt: (position: number) => LineNamePlace[];
  /** Lines closer to the last named one stay without a name. */
  leastNameDistance: number;
}

interface GridLine {
  name: string;
  /** On its axis, in page units. */
  position: number;
}

const leastLineDistance = 12;
const nameSize = 6;
const linePaint = { stroke: '#cdd9e1', strokeWidth: 0.4, dashes: '2,5' };

/** Coordinate lines over the perimeter's extent, each named at the end that is free. */
export function renderPlanGrid(
  theme: PlanTheme,
  fit: PlanFit,
  occupied: readonly LabelBox[],
): { lines: string; names: string } {
  // At least 1 m, since the lines are named in whole metres, and so wide that the lines across a long strip stay
  // apart.
  const leastStepM = Math.max(1, computeNiceStep(leastLineDistance / fit.unitsPerMetre));
  const axes = listGridAxes(fit).map((axis) => ({ axis, gridLines: listGridLines(axis, leastStepM) }));
  const lines = axes.flatMap(({ axis, gridLines }) =>
    gridLines.map(({ position }) => renderPageLine(axis.lineAt(position), linePaint)),
  );
  const names = axes.flatMap(({ axis, gridLines }) =>
    pickNamedLines(gridLines, axis.leastNameDistance).map(({ name, position }) =>
      renderLineName(theme, name, axis.namePlacesAt(position), occupied),
    ),
  );
  return { lines: lines.join(''), names: names.join('') };
}

function listGridAxes({ extent, toSheet }: PlanFit): GridAxis[] {
  const { x: left, y: top, width, height } = areas.drawing;
  const [right, bottom] = [rightOf(areas.drawing), bottomOf(areas.drawing)];
  const { middleE, middleN } = extent;
  return [
    {
      from: extent.minE,
      to: extent.maxE,
      span: extent.spanE,
      length: width,
      positionOf: (e) => toSheet({ e, n: middleN }).x,
      lineAt: (x) => ({ x1: x, y1: top, x2: x, y2: bottom }),
      namePlacesAt: (x) => [
        { x, y: bottom - 5, anchor: 'middle' },
        { x, y: top + 6, anchor: 'middle' },
      ],
      leastNameDistance: 46,
    },
    {
      from: extent.minN,
      to: extent.maxN,
      span: extent.spanN,
      length: height,
      positionOf: (n) => toSheet({ e: middleE, n }).y,
      lineAt: (y) => ({ x1: left, y1: y, x2: right, y2: y }),
      namePlacesAt: (y) => [
        { x: left + 4, y, anchor: 'start' },
        { x: right - 4, y, anchor: 'end' },
      ],
      leastNameDistance: 14,
    },
  ];
}

function listGridLines({ from, to, span, length, positionOf }: GridAxis, leastStepM: number): GridLine[] {
  const stepM = Math.max(leastStepM, computeScaleBarStep(span, length));
  return listGridTicks(from, to, stepM).map((metres) => ({
    name: formatDecimal(metres, 0),
    position: positionOf(metres),
  }));
}

function pickNamedLines(lines: readonly GridLine[], leastDistance: number): GridLine[] {
  const named: GridLine[] = [];
  for (const line of lines) {
    const last = named.at(-1);
    if (!last || Math.abs(line.position - last.position) >= leastDistance) named.push(line);
  }
  return named;
}

/** Nothing where no place is free. */
function renderLineName(
  { muted }: PlanTheme,
  name: string,
  places: readonly LineNamePlace[],
  occupied: readonly LabelBox[],
): string {
  const free = places.find(({ x, y, anchor }) => {
    const { left, width } = measureHalo(x, name, { size: nameSize }, anchor);
    return !overlapsAnyBox({ x0: left, y0: y - 4, x1: left + width, y1: y + 4 }, occupied);
  });
  return free ? haloText(free.x, free.y, nameSize, muted, name, { anchor: free.anchor }) : '';
}
