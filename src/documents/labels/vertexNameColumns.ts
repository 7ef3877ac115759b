import { valueAround } from '../../core/geometry/ring';
import { measureText } from '../../print/measureText';
import { computePointsCentroid, measureSides, type PagePoint } from '../planGeometry';
import type { NamedPlace } from './isUnmistakable';
import { type LabelBox, lineBetween, middleOfBox } from './labelBoxes';
import { namedSteps } from './vertexSpacing';

/** Vertices on short sides of an upright sheet: their names stand in a column, or only some of them have one. */

export interface NamedVertex {
  text: string;
  vertex: PagePoint;
}

/** The name of one vertex on an upright sheet. */
export interface VertexName extends NamedVertex, NamedPlace {
  inColumn: boolean;
}

export const singleFont = { size: 6.5, bold: true };
export const columnFont = { size: 6 };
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
